using net;

namespace Velmira;

/// <summary>Requests a draw from the server and adds the cards to the player's card box.</summary>
public class SceneGachaData : Component
{
    public class GachaCardT
    {
        public CardInfo Card = new();
        public RarityT Rarity = RarityT.N;
    }

    /// <summary>Used if the server didn't send the highest rarity in the gacha.</summary>
    const int UnknownRarity = 0;

    /// <summary>The cards in the order in which they were drawn.</summary>
    public List<GachaCardT> GachaCard = [];

    public bool WebAPIDone, WebAPIOk;

    /// <summary>Error code if the server has permanently rejected the draw, otherwise 0.</summary>
    public int PermanentError { get; private set; }

    /// <summary>Whether the draw contains an idol card of the highest rarity in this gacha.</summary>
    public bool HasTopCard { get; private set; }

    public void GachaCardInit(string gacha_id, int gacha_cnt)
    {
        WebAPIDone = WebAPIOk = false;
        if (Logined.Instance.IsLogined)
        {
            WebAPI.ShopGacha(ShopGachaCallback, gacha_id, gacha_cnt);
            return;
        }

        MakeDummyData(gacha_cnt);
        WebAPIDone = WebAPIOk = true;
    }

    public void ShopGachaCallback(ResponseShopGacha response, int error_code)
    {
        if (GachaErrors.IsPermanent(error_code))
        {
            PermanentError = error_code;
            WebAPIDone = true;
            return;
        }

        if (error_code != 0)
        {
            WebApiErrorDialogCommand.Instance.SetRetryAction(RetryCallback);
            // Closing the dialog also retries, because the animation can't start without a response.
            WebApiErrorDialogCommand.Instance.SetCloseAction(RetryCallback);
            return;
        }

        CharacterData.Instance.AddCardInfo(response.cards);
        foreach (var card in response.cards ?? [])
            AddCard(card);
        foreach (var (i, drawn) in GachaCard.Index())
            Log.Line($"{i}: {drawn.Card.cardId} : {drawn.Rarity}");

        HasTopCard = GachaCard.Exists(card => IsTopCard(card, response.topRarity));
        GachaResultData.GachaCardSave = [.. GachaCard];
        GachaResultData.GachaPresent = [.. response.presents ?? []];

        var user = UserPrefs.Instance;
        user.WebSetResourceInfo(response.resource);
        user.WebSetGachaIds(response.gachaIds);
        user.WebModifyItemInfo(response.items);
        user.WebModifyMissionInfo(response.missions);
        user.UpdatePresentCount(response.presentCount);

        WebAPIDone = WebAPIOk = true;
    }

    public void RetryCallback()
    {
        vosk.Web.SetRetryMode(true);
        WebAPIDone = true;
    }

    /// <summary>Creates a sample draw for players who aren't logged in.</summary>
    public void MakeDummyData(int gacha_cnt)
    {
        (string Id, RarityT Rarity)[] cards =
        [
            ("cad_01_0126_0001", RarityT.N), ("cad_01_0128_0001", RarityT.N), ("cad_01_0123_0001", RarityT.N),
            ("cad_01_0123_0001", RarityT.N), ("cad_13_0001_0001", RarityT.PPR), ("cad_01_0123_0001", RarityT.N),
            ("cad_01_0129_0001", RarityT.N), ("cad_07_0105_0001", RarityT.SR), ("cad_01_0129_0001", RarityT.N),
            ("cad_01_0126_0001", RarityT.N), ("cad_01_0123_0001", RarityT.N),
        ];

        for (int i = 0; i < gacha_cnt; i++)
        {
            var drawn = new GachaCardT();
            if (i < cards.Length)
            {
                drawn.Card = new() { cardId = cards[i].Id, level = 1, isNew = 1 };
                drawn.Rarity = cards[i].Rarity;
            }

            GachaCard.Add(drawn);
        }

        HasTopCard = GachaCard.Exists(static card => IsTopCard(card, topRarity: UnknownRarity));
    }

    /// <param name="topRarity">Highest rarity in this gacha. If it is <see cref="UnknownRarity"/>, a default rarity is
    /// used.</param>
    static bool IsTopCard(GachaCardT card, int topRarity)
    {
        if (topRarity == UnknownRarity)
        {
            bool isCoinGacha = SceneGachaChara.GachaMode == (int)GachaMenuMain.ModeT.FreeGacha;
            var defaultTopRarity = isCoinGacha ? RarityT.SR : RarityT.PPR;
            return card.Rarity >= defaultTopRarity;
        }

        var row = CharacterCardData.FindMasterCard(card.Card.cardId);
        return row is { IsIdol: true } && card.Rarity >= CharacterCardData.GetRarityWithoutStep(topRarity);
    }

    void AddCard(CardInfo card)
    {
        if (CharacterCardData.FindMasterCard(card.cardId) is not { } row)
        {
            Log.Line($"masterCard: id={card.cardId} NotFind!");
            return;
        }

        GachaCard.Add(new GachaCardT { Card = card.Copy(), Rarity = CharacterCardData.GetRarityWithoutStep(row.rarity) });
    }
}
