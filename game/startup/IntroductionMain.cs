using System.Collections;

namespace Velmira;

/// <summary>Introduces a new player to the story in five messages.</summary>
public class IntroductionMain : ScreenMain
{
    static readonly int[] MessageIds =
    [
        MessageId.IntroTheater, MessageId.IntroLamp, MessageId.IntroLampWentOut, MessageId.IntroLetter, MessageId.IntroArrival,
    ];

    public Picture Bg;
    public Label Message_Label;

    /// <summary>One image per message, shown in front of the theater.</summary>
    public SceneObject[] Pictures = [];

    /// <summary>Minimum time before a tap shows the next message, in seconds.</summary>
    public float WaitTime;

    int MessageNom;

    protected override void OnStart()
    {
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        Message_Label.Text = "";
        StartRoutine(StartScene());
    }

    protected override void OnFrame()
    {
        if (busy || !IsScreenTapped)
            return;

        Common.PlaySe("SE_TAP");
        busy = true;
        if (MessageNom < MessageIds.Length)
            StartRoutine(ShowNextMessage());
        else
            NullScene.MoveNextRootScene("RegisterName");
    }

    IEnumerator StartScene()
    {
        yield return FadeFromBlack();
        yield return ShowNextMessage();
    }

    IEnumerator ShowNextMessage()
    {
        foreach (var picture in Pictures)
            picture.SetActive(picture == Pictures[MessageNom]);
        SetMessage(Message_Label, MessageIds[MessageNom]);
        MessageNom++;
        yield return Wait.Seconds(WaitTime);
        busy = false;
    }
}
