using net;

namespace Velmira;

/// <summary>A box of the result. Its motion opens it and brings out what lies in it; what has no picture is not seen.</summary>
public sealed class PresentBox : Component
{
    public AnimPlayer Motion = null!;
    public Sprite Item = null!, Card = null!, Piece = null!;
    public Picture Panel = null!;
    public Label Count = null!;

    /// <summary>On the closed box: how many there are of it.</summary>
    public Label Boxes = null!;

    public void Fill(RewardInfo reward)
    {
        var master = WebMasterData.Instance.Master;
        switch (reward.itemType)
        {
            case ItemKind.GalleryPart:
                Common.SetTexture(Panel, CommonResourceLoad.LoadTextureGalleryIcon(
                    master?.masterGalleryParts?.Find(row => row.id == reward.itemId)?.image_path ?? "GalleryIcon_01_001_001"));
                return;
            case ItemKind.SoundPart:
                Common.SetTexture(Panel, CommonResourceLoad.LoadTextureSoundJacketIcon(
                    master?.masterSoundCollectionParts?.Find(row => row.id == reward.itemId)?.image_path ?? "Sound_icn_01_030_01"));
                return;
        }
        bool isCard = reward.itemType == ItemKind.Card;
        Common.SetIconAtlas(isCard ? Card : Item, reward.itemType, reward.itemId);
        Count.Text = isCard && reward.count == 1 ? "" : $"{reward.count:N0}";
    }

    /// <summary>Boxes of one kind that were gathered, with the event's idol and the points in them.</summary>
    public void Fill(PazzleLog.GatherItemT item, string charaId)
    {
        Item.SpriteName = "Black_1";
        CharacterPiece.Instance.SetupSprite(Piece, CharacterCardData.GetCharaNumber(charaId), 1, "");
        Count.Text = $"×{item.Point}";
        Boxes.Text = $"{item.Cnt}";
    }
}
