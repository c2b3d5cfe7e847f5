using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>The modal dialog shared by all screens. Only the first tap on a button counts.</summary>
public partial class CommonDialog : Component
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

        /// <summary>Whether to apply formatting tags in the text. Must be false for text written by players.</summary>
        public bool Markup = true;

        public TextAlignment Alignment = TextAlignment.CENTER;
        public int Spacing = 10;
        public Color SentenceColor = Purple;
        public Color OutlineColor = White;
    }

    /// <summary>Contents and behavior of the dialog.</summary>
    public class Info
    {
        public Vector2 FramePos;

        /// <summary>A height of 0 adjusts the frame to the text.</summary>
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

        /// <summary>
        /// Object shown in the frame and destroyed when the dialog closes. If the object is a sprite and the frame's
        /// height is adjusted to the text, the dialog places the sprite above the text.
        /// </summary>
        public SceneObject? Picture;

        public List<ButtonId> Buttons = [ButtonId.OK];

        /// <summary>Whether the dialog closes after a tap on any button. If false, the caller must close it.</summary>
        public bool ButtonPushAutoClose;

        /// <summary>
        /// Whether only the OK button confirms the dialog. Otherwise, a tap anywhere does if there is no other button.
        /// </summary>
        public bool RequiresButton;

        /// <summary>Time between the tap on a button and the callback, in seconds.</summary>
        public float PushCloseTime = 0.2f;

        /// <summary>Whether to put the third button in a second row.</summary>
        public bool ButtonNewLine;

        public Info()
        {
        }

        /// <summary>Creates a dialog whose height is adjusted to the text.</summary>
        /// <param name="buttons">Defaults to an OK button.</param>
        public Info(string title, string body, params ButtonId[] buttons)
        {
            FrameSize.Y = 0;
            Title.Sentence = title;
            Body.Sentence = body;
            if (buttons.Length > 0)
                Buttons = [.. buttons];
        }
    }

    static readonly Color Purple = new(0.406f, 0, 0.574f);
    static readonly Color White = new(1, 1, 1);

    static CommonDialog? _Instance;

    /// <summary>The visible part of the dialog.</summary>
    public SceneObject DialogRoot;

    /// <summary>Blocks touches behind the dialog until the tap on a button has been handled.</summary>
    public SceneObject Guard;

    public Sprite Frame;

    /// <summary>The ribbon behind the title, as wide as the frame.</summary>
    public Sprite Head;

    public Sprite GeneralCloseButton;
    public Label Title;

    /// <summary>Decoration shown on the ribbon when the dialog has no title.</summary>
    public SceneObject Untitled;

    public Label Body;

    /// <summary>Indexed by <see cref="ButtonId"/>. All buttons have the same size.</summary>
    public SceneObject[] Buttons;

    SceneObject? picture;
    bool Opened;

    /// <summary>Whether a tap anywhere counts as a tap on OK.</summary>
    bool isNotice;

    ButtonId PushButton = ButtonId.NONE;
    bool PushClosed;
    bool PushAutoClose;
    float PushCloseTime = 0.2f;
    Action<ButtonId>? PushButtonCallback;

    public static CommonDialog Instance => SharedObject.Get(ref _Instance, static dialog => dialog.DialogRoot.SetActive(false));

    /// <param name="callback">Called with the tapped button. Null if the caller polls <see cref="GetPushButton"/>
    /// instead.</param>
    public void Open(Info info, Action<ButtonId>? callback)
    {
        StopRoutines();
        Guard.SetActive(true);

        // If another dialog is still open, restart the opening animation, and ignore taps that were meant for that dialog.
        DialogRoot.SetActive(false);
        DialogRoot.SetActive(true);
        ShowContents(info);

        Opened = true;
        isNotice = info.Buttons is [ButtonId.OK] && !info.RequiresButton;
        PushButton = ButtonId.NONE;
        PushClosed = false;
        PushAutoClose = info.ButtonPushAutoClose;
        PushCloseTime = info.PushCloseTime;
        PushButtonCallback = callback;
        Common.PlaySe("SE_OPEN");
    }

    /// <summary>Closes the dialog once the player has tapped a button and the tap has been handled.</summary>
    public void Close()
    {
        if (Opened)
            StartRoutine(CloseAfterPush());
    }

    public bool IsOpen() => Opened;

    /// <summary>
    /// Returns the tapped button, even after the dialog has closed. NONE if no button has been tapped yet.
    /// </summary>
    public ButtonId GetPushButton() => PushButton;

    /// <summary>Called for taps outside the buttons.</summary>
    public void OnClickShade()
    {
        if (isNotice)
            HandlePush(ButtonId.OK);
    }

    public void OnClickGeneralClose() => HandlePush(ButtonId.GENERAL_CLOSE);

    public void OnClickYes() => HandlePush(ButtonId.YES);

    public void OnClickNo() => HandlePush(ButtonId.NO);

    public void OnClickOk() => HandlePush(ButtonId.OK);

    public void OnClickCancel() => HandlePush(ButtonId.CANCEL);

    public void OnClickClose() => HandlePush(ButtonId.CLOSE);

    public void OnClickDelete() => HandlePush(ButtonId.DELETE);

    public void OnClickAgree() => HandlePush(ButtonId.AGREE);

    public void OnClickSend() => HandlePush(ButtonId.SEND);

    public void OnClickRegister() => HandlePush(ButtonId.REGISTER);

    public void OnClickRestore() => HandlePush(ButtonId.RESTORE);

    public void OnClickExtend() => HandlePush(ButtonId.EXTEND);

    public void OnClickLesson() => HandlePush(ButtonId.LESSON);

    public void OnClickGoodby() => HandlePush(ButtonId.GOODBY);

    public void OnClickGoTitle() => HandlePush(ButtonId.GO_TITLE);

    public void OnClickRetry() => HandlePush(ButtonId.RETRY);

    public void OnClickTeam() => HandlePush(ButtonId.GO_TEAM);

    public void OnClickShop() => HandlePush(ButtonId.GO_SHOP);

    public void OnClickCacheClear() => HandlePush(ButtonId.CACHE_CLEAR);

    public void OnClickAds() => HandlePush(ButtonId.ADS);

    public void OnClickYagiShop() => HandlePush(ButtonId.GO_YAGI_SHOP);

    void ShowContents(Info info)
    {
        SetText(Body, info.Body, info.Body.OffsetY);
        Body.Spacing = info.Body.Spacing;
        int frameHeight = (int)info.FrameSize.Y;
        if (frameHeight == 0)
            frameHeight = LayOutBody(info.Picture);
        LayOutFrame(info, frameHeight);

        SetText(Title, info.Title, info.FramePos.Y + (Frame.Height / 2f) + info.Title.OffsetY);
        Untitled.SetActive(string.IsNullOrEmpty(info.Title.Sentence));
        // Keep a long title from overlapping the close button.
        Title.Width = Math.Min(Title.Width, Frame.Width - (2 * GeneralCloseButton.Width));

        LayOutButtons(info);
        ReplacePicture(info.Picture);
    }

    static void SetText(Label label, TextInfo text, float y)
    {
        label.Self.Position = new(0, y, 0);
        label.Width = (int)text.AreaSize.X;
        label.Height = (int)text.AreaSize.Y;

        label.FontSize = text.FontSize;
        label.Align = text.Alignment switch
        {
            TextAlignment.LEFT => Align.Left,
            TextAlignment.RIGHT => Align.Right,
            _ => Align.Center,
        };

        label.Markup = text.Markup;
        label.Text = text.Sentence;
        label.Color = text.SentenceColor;
        label.Outline = text.OutlineColor;
    }

    /// <summary>Centers the picture and the text between the ribbon and the buttons.</summary>
    /// <returns>The height that the frame needs.</returns>
    int LayOutBody(SceneObject? pictureAbove)
    {
        const int MinHeight = 300, MaxHeight = 960, RibbonAndButtonsHeight = 236, CenterY = 52, PictureOffset = 22;
        float textHeight = Body.TextHeight;
        int pictureHeight = pictureAbove?.Get<Sprite>()?.Height ?? 0;

        Body.Self.Position = new(0, CenterY - (pictureHeight / 2f), 0);
        if (pictureHeight > 0)
            pictureAbove!.Position = new(0, CenterY + PictureOffset + (textHeight / 2), 0);

        int frameHeight = (int)textHeight + pictureHeight + RibbonAndButtonsHeight;
        return Math.Clamp(frameHeight, MinHeight, MaxHeight);
    }

    void LayOutFrame(Info info, int height)
    {
        const int HeadAboveEdge = 32;

        Frame.Self.Position = new(info.FramePos, 0);
        Frame.Width = Head.Width = (int)info.FrameSize.X;
        Frame.Height = height;

        Head.Self.Position = new(info.FramePos.X, info.FramePos.Y + (height / 2f) + HeadAboveEdge, 0);

        // The close button is above the frame, aligned with its right edge.
        GeneralCloseButton.Self.Position = new(
            info.FramePos.X + (info.FrameSize.X / 2) - (GeneralCloseButton.Width / 2),
            info.FramePos.Y + (height / 2f) + (GeneralCloseButton.Height / 2),
            0);
    }

    void LayOutButtons(Info info)
    {
        const int DefaultWidth = 200, MinSpacing = 14, RowSpacing = 30;
        const float FirstRowShift = 0.8f;
        int buttonHeight = Buttons[0].Get<Sprite>().Height;

        // All dialogs are centered, so FramePos.Y is 0. Otherwise, its sign would be wrong here.
        float frameBottom = -(info.FramePos.Y + (Frame.Height / 2f));
        float firstRowY = frameBottom + info.FrameInsideGap.Y + (buttonHeight / 2f);

        // Move the first row up to make room for the third button.
        bool isThirdButtonBelow = info.ButtonNewLine;
        if (isThirdButtonBelow)
            firstRowY += FirstRowShift * buttonHeight;

        int columns = isThirdButtonBelow ? 2 : info.Buttons.Count;
        float innerWidth = info.FrameSize.X - (2 * info.FrameInsideGap.X);
        float gap = (innerWidth - (columns * DefaultWidth)) / (columns + 1);
        float columnWidth = DefaultWidth + gap;

        // Make the buttons narrower if they would be too close together.
        ResetButtons((int)Math.Min(DefaultWidth, columnWidth - MinSpacing));

        float firstX = (-innerWidth / 2) + gap + (DefaultWidth / 2f);
        for (int i = 0; i < columns; i++)
            ShowButtonAt(info.Buttons[i], firstX + (i * columnWidth), firstRowY);
        if (isThirdButtonBelow)
            ShowButtonAt(info.Buttons[2], x: 0, firstRowY - buttonHeight - RowSpacing);
    }

    /// <summary>Hides all buttons and sets their width.</summary>
    void ResetButtons(int width)
    {
        const int LabelPadding = 28;
        foreach (var button in Buttons)
        {
            button.SetActive(false);
            button.Get<Sprite>().Width = width;
            button.GetInChildren<Label>(includeHidden: true).Width = width - LabelPadding;
        }
    }

    void ReplacePicture(SceneObject? newPicture)
    {
        picture?.End();
        picture = newPicture;
        picture?.SetParent(Frame.Self);
    }

    void ShowButtonAt(ButtonId id, float x, float y)
    {
        var button = Buttons[(int)id];
        button.Position = new(x, y, 0);
        button.SetActive(true);
    }

    void HandlePush(ButtonId id)
    {
        if (!Opened || PushButton != ButtonId.NONE)
            return;

        PushButton = id;
        bool isCancel = id is ButtonId.GENERAL_CLOSE or ButtonId.NO or ButtonId.CANCEL or ButtonId.CLOSE;
        Common.PlaySe(isCancel ? "SE_CANCEL" : "SE_OK");
        DialogRoot.SetActive(false);
        StartRoutine(FinishPush());
    }

    IEnumerator FinishPush()
    {
        if (PushCloseTime != 0)
            yield return Wait.Seconds(PushCloseTime);
        PushClosed = true;

        // Clear the callback first, because it may open another dialog, which sets a new one.
        var callback = PushButtonCallback;
        PushButtonCallback = null;
        callback?.Invoke(PushButton);

        // If the callback has opened another dialog, this is that dialog's setting. Close then waits for a tap there.
        if (PushAutoClose)
            Close();
    }

    IEnumerator CloseAfterPush()
    {
        while (!PushClosed)
            yield return null;
        Opened = false;
        Guard.SetActive(false);
        ReplacePicture(null);
    }
}
