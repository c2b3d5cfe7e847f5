using System.Collections;

namespace Velmira;

/// <summary>Tells a new player in five lines where the story begins.</summary>
public class IntroductionMain : ScreenMain
{
    static readonly int[] messageIds = [23, 24, 25, 63, 26];

    public Picture Bg;
    public Label Message_Label;

    /// <summary>What each line adds to the picture of the theatre.</summary>
    public SceneObject[] Pictures = [];

    /// <summary>Seconds for which each line stands before a tap counts.</summary>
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
        if (MessageNom < messageIds.Length)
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
        SetMessage(Message_Label, messageIds[MessageNom++]);
        yield return Wait.Seconds(WaitTime);
        busy = false;
    }
}
