using System.Collections;
using net;

namespace Velmira;

/// <summary>
/// What the screens of pictures and records have in common: they tell the server which new panels the player has seen,
/// fetch the reward of what is complete, and say what it was.
/// </summary>
public abstract class PanelScreen : ScreenMain
{
    /// <summary>The picture or the jacket, with a cover over each panel.</summary>
    public Picture Art;
    public Sprite[] ClosePanel = [];
    public Label Title_Label;
    public Label ID_Label;

    public SceneObject CompleteRoot;
    public Sprite GetItem;
    public Label ItemGetMessage;

    protected static UserData User => UserPrefs.Instance.User;

    protected static ResponseMasterGetList? Master => WebMasterData.Instance.Master;

    /// <summary>What <see cref="Ask"/> ended with; false when the player gave up after a failure.</summary>
    protected bool Granted { get; private set; }

    protected override void OnCreate()
    {
        base.OnCreate();
        UserPrefs.Instance.Load();
    }

    /// <summary>Sends until the server has answered or the player closes the error.</summary>
    protected IEnumerator Ask<T>(Action<onComplete<T>> request, Action<T>? take = null) where T : vosk.ResponseBase
    {
        Granted = false;
        yield return RequestRoutine.Send<T>(request, response =>
        {
            take?.Invoke(response);
            Granted = true;
        }, canGiveUp: true);
    }

    /// <summary>The reward went to the present box.</summary>
    protected void ShowReward(RewardSlot reward)
    {
        Common.PlaySe("GACHA_RARE_2");
        Common.SetIconAtlas(GetItem, reward.Type, reward.Id);
        ItemGetMessage.Text = Text(MessageId.PictureReward)
            .Replace("{0}", WebMasterData.Instance.GetRewardName(reward.Type, reward.Id))
            .Replace("{1}", $"{reward.Count:N0}");
        CompleteRoot.SetActive(true);
    }

    protected static bool IsTouchBegan => Input.Touches.Length > 0 && Input.Touches[0].Phase == TouchPhase.Began && !Input.IsSecondTap;
}
