using net;

namespace Velmira;

/// <summary>A present box on the result screen, with an animation that opens it.</summary>
public sealed class PresentBox : Component
{
    public AnimPlayer Motion = null!;

    // Images for the different types of contents. Only one of them is used.
    public Sprite Item = null!, Card = null!, Piece = null!;
    public Picture Panel = null!;

    /// <summary>Number of items in the box. In a gather event, the points for all boxes of this type.</summary>
    public Label Count = null!;

    /// <summary>In a gather event, the number of collected boxes of this type. Shown only on the closed box.</summary>
    public Label Boxes = null!;

    public void Fill(RewardInfo reward)
    {
        var master = WebMasterData.Instance.Master;
        if (reward.itemType == ItemKind.GalleryPart)
        {
            string? icon = master?.masterGalleryParts?.Find(row => row.id == reward.itemId)?.image_path;
            Common.SetTexture(Panel, CommonResourceLoad.LoadTextureGalleryIcon(icon ?? "GalleryIcon_01_001_001"));
            return;
        }

        if (reward.itemType == ItemKind.SoundPart)
        {
            string? icon = master?.masterSoundCollectionParts?.Find(row => row.id == reward.itemId)?.image_path;
            Common.SetTexture(Panel, CommonResourceLoad.LoadTextureSoundJacketIcon(icon ?? "Sound_icn_01_030_01"));
            return;
        }

        bool isCard = reward.itemType == ItemKind.Card;
        Common.SetIconAtlas(isCard ? Card : Item, reward.itemType, reward.itemId);
        Count.Text = isCard && reward.count == 1 ? "" : $"{reward.count:N0}";
    }

    /// <summary>
    /// Displays the boxes of one type collected in a gather event: their number on the closed box, then their points.
    /// </summary>
    /// <param name="charaId">Character whose piece represents the points.</param>
    public void Fill(PazzleLog.GatherItemT item, string charaId)
    {
        // The character's piece is shown on a blank card.
        Item.SpriteName = "Black_1";
        int charaNumber = CharacterCardData.GetCharaNumber(charaId);
        CharacterPiece.Instance.SetupSprite(Piece, charaNumber, (int)PazzleBlock.CharaFaceType.NORMAL, ext: "");

        int boxCount = item.Cnt, pointsInBoxes = item.Point;
        Boxes.Text = $"{boxCount}";
        Count.Text = $"×{pointsInBoxes}";
    }
}
