using kxpackage;
using net;

namespace Velmira;

public sealed class PresentRow : Component
{
    public Sprite Icon;
    public Label Name, Message, Date, Rest;

    public void Show(PresentInfo present)
    {
        Common.SetIconAtlas(Icon, present.itemType, present.itemId);
        Name.Text = PresentBanner.GetPresentName(present);
        Message.Text = present.message;
        Date.Text = DateTimeHelper.FromUnixtime(present.receiveTime).ToString("獲得日時 yyyy/M/d HH:mm");
        Rest.Text = FormatRemainingTime(present.expireTime);
    }

    static string FormatRemainingTime(long expireTime)
    {
        bool expires = expireTime is not (0 or long.MaxValue);
        if (!expires)
            return "";
        var remaining = DateTimeHelper.FromUnixtime(expireTime) - DateTimeHelper.JstNow();
        return $"あと{remaining.Days}日";
    }
}
