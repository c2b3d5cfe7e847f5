using net;
using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>List row for an event stage. It has no label for the name, because the name is part of the image.</summary>
public class StageRow : Component
{
    static readonly string[] RankSprites = ["", "PZL_Icon_C", "PZL_Icon_B", "PZL_Icon_A", "PZL_Icon_S"];

    public RowPicture Picture;
    public Label Stamina;

    /// <summary>Marks new and cleared stages.</summary>
    public Sprite State;

    public Sprite Rank;

    /// <summary>Event points for clearing the stage. Null in rows for stages that never belong to an event.</summary>
    public SceneObject? Points;

    public virtual void Show(EpisodeInfoT episode, ChapterInfoT chapter)
    {
        Picture.Path = chapter.Stage.stage_image_path;
        Stamina.Text = $"{chapter.Stage.stamina}";

        string stateSprite = chapter.State switch
        {
            StoryState.New => "ADV_new",
            StoryState.Cleared => "ADV_clear",
            _ => "",
        };

        SetSpriteOrHide(State, stateSprite);
        SetSpriteOrHide(Rank, RankSprites.ElementAtOrDefault(chapter.ClearRank) ?? "");
        if (Points != null)
            ShowPoints(Points, episode, episode.GetStagePoints(chapter.Stage));
    }

    static void ShowPoints(SceneObject label, EpisodeInfoT episode, int points)
    {
        label.SetActive(points > 0);
        label.GetInChildren<Label>(includeHidden: true).Text = $"+{points}{episode.RewardUnit}";
    }

    static void SetSpriteOrHide(Sprite sprite, string name)
    {
        sprite.Self.SetActive(name != "");
        sprite.SpriteName = name;
    }
}
