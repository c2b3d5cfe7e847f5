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

    /// <summary>What <see cref="Send"/> ended with; false when the player gave up after a failure.</summary>
    protected bool RequestSucceeded { get; private set; }

    protected override void OnCreate()
    {
        base.OnCreate();
        UserPrefs.Instance.Load();
    }

    /// <summary>Sends until the server has answered or the player closes the error.</summary>
    protected IEnumerator Send<T>(Action<onComplete<T>> request, Action<T>? onSuccess = null) where T : vosk.ResponseBase
    {
        RequestSucceeded = false;
        yield return RequestRoutine.Send<T>(request, response =>
        {
            onSuccess?.Invoke(response);
            RequestSucceeded = true;
        }, canCancel: true);
    }

    /// <summary>The reward went to the present box.</summary>
    protected void ShowReward(RewardSlot reward)
    {
        Common.PlaySe("GACHA_RARE_2");
        Common.SetIconAtlas(GetItem, reward.Type, reward.Id);
        ItemGetMessage.Text = Text(MessageId.GalleryReward)
            .Replace("{0}", WebMasterData.Instance.GetRewardName(reward.Type, reward.Id))
            .Replace("{1}", $"{reward.Count:N0}");
        CompleteRoot.SetActive(true);
    }

    protected static bool IsTouchBegan => Input.Touches.Length > 0 && Input.Touches[0].Phase == TouchPhase.Began && !Input.IsSecondTap;
}
