namespace Velmira;

public partial class RhythmPart
{
    /// <summary>The parts of a song. Only <see cref="SceneT.FINAL"/> can be played.</summary>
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

    /// <summary>How well a note was hit, from worst to best.</summary>
    public enum SuccessT
    {
        SMALL, MIDDLE, BIG, CNT,
    }

    /// <summary>Steps of the rhythm game, from the first note to the end of the finish bonus.</summary>
    public enum State
    {
        ShowMarker, Notes, NotesDone, FadeMarker, HideMarker, AddBonus, Bonus, Stopped,
    }

    /// <summary>A note of the song.</summary>
    public class ButtonT
    {
        public string Tag = "";
        public int ColorType;

        /// <summary>
        /// Start position of the note, from 0 to 15, clockwise from the top of a circle around the marker. With curved
        /// routes, notes from 0 to 7 take the right route, and all others the left one.
        /// </summary>
        public int Position;

        /// <summary>When the note appears and when it starts to move, in ticks of 1/16 beat before the hit.</summary>
        public int DspTiming, MoveTiming;

        /// <summary>0 if the note is only decoration and can't be hit.</summary>
        public int Score;

        /// <summary>Nonzero if the note can become a lucky star.</summary>
        public int LuckyStar;

        public string SuccessSound = "";

        // Times in the song at which the note appears, starts to move, has its sound prepared, reaches the marker and
        // disappears, in seconds.
        public float DspTime, MoveTime, SePrePlayTime, StillTime, DeleteTime;

        /// <summary>Time that the note takes to reach the marker, in seconds.</summary>
        public float MovingTime;

        /// <summary>Seconds since <see cref="MoveTime"/>.</summary>
        public float MovingTimer;

        // Whether the note has appeared, started to move, had its sound prepared, reached the marker, disappeared and
        // been hit.
        public bool Exec, Moved, SePrePlayed, Stilled, Deleted, Judged;

        /// <summary>Channel of the prepared hit sound, or -1.</summary>
        public int SeIdx = -1;

        public IconRouteT RouteDir;
        public SceneObject Obj;
    }

    /// <summary>Timing window and score of a <see cref="SuccessT"/>.</summary>
    public class SuccessInfoT
    {
        /// <summary>Maximum number of frames between a tap and the note's arrival at the marker.</summary>
        public int ValidFrame;

        public float ScoreRate = 1;
    }

    /// <summary>Extra points for each hit in a combo.</summary>
    public class CombBonusT
    {
        /// <summary>Minimum number of hits in the combo.</summary>
        public int Cnt;

        /// <summary>Extra points, as a fraction of the normal points for the hit.</summary>
        public float Rate = 1;
    }

    /// <summary>Bonus for hitting at least <see cref="Rate"/> percent of the notes.</summary>
    public class FinishBonusT
    {
        public int Rate = 100;
        public int Score;
    }

    /// <summary>Score and combo in a scene.</summary>
    public class ScoreT
    {
        public int Value, Comb;
        public LuckyStarT LuckyStar;
    }

    /// <summary>The animated object shown when a note is hit.</summary>
    public class EffectT
    {
        public SceneObject Obj;
        public AnimPlayer Anim;
    }
}
