using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>The boxes that were picked up in the stage.</summary>
public partial class SceneGameResult
{

    /// <summary>Gather events whose boxes fall by time; the others show what was gathered in one row.</summary>
    const int BoxEvent = 2;

    public SceneObject RootPresent;

    /// <summary>A closed box of each rarity, standing where the first one belongs.</summary>
    public SceneObject[] PresentArray = [];

    /// <summary>From one box to the next.</summary>
    public int PresentWidth = 110;

    public int PresentGetMax = 5;
    public float WaitPresentOpenSec = 1;

    public SceneObject GatherItemRoot;
    public Sprite[] GatherItems = [];

    readonly List<AnimPlayer> m_anim_present = [];

    /// <summary>The pieces of records among the presents, also those for which there is no box left.</summary>
    readonly List<string> m_present_sound_collection_parts = [];

    void CreatePresent(List<RewardInfo> rewards)
    {
        if (isGather)
        {
            CreateGatherPresent();
            return;
        }
        foreach (var part in rewards.Select(FindSoundPart).OfType<MasterSoundCollectionParts>())
        {
            m_present_sound_collection_parts.Add(part.id);
            m_get_sound ??= new SoundCollectionInfo { soundCollectionId = part.sound_collection_id };
        }
        RootPresent.SetActive(true);

        // A piece of a picture gets a dialog of its own.
        foreach (var reward in rewards
            .Where(reward => !string.IsNullOrEmpty(reward.itemId) && (reward.itemType != ItemKind.GalleryPart || m_get_gallery == null))
            .Take(PresentGetMax))
            FillBox(AddBox(reward.rarity - 1), reward);
    }

    static MasterSoundCollectionParts? FindSoundPart(RewardInfo reward) =>
        reward.itemType == ItemKind.SoundPart ? Master?.masterSoundCollectionParts?.Find(row => row.id == reward.itemId) : null;

    SceneObject AddBox(int kind)
    {
        var template = PresentArray[Math.Clamp(kind, 0, PresentArray.Length - 1)];
        var box = template.Clone();
        box.SetParent(RootPresent);
        box.Position = template.Position + new Vector3(PresentWidth * m_anim_present.Count, 0, 0);
        box.SetActive(true);
        m_anim_present.Add(box.GetInChildren<AnimPlayer>(true));
        return box;
    }

    void FillBox(SceneObject box, RewardInfo reward)
    {
        var item = kx_uo.FindChildContains(box, "_item", true);
        var chara = kx_uo.FindChildContains(box, "_chara", true);
        var picture = kx_uo.FindChildContains(item, "_gallery", true);
        var count = kx_uo.FindChildContains(item, "_count", true);
        item.SetActive(reward.itemType != ItemKind.Card);
        chara.SetActive(reward.itemType == ItemKind.Card);
        picture.SetActive(reward.itemType is ItemKind.GalleryPart or ItemKind.SoundPart);
        count.SetActive(reward.itemType is not (ItemKind.GalleryPart or ItemKind.SoundPart));
        switch (reward.itemType)
        {
            case ItemKind.Card:
                Common.SetIconAtlas(chara.Get<Sprite>(), ItemKind.Card, reward.itemId);
                break;
            case ItemKind.GalleryPart:
                Common.SetTexture(picture.Get<Picture>(), CommonResourceLoad.LoadTextureGalleryIcon(
                    Master?.masterGalleryParts?.Find(row => row.id == reward.itemId)?.image_path ?? "GalleryIcon_01_001_001"));
                break;
            case ItemKind.SoundPart:
                Common.SetTexture(picture.Get<Picture>(), CommonResourceLoad.LoadTextureSoundJacketIcon(
                    FindSoundPart(reward)?.image_path ?? "Sound_icn_01_030_01"));
                break;
            default:
                Common.SetIconAtlas(item.Get<Sprite>(), reward.itemType, reward.itemId);
                count.Get<Label>().Text = $"{reward.count}";
                break;
        }
    }

    void CreateGatherPresent()
    {
        var row = Master?.masterEventGatherRanking?.Find(row => row.event_id == gatherEventId);
        if (row == null)
            return;
        if (row.event_type == BoxEvent)
        {
            RootPresent.SetActive(true);
            foreach (var item in gatherEvent.Items.Where(static item => item.Cnt != 0))
                FillGatherBox(AddBox(item.Id switch { "box2" => 1, "box3" => 2, "box4" => 3, _ => 0 }), item, row);
            return;
        }
        GatherItemRoot.SetActive(true);
        for (int i = 0; i < GatherItems.Length; i++)
        {
            var item = gatherEvent.Items[i];
            GatherItems[i].Self.SetActive(item.Id != "");
            Common.SetIconAtlas(GatherItems[i], 0, item.Id);
            GatherItems[i].Self.FindChild("Point").Get<Label>().Text = $"{row.Items()[i].Point}pt";
            GatherItems[i].Self.FindChild("Num").Get<Label>().Text = $"×{item.Cnt}";
        }
    }

    /// <summary>Closed, the box tells how many there are; open, it shows the event's idol and the points.</summary>
    static void FillGatherBox(SceneObject box, PazzleLog.GatherItemT gathered, MasterEventGatherRanking row)
    {
        var item = kx_uo.FindChildContains(box, "_item", true);
        var piece = kx_uo.FindChildContains(item, "_piece", true);
        var points = kx_uo.FindChildContains(item, "_count", true);
        var count = kx_uo.FindChildContains(kx_uo.FindChildContains(box, "_close", true), "_count", true);
        item.Get<Sprite>().SpriteName = "Black_1";
        CharacterPiece.Instance.SetupSprite(piece.Get<Sprite>(), CharacterCardData.GetCharaNumber(row.panel_character_id), 1, "");
        points.Get<Label>().Text = $"×{gathered.Point}";
        count.Get<Label>().Text = $"{gathered.Cnt}";
        piece.SetActive(true);
        count.SetActive(true);
    }

    IEnumerator OpenPresent()
    {
        if (m_anim_present.Count == 0)
            yield break;
        foreach (var box in m_anim_present)
        {
            box.Play();
            yield return Wait.Seconds(WaitPresentOpenSec);
            Common.PlaySe("RES_BOX_OPEN");
        }
        yield return Wait.Seconds(2 * WaitPresentOpenSec);
    }

    static ResponseMasterGetList? Master => WebMasterData.Instance.Master;
}
