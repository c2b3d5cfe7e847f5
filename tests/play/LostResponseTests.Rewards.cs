using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    /// <summary>Each entry starts at the home screen, sends its request and then closes all messages.</summary>
    [Fact]
    public void Reward_and_news_requests_succeed_despite_connection_errors() => TestRequests(new()
    {
        ["advertisement/show"] = () =>
        {
            Device.Ads = new QuickAds();
            SceneObject.Find<AdsManager>().ShowStaminaAd();
            SendDespiteErrors(() => game.Tap("Buttons/Yes"));
            game.AnswerDialog("Ok");
        },
        ["advertisement/recover_stamina"] = () =>
        {
            Host.RunUntil(static () => !SceneObject.Find<AdsManager>().IsBusy);
            SceneObject.Find<AdsManager>().ShowStaminaAd();
            SendDespiteErrors(() => game.AnswerDialog("Yes"), hasOtherRequests: true);
            game.AnswerDialog("Ok");
        },
        ["user/register_notice_state"] = () =>
        {
            NewsMain.FromTitle = false;
            Open("News");
            Host.RunFrames(5);
            Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0));
            game.Tap("BackButton");
            SendDespiteErrors(() => game.Tap("OkButton"));
            game.WaitForScene("Home");
        },
        ["report/crash_log"] = () =>
        {
            // The game also uses this request to report that the player shares a promotion.
            const int Shareable = 2;
            var promotions = WebMasterData.Instance.Master.masterAdvertisement;
            AdvertiseMain.designationID = promotions.Find(static row => row.display_type == Shareable)!.id;
            Open("Advertise");
            game.Tap("SNSButton1");
            SendDespiteErrors(() => game.Tap("SNSRoot/Mail"));
            game.Tap("SNSRoot/Close");
            game.Tap("NextButton");
            game.WaitForScene("Home");
        },
        ["present/get_list"] = () => SendDespiteErrors(() => Open("Present")),
        ["present/receive"] = () =>
        {
            Open("Present");
            SendDespiteErrors(() => game.Tap("MasseReceiveButton"));
            game.AnswerDialog("Ok");
            game.AnswerDialog("Ok");
            game.WaitForScene("Home");
        },
        ["mission/receive"] = () =>
        {
            MissionPanelMain.FromTitle = false;
            SendDespiteErrors(() => Open("MissionPanel"), hasOtherRequests: true);
            for (int i = 0; i < 100 && !StartupGame.CanTap("BackButton"); i++)
            {
                Host.RunFrames(20);
                if (StartupGame.CanTap("Receive/Ok"))
                    Host.Tap("Receive/Ok");
            }
        },
    });

    /// <summary>Video ads that end immediately.</summary>
    sealed class QuickAds : IAds
    {
        public bool IsReady => true;

        public void SetUp(string id, bool isTest)
        {
        }

        public void Show(Action<int> callback) => callback(AdResult.Completed);
    }
}
