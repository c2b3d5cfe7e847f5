using net;
using Velmira.Server;
using Velmira.Tests.Cards;
using Velmira.Tests.Stage;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

/// <summary>
/// Every request that the screens send, by touch, on the worst of all lines: it never arrives, then its answer gets lost,
/// then the network is gone, then the server stumbles, and only then it succeeds. Meanwhile the player taps on. The server must hear the same request
/// every time, so that it acts once, and the screen must go on.
/// </summary>
public sealed class LostAnswerTests : KnownPlayerTests
{
    const string Friend = "PlayerList/Players/Player/Buttons/";
    const string Stumble = "{\"statusCode\":100000}";

    /// <summary>The request on trial.</summary>
    string lost = "";

    StageSteps Stage => new(world);

    TestHost Host => world.Host;

    [Fact]
    public void Account_and_rewards() => Walk(new()
    {
        ["user/home"] = () =>
        {
            Lose(static () => UserPrefs.Instance.WebAPIUserHomeCallAfterTime = 301);
            Host.Until(static () => UserPrefs.Instance.UserHomeCallbackOk);
        },
        ["advertisement/show"] = () =>
        {
            Device.Ads = new QuickAds();
            SceneObject.Find<AdsManager>().ShowStaminaAd();
            Lose(() => world.Tap("Buttons/Yes"));
            world.Answer("Ok");
        },
        ["advertisement/recover_stamina"] = () =>
        {
            Host.Until(static () => !SceneObject.Find<AdsManager>().IsBusy);
            SceneObject.Find<AdsManager>().ShowStaminaAd();
            Lose(() => world.Answer("Yes"), follows: true);
            world.Answer("Ok");
        },
        ["user/modify_name"] = () =>
        {
            Open("UserInfo");
            world.Tap("NameChange");
            world.Fill("Dialog/InputName", "ほのか");
            Lose(() => world.Tap("Dialog/Ok"));
        },
        ["user/sns_recover_stamina"] = () =>
        {
            Open("UserInfo");
            world.Tap("SNS");
            Lose(() => world.Tap("SNSRoot/Mail"));
        },
        ["user/register_inherit"] = () =>
        {
            Open("TakeOver");
            world.Fill("Pass1", "himitsu");
            world.Fill("pass2", "himitsu");
            world.Tap("Register");
            Lose(() => world.Tap("Buttons/Ok"));
            Host.Until(static () => StartWorld.CanTap("Copy"));
        },
        ["user/register_notice_state"] = () =>
        {
            NewsMain.FromTitle = false;
            Open("News");
            Host.Frames(5);
            Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0));
            world.Tap("BackButton");
            Lose(() => world.Tap("OkButton"));
            world.See("Home");
        },
        ["report/crash_log"] = () =>
        {
            AdvertiseMain.designationID = WebMasterData.Instance.Master.masterAdvertisement.Find(static row => row.display_type == 2)!.id;
            Open("Advertise");
            world.Tap("SNSButton1");
            Lose(() => world.Tap("SNSRoot/Mail"));
            world.Tap("SNSRoot/Close");
            world.Tap("NextButton");
            world.See("Home");
        },
        ["present/get_list"] = () => Lose(() => Open("Present")),
        ["present/receive"] = () =>
        {
            Open("Present");
            Lose(() => world.Tap("MasseReceiveButton"));
            world.Answer("Ok");
            world.Answer("Ok");
            world.See("Home");
        },
        ["mission/receive"] = () =>
        {
            MissionPanelMain.FromTitle = false;
            Lose(() => Open("MissionPanel"), follows: true);
            for (int i = 0; i < 100 && !StartWorld.CanTap("BackButton"); i++)
            {
                Host.Frames(20);
                if (StartWorld.CanTap("Receive/Ok"))
                    Host.Tap("Receive/Ok");
            }
        },
    });

    [Fact]
    public void Shop_and_cards() => Walk(new()
    {
        ["user/modify_birthday"] = () =>
        {
            Open("Shop");
            world.Tap("MenuRoot/Stones");
            world.Tap("StoneGrid/StoneBase/ButtonBuy");
            Host.Until(static () => StartWorld.CanTap("Age/year"));
            world.Fill("Age/year", "1990");
            world.Fill("Age/month", "5");
            Lose(() => world.Tap("Age/Register"));
            world.Tap("Ask/dialog/no");
            world.Tap("BuyCancel/Ok");
        },
        ["shop/purchase"] = () =>
        {
            Open("Shop");
            world.Tap("MenuRoot/Stones");
            world.Tap("StoneGrid/StoneBase/ButtonBuy");
            Lose(() => world.Tap("Ask/dialog/yes"), follows: true);
            world.Tap("BuyDone/Ok");
        },
        ["shop/get_item_list"] = () =>
        {
            Open("Shop");
            Lose(() => world.Tap("MenuRoot/Sets"));
            world.Tap("ItemGrid/ItemBase/ground/ButtonDetail");
            world.Tap("ItemDetail/Cancel");
        },
        ["shop/expand_box"] = () => BuyInShop("MenuRoot/Box", "BuyCard/Decide", "CardDone/Ok"),
        ["shop/recover_stamina"] = () => BuyInShop("MenuRoot/Stamina", "BuyStamina/Decide", "StaminaDone/Ok"),
        ["shop/gacha"] = () =>
        {
            Open("GachaMenu");
            world.Tap("PayBannerBase/Eleven");
            Lose(() => world.Tap("ButtonDecision"));
            world.Tap("SkipObj");
            world.See("GachaResult");
        },
        ["user/register_chapter_state"] = () =>
        {
            Open("GachaMenu");
            world.Tap("PayBannerBase/One");
            world.Tap("ButtonDecision");
            world.Tap("SkipObj");
            world.See("GachaResult");
            Host.Frames(60);
            if (CommonDialog.Instance.IsOpen())
                world.Answer("Ok");
            Lose(() => world.Tap("ButtonBack"));
            world.See("GachaMenu");
        },
        ["card/modify_team"] = () =>
        {
            Open("CharaTeam");
            Host.Frames(30);
            Host.Type("InputTeamName", "★");
            Lose(() => world.Tap("Frame/Buttons/Home"));
            world.See("Home");
        },
        ["card/modify_favorites"] = () =>
        {
            Open("CharaList");
            TapCard("crd_11_0007");
            world.Tap("ButtonUnlock");
            world.Tap("Status/RootStatus/ButtonBack");
            Lose(() => world.Tap("Frame/Buttons/Home"));
            world.See("Home");
        },
        ["card/composite"] = () =>
        {
            Open("CharaLesson");
            TapCard("crd_32_0009");
            world.Tap("RootIdentify/ButtonOk");
            TapCard("crd_11_0008");
            world.Tap("ButtonListOk");
            Lose(() => world.Tap("ButtonStartLast"));
            LeaveResult();
        },
        ["card/evolution"] = () =>
        {
            Open("CharaEvolution");
            TapCard("crd_32_0007");
            world.Tap("ButtonIdentOk");
            Lose(() => world.Tap("Buttons/Ok"));
            LeaveResult();
        },
        ["card/sell"] = () => HandIn(tower: false),
        ["tower/card_exchange"] = () => HandIn(tower: true),
    });

    [Fact]
    public void Side_modes_and_collections() => Walk(new()
    {
        ["user/bingo_status"] = () => Lose(() => Open("Bingo")),
        ["user/bingo_reset"] = () =>
        {
            Open("Bingo");
            world.Tap("ResetButton");
            Lose(() => world.Tap("Buttons/Yes"));
            Host.Until(static () => StartWorld.CanTap("RuleButton"));
        },
        ["vote/status"] = () => Lose(() => Open("Vote")),
        ["vote/vote_candidate"] = () =>
        {
            Open("Vote");
            Host.Until(static () => VoteData.EntryList.Count > 0 && !kx_uo.IsFadeDraw());
            Host.Frames(30);
            Host.Tap(SceneObject.Find<VoteRow>().Vote.Self);
            world.Tap("ButtonVote10");
            Lose(() => world.Tap("Decide"));
            world.Tap("ResultRoot/Ok");
        },
        ["tower/status"] = () => Lose(() => Open("TowerMain")),
        ["tower/like"] = () =>
        {
            Open("TowerMain");
            Host.Until(static () => StartWorld.CanTap("ButtonYagiShop"));
            Host.Frames(30);
            Lose(() => Host.Tap(Host.Get("Charas").Children.First(static idol => TouchMap.PlaceOn(idol, out _) != null)));
            Host.Frames(60);
        },
        ["tower/buy_shop_item"] = () => BuyInTower(row: 2),
        ["tower/expand_floor"] = () => BuyInTower(row: 0),
        ["gallery/receive"] = () => Lose(() => Open("Gallery")),
        ["gallery/receive_reward"] = () => LoseReward("Gallery"),
        ["sound_collection/receive"] = () => Lose(() => Open("SoundCollection")),
        ["sound_collection/receive_reward"] = () => LoseReward("SoundCollection"),
    });

    [Fact]
    public void Friends() => Walk(new()
    {
        ["friend/get_list"] = () => Lose(() => OpenFriends(FriendMain.ExecModeT.Goodbye)),
        ["friend/like"] = () =>
        {
            OpenFriends(FriendMain.ExecModeT.Hello);
            Lose(() => world.Tap("HelloList/Players/Player/Buttons/Hello"));
            world.Tap("HelloButtons/Forward");
            world.Answer("Yes");
            world.Answer("Ok");
            world.See("FriendWelcome");
        },
        ["friend/disolve"] = () => Act(FriendMain.ExecModeT.Goodbye, "Goodbye", "Yes"),
        ["friend/cancel"] = () => Act(FriendMain.ExecModeT.Petition, "Petition", "Yes"),
        ["friend/reject"] = () => Act(FriendMain.ExecModeT.Request, "Request", "No"),
        ["friend/accept"] = () => Act(FriendMain.ExecModeT.Request, "Request", "Yes", follows: true),
        ["friend/search"] = () =>
        {
            Open("FriendSearch");
            world.Fill("Search/Code", "123456789");
            Lose(() => world.Tap("Search/Go"));
            world.See("FriendSelect");
            world.Answer("Ok");
        },
        ["friend/request"] = () =>
        {
            Open("FriendWelcome");
            world.Tap(Friend + "Welcome");
            Host.Until(static () => StartWorld.CanTap("Buttons/Yes"));
            Lose(() => world.Answer("Yes"));
            world.Answer("Ok");
        },
    });

    [Fact]
    public void Stages_and_events() => Walk(new()
    {
        ["shop/buy_item"] = () =>
        {
            Enter("stg_01_0001");
            world.Tap("ItemGrid/ItemBase");
            world.Tap("ItemMenu/parts/buy");
            Lose(() => world.Tap("ItemConfirm/parts/yes"));
            world.Tap("ItemBought/parts/ok");
            world.Tap("ItemMenu/parts/use");
        },
        ["story/puzzle_start"] = () =>
        {
            Enter("stg_01_0001");
            Lose(() => world.Tap("StartButton"));
            Stage.AwaitPuzzle();
            EndStage(() => StageSteps.End(100_000));
        },
        ["story/puzzle_result"] = () =>
        {
            Enter("stg_01_0001");
            world.Tap("StartButton");
            Stage.AwaitPuzzle();
            EndStage(() => Lose(static () => StageSteps.End(100_000)));
        },
        ["event/score_attack_event/ranking"] = () =>
        {
            StoryMain.BeginWith("evt_0002");
            Lose(() => Open("StorySelect"));
            Host.Until(static () => StartWorld.CanTap("ScoreEvent/ranking"));
        },
        ["event/collection_event/status"] = () =>
        {
            StoryMain.BeginWith("evt_0001");
            Open("StorySelect");
            Lose(() => world.Tap("CollectionEvent/board"));
            Host.Until(static () => SceneObject.Find("Ornament1") != null);
        },
    });

    [Fact]
    public void Pages() => Walk(new()
    {
        ["information/detail"] = () =>
        {
            NewsMain.FromTitle = false;
            Open("News");
            LosePage(() => Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0)));
            world.Tap("OkButton");
            world.See("Home");
        },
        ["information/vote_detail"] = () =>
        {
            Open("Vote");
            LosePage(() => world.Tap("ButtonDetail"));
        },
        ["information/gacha_ratio"] = () =>
        {
            Open("GachaMenu");
            LosePage(() => world.Tap("PayBannerBase/pages/Rates"));
        },
        ["information/event_reward"] = () =>
        {
            StoryMain.BeginWith("evt_0002");
            Open("StorySelect");
            LosePage(() => world.Tap("ScoreEvent/reward"));
        },
        ["html"] = () =>
        {
            Open("Shop");
            world.Tap("MenuRoot/Stones");
            LosePage(() => world.Tap("ButtonSettlement"));
        },
    });

    /// <summary>At once, or in the steps that follow.</summary>
    [Theory]
    [InlineData("present/receive", "items", "Present", "MasseReceiveButton")]
    [InlineData("tower/status", "characterStatus", "TowerMain")]
    public void A_screen_that_stumbles_over_an_answer_lets_the_player_start_again(string path, string list, string scene, params string[] taps)
    {
        world.Start();
        world.TouchTo("Title");
        world.TouchTo("Home");
        Host.AllowErrors = true;
        world.Wire.Trouble = new Trouble(path, Change: answer => answer.Replace($"\"{list}\":", $"\"{list}\":[null],\"others\":"));
        Open(scene);
        foreach (string button in taps)
            world.Tap(button);
        Assert.Contains("1001", world.Answer("Ok"));
        world.Wire.Trouble = null;
        world.See("CoLogo");
        world.TouchTo("Title");
        Assert.Equal(world.Server.StateOf(player).Resource.freeJewel, StartWorld.User.Resource.freeJewel);
    }

    /// <summary>From home to home again, for each request.</summary>
    void Walk(Dictionary<string, Action> requests)
    {
        world.Server.Change(player, Equip);
        world.Start();
        world.TouchTo("Title");
        world.TouchTo("Home");
        foreach (var (path, way) in requests)
        {
            lost = path;
            try
            {
                way();
                GoHome();
            }
            catch (Exception e)
            {
                throw new InvalidOperationException($"{path}, in \"{Scenes.Active}\": {e.Message}", e);
            }
        }
        AimlessPlayerTests.AssertAgrees(world.Server.StateOf(player));
    }

    /// <summary>Does what sends the request, four times in vain.</summary>
    /// <param name="follows">Other requests must be answered before.</param>
    void Lose(Action act, bool follows = false)
    {
        world.Wire.Sent.Clear();
        world.Wire.Trouble = new Trouble(lost);
        Host.HoldAnswers = !follows;
        act();
        if (!follows)
        {
            Host.Until(() => Requests().Length > 0, 100_000);
            Host.Frames(5);
            Assert.Empty(Platform.Walk.Buttons());
            Host.HoldAnswers = false;
        }
        foreach (var (trouble, online) in ((Trouble?, bool)[])[(new(lost, Arrives: true), true), (null, false), (new(lost, Stumble), true), (null, true)])
        {
            Host.Until(static () => StartWorld.CanTap("Buttons/Retry"));
            (world.Wire.Trouble, Device.Online) = (trouble, online);
            world.Answer("Retry");
        }
        Assert.Single(Requests().Distinct());
    }

    void LosePage(Action open)
    {
        Host.Frames(30);
        world.Wire.Trouble = new Trouble(lost);
        open();
        world.Answer("Ok");
        world.Wire.Trouble = null;
    }

    string[] Requests()
    {
        lock (world.Wire.Sent)
            return [.. world.Wire.Sent.Where(request => request.Path == lost).Select(static request => request.Body)];
    }

    void Open(string scene)
    {
        Bars.Close();
        NullScene.MoveNextScene(scene);
        world.See(scene);
    }

    void OpenFriends(FriendMain.ExecModeT list)
    {
        FriendMain.ExecMode = list;
        Open("FriendSelect");
    }

    void Act(FriendMain.ExecModeT list, string button, string answer, bool follows = false)
    {
        OpenFriends(list);
        world.Tap(Friend + button);
        Lose(() => world.Answer(answer), follows);
        world.Answer("Ok");
    }

    void BuyInShop(string entry, string decide, string ok)
    {
        Open("Shop");
        world.Tap(entry);
        Lose(() => world.Tap(decide));
        world.Tap(ok);
    }

    void BuyInTower(int row)
    {
        Open("TowerMain");
        world.Tap("ButtonYagiShop");
        world.Tap("ExchangeItem");
        world.See("TowerShop");
        Host.Frames(30);
        Host.Tap(SceneObject.Find<TowerShopMain>().BannerGrid.Self.Child(row).FindChild("ButtonExchange"));
        Lose(() => world.Tap("ConfirmRoot/Decide"));
        world.Tap("ResultRoot/Ok");
    }

    /// <summary>The pictures and records are complete once more.</summary>
    void LoseReward(string scene)
    {
        world.Server.Change(player, static state => Complete([.. state.Galleries, .. state.SoundCollections]));
        Complete([.. StartWorld.User.GalleryInfo, .. StartWorld.User.SoundCollectionInfo]);
        Lose(() => Open(scene));
        world.Tap("CompleteRoot/ButtonOk");

        static void Complete(List<IPanels> all) => all.ForEach(static panels => panels.State = PanelsState.Complete);
    }

    void HandIn(bool tower)
    {
        SceneCharaSale.UseTower = tower;
        Open("CharaSale");
        TapCard("crd_11_0009");
        world.Tap("ButtonOk");
        Lose(() => world.Tap("ButtonSell"));
        world.Answer("Ok");
    }

    void TapCard(string id)
    {
        Host.Frames(10);
        Host.Tap(CardGame.CellOf(CardGame.Grid.ListChara.First(card => card.CardId == id && card.SelectNum == 0)).Self);
    }

    void LeaveResult()
    {
        world.Tap("SkipButton");
        for (int i = 0; i < 100 && !StartWorld.CanTap("ButtonSort"); i++)
        {
            Host.Frames(20);
            if (CommonDialog.Instance.IsOpen())
                world.Answer("Ok");
            else if (!StartWorld.CanTap("ButtonSort"))
                Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        }
    }

    void Enter(string stage)
    {
        PazzleEntrance.StoryId = stage;
        Bars.Close();
        NullScene.MoveNextScene("PazzleEntrance");
        Stage.ChooseTeam();
    }

    void EndStage(Action end)
    {
        end();
        Stage.TakeRewards(static () => Scenes.Active != "Game");
    }

    /// <summary>The screen must have a way out; most have the tab bar.</summary>
    void GoHome()
    {
        const string Home = "Frame/Buttons/Home";
        string[] otherWays = ["ForwardButton", "BackButton", "ButtonBack", "StartButton", "NextButton"];
        Host.Frames(30);
        for (int i = 0; Scenes.Active != "Home"; i++)
        {
            Assert.True(i < 100, "There is no way out.");
            if (StartWorld.CanTap("Buttons/Ok"))
                world.Answer("Ok");
            else if (StartWorld.CanTap(Home))
                Host.Tap(Home);
            else if (Array.Exists(otherWays, StartWorld.CanTap))
                NullScene.MoveNextRootScene("Home");
            Host.Frames(20);
        }
        world.See("Home");
    }

    internal static void Equip(PlayerState state)
    {
        (state.Resource.freeJewel, state.Resource.payJewel, state.Resource.ageageCoin, state.Resource.stamina) = (500, 0, 100_000, 12);
        foreach (string item in new[] { "itm_vote_ticket", "itm_silver_point", "itm_gold_point" })
            state.Items[item] = 50;
        foreach (string card in new[] { "crd_32_0007", "crd_11_0007", "crd_11_0008", "crd_32_0009", "crd_11_0009", "crd_11_0009" })
            state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = card, level = card[4] == '3' ? 45 : 1, luckPoint = 1, attachedCardId = "" });
        for (int i = 0; i < 5; i++)
            state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = "crd_73_1002", level = 1, luckPoint = 1, attachedCardId = "" });
        foreach (var (id, relation) in new[] { (40, FriendState.Friends), (41, FriendState.Sent), (42, FriendState.Received), (43, FriendState.Received) })
            state.Friends[id] = new() { State = relation, Since = state.LoginAt };
        state.Done[MissionCondition.Lessons] = 10;
        state.Galleries.Add(new GalleryInfo { galleryId = "gal_1_01", states = [.. Enumerable.Range(0, 9)], partsStates = [2, 2, 2, 2, 2, 2, 2, 2, 1] });
        state.SoundCollections.Add(new SoundCollectionInfo
        {
            soundCollectionId = "snd_001_1", states = [.. Enumerable.Range(0, 16)], partsStates = [.. Enumerable.Repeat(2, 15), 1],
        });
    }

    sealed class QuickAds : IAds
    {
        public bool Ready => true;

        public void SetUp(string id, bool test)
        {
        }

        public void Show(Action<int> done) => done(2);
    }
}
