using System.Numerics;

namespace Velmira;

/// <summary>The banner in which somebody brings a present.</summary>
public class PazzleTelop : Component
{
    public SceneObject RootFriend;
    public Picture TexFriend;
    public Sprite SprFriend, SpritePresent;

    /// <summary>Its text is the template of what a supporter says.</summary>
    public Label LabelFriendMsg;

    public Label LabelFriendMsgInitDecode;
    public Vector2 CollectionFriendIconSize, CollectionPresentIconSize, GatherFriendIconSize, GatherPresentIconSize;

    /// <summary>The place of the stage drama's reward among the stage's rewards.</summary>
    public int setItemSize;

    public void Init()
    {
    }

    public void SetPieceAtlasAB()
    {
    }

    public void PlayFriendTelop(int no)
    {
    }

    /// <returns>False when the banner is still in use: the clock asks again in the next frame.</returns>
    public bool PlayFriendTelopBySoundCollection(int no) => false;

    /// <inheritdoc cref="PlayFriendTelopBySoundCollection"/>
    public bool PlayFriendTelopByCollection(int no, int score) => false;

    /// <inheritdoc cref="PlayFriendTelopBySoundCollection"/>
    public bool PlayFriendTelopByGather(int no) => false;

    /// <summary>The present that waits in the banner; null when there is none yet.</summary>
    public PazzleTelopBox? TakePresentBox() => null;

    /// <summary>A present for the stage drama that turns pieces into presents.</summary>
    public PazzleTelopBox TakeSkillPresent() => new(PazzleItem.ItemType.COIN, 0);

    public void OutFriendTelop()
    {
    }

    public void SetPresentCallback(Action<int>? callback)
    {
    }

    public void Release()
    {
    }
}
