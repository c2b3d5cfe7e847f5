using kxpackage;
using net;

namespace Velmira;

/// <summary>A player in one of the friend lists.</summary>
public sealed class FriendRow : Component
{
    public Sprite Leader = null!;
    public Label Name = null!, Rank = null!, LastLogin = null!;
    public SceneObject New = null!;

    /// <summary>Speech bubble with the player's comment. Hidden for friends.</summary>
    public SceneObject Comment = null!;
    public Label CommentText = null!;

    /// <summary>Friendship level. Shown for friends only.</summary>
    public SceneObject Friendly = null!;
    public Sprite Mark = null!, Bar = null!;
    public Label Level = null!;

    /// <summary>Contains one button for each <see cref="FriendMain.ExecModeT"/>.</summary>
    public SceneObject Buttons = null!;

    int fullBarWidth;

    public void Show(FriendData.FriendInfoT data, FriendMain.ExecModeT mode, List<MasterFriendly> levels)
    {
        var friend = data.Friend;
        Common.SetIconAtlas(Leader, ItemKind.Card, friend.leaderCardId);
        Name.Text = friend.name;
        Rank.Text = $"ランク{friend.rank}";
        New.SetActive(data.IsNew);

        bool isFriend = mode is FriendMain.ExecModeT.Hello or FriendMain.ExecModeT.Goodbye;
        Friendly.SetActive(isFriend);
        LastLogin.Self.SetActive(isFriend);
        Comment.SetActive(!isFriend && !string.IsNullOrEmpty(friend.comment));
        CommentText.Text = friend.comment ?? "";
        if (isFriend)
        {
            ShowFriendship(friend.likePoint, levels);
            LastLogin.Text = "最終ログイン\n" + FormatTimeAgo(DateTimeHelper.GetDiffTime(friend.loginAt));
        }
        for (int i = 0; i < Buttons.ChildCount; i++)
            Buttons.Child(i).SetActive(i == (int)mode);
    }

    public void ShowFriendship(int points, List<MasterFriendly> levels)
    {
        points = Math.Clamp(points, levels[0].min_point, Math.Max(levels[0].min_point, levels[^1].max_point));
        // If the points fall into a gap between two levels, use the lower one.
        int level = Math.Max(0, levels.FindLastIndex(row => row.min_point <= points));
        Mark.SpriteName = $"FND_FriendlyRank_{level}";
        Level.Text = levels[level].name;

        int range = levels[level].max_point - levels[level].min_point;
        float progress = range > 0 ? Math.Clamp((float)(points - levels[level].min_point) / range, 0, 1) : 1;
        if (fullBarWidth == 0)
            fullBarWidth = Bar.Width;
        Bar.Width = (int)(progress * fullBarWidth);
    }

    /// <summary>Returns a text such as "3 hours ago".</summary>
    internal static string FormatTimeAgo(TimeSpan time)
    {
        if (time.Days != 0)
            return $"{Math.Clamp(time.Days, 1, 99)}日前";
        return time.Hours != 0 || time.Minutes > 30 ? $"{Math.Clamp(time.Hours, 1, 23)}時間前" : "30分前";
    }
}
