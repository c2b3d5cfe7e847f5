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
        int minPoints = levels[0].min_point;
        int maxPoints = Math.Max(minPoints, levels[^1].max_point);
        points = Math.Clamp(points, minPoints, maxPoints);

        // If the points fall between two levels, use the lower level.
        int index = Math.Max(0, levels.FindLastIndex(row => row.min_point <= points));
        var level = levels[index];

        Mark.SpriteName = $"FND_FriendlyRank_{index}";
        Level.Text = level.name;

        int range = level.max_point - level.min_point;
        int pointsInLevel = points - level.min_point;
        float progress = range > 0 ? Math.Clamp((float)pointsInLevel / range, 0, 1) : 1;
        SetBarProgress(progress);
    }

    /// <param name="progress">From 0 to 1.</param>
    void SetBarProgress(float progress)
    {
        // The bar initially has its full width, which the scene file defines. Store it before the first change.
        if (fullBarWidth == 0)
            fullBarWidth = Bar.Width;
        Bar.Width = (int)(progress * fullBarWidth);
    }

    /// <summary>Returns text such as "3 hours ago". The smallest value is 30 minutes, and the largest is 99 days.</summary>
    internal static string FormatTimeAgo(TimeSpan time)
    {
        if (time.Days != 0)
            return $"{Math.Clamp(time.Days, 1, 99)}日前";
        if (time.Hours != 0 || time.Minutes > 30)
            return $"{Math.Clamp(time.Hours, 1, 23)}時間前";
        return "30分前";
    }
}
