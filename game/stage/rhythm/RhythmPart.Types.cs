namespace Velmira;

/// <summary>What the note engine knows by name.</summary>
public partial class RhythmPart
{
    /// <summary>Only the last one is played.</summary>
    public enum SceneT
    {
        DANCE, RUNWAY, FINAL, MAX,
    }

    public enum IconRouteT
    {
        RIGHT, LEFT,
    }

    public enum LuckyStarT
    {
        NORMAL, SILVER, GOLD, PRISM, MAX,
    }

    /// <summary>How well a note was hit, the worst first.</summary>
    public enum SuccessT
    {
        SMALL, MIDDLE, BIG, CNT,
    }

    public enum ProcT
    {
        ShowMarker, Notes, NotesDone, FadeMarker, HideMarker, AddBonus, Bonus, Stopped,
    }

    /// <summary>A note. Its times are seconds of the song.</summary>
    public class ButtonT
    {
        public string Tag = "";
        public int ColorType;

        /// <summary>Place on the circle around the marker, clockwise from the top in 16 steps; above 7 the left route.</summary>
        public int Position;

        /// <summary>How long before its hit it is shown, and travels, in sixteenths of a beat.</summary>
        public int DspTiming, MoveTiming;

        /// <summary>A note without one is only seen.</summary>
        public int Score;

        public int LuckyStar;
        public string SuccessSound = "";

        public float DspTime, MoveTime, SePrePlayTime, StillTime, DeleteTime;
        public float MovingTime;

        /// <summary>How long it has travelled: the song's time less <see cref="MoveTime"/>.</summary>
        public float MovingTimer;

        public bool Exec, Moved, SePrePlayed, Stilled, Deleted, Judged;

        /// <summary>The channel that holds its hit sound, or -1.</summary>
        public int SeIdx = -1;

        public IconRouteT RouteDir;
        public SceneObject Obj;
    }

    /// <summary>One for each <see cref="SuccessT"/>.</summary>
    public class SuccessInfoT
    {
        /// <summary>A tap counts so many frames of 1/60 second before the note arrives.</summary>
        public int ValidFrame;

        public float ScoreRate = 1;
    }

    /// <summary>From so many hits in a row on, each earns this part of its points extra.</summary>
    public class CombBonusT
    {
        public int Cnt;
        public float Rate = 1;
    }

    /// <summary>From so many percent of all notes on, the finish earns this.</summary>
    public class FinishBonusT
    {
        public int Rate = 100;
        public int Score;
    }

    public class ScoreT
    {
        public int Value, Comb;
        public LuckyStarT LuckyStar;
    }

    public class EffectT
    {
        public SceneObject Obj;
        public AnimPlayer Anim;
    }
}
