using net;
using vosk;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>Reads stories, draws cards, trains idols and chooses the team, like most players.</summary>
static class CardOwner
{
    const int DrawsPerGacha = 2, MaxMaterials = 10;

    /// <summary>The lowest step of SR cards.</summary>
    const int FirstSuperRareStep = 7;

    /// <summary>Reads all chapters whose stages have been cleared.</summary>
    internal static void ReadStories(Player player)
    {
        var openChapters = Chapters.GetAll(player).Where(static chapter => chapter.state == ChapterState.Open);
        Chapters.MarkAsRead(player, new RequestUserRegisterChapterState { chapterIds = [.. openChapters.Select(static chapter => chapter.chapterId)] });
    }

    /// <summary>Draws as many cards as the player can pay for. Prefers to draw many at once.</summary>
    internal static void DrawCards(Player player)
    {
        foreach (MasterGacha gacha in player.Master.List.masterGacha.OrderByDescending(static gacha => gacha.draw_count))
        {
            for (int i = 0; i < DrawsPerGacha; i++)
                TryRequest(() => Gacha.Draw(player, new RequestShopGacha { gachaId = gacha.id, lotCount = gacha.draw_count }));
        }
    }

    /// <summary>
    /// Gives each member of the team a lesson with as many notes and common idols as the player can pay for. This also
    /// makes room for new cards.
    /// </summary>
    internal static void TrainTeam(Player player)
    {
        int priceRate = player.Master.GetSetting(GameSetting.LessonPriceRate);
        foreach (CardInfo member in player.State.Cards.FindAll(player.IsInTeam))
        {
            int affordableCount = player.Resource.ageageCoin / CardMath.GetLessonPrice(member.level, priceRate);
            var materials = player.State.Cards.Where(card => IsMaterial(player, card)).Take(Math.Min(affordableCount, MaxMaterials));
            List<long> materialIds = [.. materials.Select(static card => card.uid)];
            if (materialIds.Count > 0)
                TryRequest(() => Lessons.Train(player, new RequestCardComposite { cardUid = member.uid, materialUids = materialIds }));
        }
    }

    static bool IsMaterial(Player player, CardInfo card)
    {
        MasterCard master = player.GetMasterCard(card);
        bool isCommonIdol = master.IsIdol && master.rarity < FirstSuperRareStep;
        return (isCommonIdol || master.card_type == CardType.LessonNote) && !player.IsInTeam(card);
    }

    /// <summary>Chooses the best idols that the stage allows. The puzzle then uses them.</summary>
    internal static void ChooseTeam(Player player, MasterStage stage)
    {
        List<CardInfo> members = [];
        foreach (int rarityCap in (int[])[stage.card1_rarity_cap, stage.card2_rarity_cap, stage.card3_rarity_cap])
        {
            var allowed = player.State.Cards.Where(card => CanJoin(player.GetMasterCard(card), rarityCap));
            if (allowed.MaxBy(card => (player.GetMasterCard(card).rarity, card.level)) is { } best)
                members.Add(best);
        }

        List<TeamInfo> teams = Teams.GetAll(player);
        TeamInfo team = teams[player.Profile.teamId - 1];
        team.memberUids = [.. members.Select(static card => card.uid)];
        Teams.ModifyTeams(player, new RequestCardModifyTeam { mainTeamId = team.teamId, teams = teams });
        CharacterData.Instance.RecvServer(new ResponseUserProfile { cards = player.State.Cards, teams = teams, mainTeamId = team.teamId, cardHistory = [] });

        bool CanJoin(MasterCard card, int rarityCap) =>
            card.IsIdol && (rarityCap == 0 || card.rarity <= rarityCap)
            && !members.Exists(member => player.GetMasterCard(member).character_id == card.character_id);
    }

    /// <summary>Sends a request. Does nothing if the player can't pay for it or has reached a limit.</summary>
    static void TryRequest(Action request)
    {
        try
        {
            request();
        }
        catch (RequestException)
        {
        }
    }
}
