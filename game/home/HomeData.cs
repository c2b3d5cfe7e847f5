using net;

namespace Velmira;

/// <summary>Data for the home screen, collected when the screen opens.</summary>
public class HomeData : Component
{
    /// <summary>A slot in the main team.</summary>
    public class CharaDeckT
    {
        /// <summary>0 if the slot is empty.</summary>
        public long UId;

        public string CardId = "";
        public string CharaId = "";
        public string Name = "";

        /// <summary>Also contains the position and scale of the idol on the home screen.</summary>
        public MasterCard CardInfo = new();

        public List<CharaSerifT> Serif = [];
        public AudioClip? Voice;
    }

    /// <summary>A line that an idol can say.</summary>
    public class CharaSerifT
    {
        public string Serif = "";

        /// <summary>A value of <see cref="HomeCharaDeck.SerifTypeT"/>.</summary>
        public int Type = (int)HomeCharaDeck.SerifTypeT.Normal;
    }

    public const int CharaDeckMemberMax = 3;

    public List<CharaDeckT> CharaDeck = [];

    /// <summary>Whether the team has a leader.</summary>
    public bool IsCharaDeckOk;

    public int CharaDeckMemberCnt;
    public List<MasterEvent> Event = [];

    static bool IsLogined => Logined.Instance.IsLogined;

    static UserData User => UserPrefs.Instance.User;

    static ResponseMasterGetList? Master => WebMasterData.Instance.Master;

    public void MakeCharaDeck()
    {
        if (!IsLogined)
            return;

        var team = CharacterData.Instance.Team?.Deck;
        if (team is not { Count: CharaDeckMemberMax } || team[0].Id == 0)
        {
            Log.Line("MakeCharaDeck() チーム情報が正しくありません");
            return;
        }

        IsCharaDeckOk = true;
        for (int i = 0; i < CharaDeckMemberMax; i++)
        {
            var slot = new CharaDeckT { UId = team[i].Id };
            CharaDeck.Add(slot);

            if (slot.UId == 0)
                continue;

            CharaDeckMemberCnt++;
            slot.CardId = team[i].CardId;
            FillInSlot(slot, i);
        }
    }

    public void InitEvent()
    {
        if (IsLogined && Master is { masterStage: { } stages, masterEvent: { } events })
        {
            foreach (var story in User.StoryInfo.Where(static story => !string.IsNullOrEmpty(story.storyId) && story.state != StoryState.Locked))
                AddEventIfCurrent(story.storyId, stages, events);
        }

        Event.Sort(static (a, b) => b.display_order.CompareTo(a.display_order));
    }

    /// <summary>
    /// Fills in the details of a slot's card. Logs an error if they are missing from the master data.
    /// </summary>
    static void FillInSlot(CharaDeckT slot, int index)
    {
        if (Master is not { masterCard: { } cards, masterCharacter: { } characters, masterCharacterSerif: { } lines })
            return;

        string logPrefix = $"CharaDeck[{index} ].CardId={slot.CardId}: ";
        var card = cards.Find(row => row.id == slot.CardId);
        if (card == null)
        {
            Log.Line(logPrefix + "MasterCard No Find");
            return;
        }

        slot.CardInfo = card;
        slot.CharaId = card.character_id;
        slot.Voice = CommonResourceLoad.LoadVoice(card.voice_id);

        var character = characters.Find(row => row.id == slot.CharaId);
        if (character == null)
        {
            Log.Line(logPrefix + $"character_id={slot.CharaId}: MasterCharacter No Find");
            return;
        }

        slot.Name = character.name;
        slot.Serif = [.. lines.Where(row => row.character_id == slot.CharaId)
            .Select(static row => new CharaSerifT { Serif = row.message, Type = row.serif_type })];
        if (slot.Serif.Count == 0)
            Log.Line(logPrefix + $"character_id={slot.CharaId}: MasterCharacterSerif No Find");
    }

    /// <summary>
    /// Adds the event that a stage belongs to, from its announcement until its results are no longer shown.
    /// </summary>
    void AddEventIfCurrent(string stageId, List<MasterStage> stages, List<MasterEvent> events)
    {
        var stage = stages.Find(row => row.id == stageId);
        if (stage == null)
        {
            Log.Line($"MasterStage: id={stageId} NotFind!");
            return;
        }

        if (!stage.IsInUse)
            return;

        // In the Close phase, the stages are closed, but players can still see the results.
        var phase = HomeEvent.GetEventTimeRange(stage);
        if (phase is not (HomeEvent.TimeRangeT.Announce or HomeEvent.TimeRangeT.Open or HomeEvent.TimeRangeT.Close))
            return;

        var evt = events.Find(row => row.id == stage.event_id);
        bool isListed = Event.Exists(other => other.id == stage.event_id);
        if (evt != null && !isListed)
            Event.Add(evt);
    }
}
