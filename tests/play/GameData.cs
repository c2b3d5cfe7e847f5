using net;
using Velmira.Server;

namespace Velmira.Tests.Play;

/// <summary>The player's data in the game, which should always match the server's.</summary>
static class GameData
{
    /// <summary>Checks that the game has the same data as the server.</summary>
    public static void AssertMatchesServer(PlayerState expected)
    {
        UserData actual = UserPrefs.Instance.User;
        Assert.Equal(expected.Resource.ageageCoin, actual.Resource.ageageCoin);
        Assert.Equal(expected.Resource.freeJewel, actual.Resource.freeJewel);
        Assert.Equal(expected.Resource.payJewel, actual.Resource.payJewel);
        Assert.Equal(expected.Resource.rank, actual.Resource.rank);
        Assert.Equal(expected.Resource.exp, actual.Resource.exp);
        Assert.Equal(expected.Profile.name, actual.Profile.name);
        Assert.Equal(expected.Profile.towerFloor, actual.Profile.towerFloor);
        Assert.Equal(expected.Profile.boxSize, actual.Profile.boxSize);
        Assert.Equal(expected.Presents.Count, actual.PresentCount);

        AssertSameItems(expected.Items, actual.ItemInfo);
        AssertSameCards(expected.Cards, expected.Teams);
        AssertSameStories(expected.Stories, actual.StoryInfo);
        AssertSamePanels([.. expected.Galleries, .. expected.SoundCollections], [.. actual.GalleryInfo, .. actual.SoundCollectionInfo]);
    }

    static void AssertSameItems(Dictionary<string, int> expected, List<ItemInfo> actual)
    {
        var expectedCounts = expected.Where(item => item.Value > 0).Select(item => (item.Key, item.Value));
        var actualCounts = actual.Where(item => item.count > 0).Select(item => (item.itemId, item.count));
        Assert.Equal(expectedCounts.Order(), actualCounts.Order());
    }

    static void AssertSameCards(List<CardInfo> expectedCards, List<TeamInfo> expectedTeams)
    {
        var actual = CharacterData.Instance;
        var actualCards = Enumerable.Range(0, actual.GetCharaCount()).Select(i => actual.GetChara(i)!);
        Assert.Equal(expectedCards.Select(card => (card.uid, card.cardId, card.exp)).Order(),
            actualCards.Select(card => (card.Id, card.CardId, card.Exp)).Order());
        Assert.Equal(expectedTeams.SelectMany(team => team.memberUids), actual.GetWebTeamList().SelectMany(team => team.memberUids));
    }

    static void AssertSameStories(List<StoryInfo> expected, List<StoryInfo> actual)
    {
        Assert.Equal(expected.Select(GetProgress).Order(), actual.Select(GetProgress).Order());

        static (string Id, int State, int ClearRank, int Likes) GetProgress(StoryInfo story) =>
            (story.storyId, story.state, story.clearRank, story.highLikePoint);
    }

    static void AssertSamePanels(List<IPanels> expected, List<IPanels> actual)
    {
        // After a lost response, only the server has marked the new panels as seen. Ignore this difference.
        foreach (IPanels panels in expected.Concat(actual))
            panels.Confirm();

        Assert.Equal(expected.Select(Describe).Order(), actual.Select(Describe).Order());

        static string Describe(IPanels panels) => $"{panels.Id}: {panels.State}, panels {string.Join(' ', panels.Panels)}";
    }
}
