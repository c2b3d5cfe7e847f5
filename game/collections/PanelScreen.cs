using System.Collections;
using net;

namespace Velmira;

/// <summary>
/// Base class for all screens that show gallery pictures or music records, which the player uncovers panel by panel.
/// </summary>
public abstract class PanelScreen : ScreenMain
{
    /// <summary>The picture, or the artwork of the record. Each panel is covered until the player wins it.</summary>
    public Picture Art;
    public Sprite[] ClosePanel = [];
    public Label Title_Label;
    public Label ID_Label;

    public SceneObject CompleteRoot;
    public Sprite GetItem;
    public Label ItemGetMessage;

    protected static UserData User => UserPrefs.Instance.User;

    protected static ResponseMasterGetList? Master => WebMasterData.Instance.Master;

    /// <summary>
    /// Whether the last <see cref="Send"/> succeeded. False if the player gave up by closing the error dialog.
    /// </summary>
    protected bool RequestSucceeded { get; private set; }

    protected override void OnCreate()
    {
        base.OnCreate();
        UserPrefs.Instance.Load();
    }

    /// <summary>Sends a request, retrying until it succeeds or the player closes the error dialog.</summary>
    protected IEnumerator Send<T>(Action<onComplete<T>> request, Action<T>? onSuccess = null) where T : vosk.ResponseBase
    {
        RequestSucceeded = false;
        yield return RequestRoutine.Send<T>(request, response =>
        {
            onSuccess?.Invoke(response);
            RequestSucceeded = true;
        }, canCancel: true);
    }

    /// <summary>Shows which reward was added to the present box.</summary>
    protected void ShowReward(RewardSlot reward)
    {
        Common.PlaySe("GACHA_RARE_2");
        Common.SetIconAtlas(GetItem, reward.Type, reward.Id);
        ItemGetMessage.Text = Text(MessageId.GalleryReward)
            .Replace("{0}", WebMasterData.Instance.GetRewardName(reward.Type, reward.Id))
            .Replace("{1}", $"{reward.Count:N0}");
        CompleteRoot.SetActive(true);
    }

    protected static bool HasTouchBegun => Input.Touches.Length > 0 && Input.Touches[0].Phase == TouchPhase.Began && !Input.IsSecondTap;
}
