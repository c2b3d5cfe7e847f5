using System.Numerics;

namespace Velmira;

/// <summary>The one modal dialog of the game.</summary>
public class CommonDialog : Component
{
    public enum ButtonId
    {
        GENERAL_CLOSE = -2,
        NONE = -1,
        YES = 0,
        NO,
        OK,
        CANCEL,
        CLOSE,
        DELETE,
        AGREE,
        SEND,
        REGISTER,
        RESTORE,
        EXTEND,
        LESSON,
        GOODBY,
        GO_TITLE,
        RETRY,
        GO_TEAM,
        GO_SHOP,
        CACHE_CLEAR,
        ADS,
        GO_YAGI_SHOP,
    }

    public enum TextAlignment
    {
        LEFT,
        CENTER,
        RIGHT,
    }

    public class TextInfo
    {
        public Vector2 AreaSize = new(550, 300);
        public float OffsetY = 40;
        public int FontSize = 28;
        public string Sentence = "";
        public TextAlignment Alignment = TextAlignment.CENTER;
        public int Spacing = 10;
        public Color SentenceColor = Purple;
        public Color OutlineColor = White;
    }

    /// <summary>What one opening shows and how it closes.</summary>
    public class Info
    {
        public Vector2 FramePos;
        public Vector2 FrameSize = new(600, 500);
        public Vector2 FrameInsideGap = new(40, 40);

        public TextInfo Title = new()
        {
            FontSize = 40,
            AreaSize = new(550, 80),
            SentenceColor = White,
            OutlineColor = Purple,
        };

        public TextInfo Body = new();
        public List<ButtonId> Buttons = [ButtonId.OK];
        public bool ButtonPushAutoClose;
        public float PushCloseTime = 0.2f;
        public bool ButtonNewLine;
    }

    private static readonly Color Purple = new(0.406f, 0, 0.574f);
    private static readonly Color White = new(1, 1, 1);

    public static CommonDialog Instance => null!;

    public void Open(Info info, Action<ButtonId>? callback)
    {
    }

    public void Close()
    {
    }

    public bool IsOpen() => false;

    public ButtonId GetPushButton() => ButtonId.NONE;

    public void OpenWebAPIError(int error_code, int response_status_code)
    {
    }

    public void DisableWebAPIError(bool flag)
    {
    }
}
