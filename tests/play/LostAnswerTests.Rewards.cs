using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostAnswerTests
{
    [Fact]
    public void Rewards_and_news() => Walk(new()
    {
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

    sealed class QuickAds : IAds
    {
        public bool Ready => true;

        public void SetUp(string id, bool test)
        {
        }

        public void Show(Action<int> done) => done(2);
    }
}
