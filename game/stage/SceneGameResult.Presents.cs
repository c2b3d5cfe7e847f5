using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>The boxes that were picked up in the stage.</summary>
public partial class SceneGameResult
{
    /// <summary>Gather events that show in one row what was gathered, and those whose boxes fall by time.</summary>
    const int ItemEvent = 1, BoxEvent = 2;

    public SceneObject RootPresent;

    /// <summary>A closed box of each rarity, standing where the first one belongs.</summary>
    public PresentBox[] PresentArray = [];

    /// <summary>From one box to the next.</summary>
    public int PresentWidth = 110;

    public int PresentGetMax = 5;
    public float WaitPresentOpenSec = 1;

    public SceneObject GatherItemRoot;
    public GatherItem[] GatherItems = [];

    readonly List<PresentBox> m_boxes = [];

    /// <summary>The pieces of records among the presents, also those for which there is no box left.</summary>
    readonly List<string> m_present_sound_collection_parts = [];

    void CreatePresent(List<RewardInfo> rewards)
    {
        // A piece of a picture gets a dialog of its own.
        var boxes = rewards.Where(reward => !string.IsNullOrEmpty(reward.itemId) && (reward.itemType != ItemKind.GalleryPart || m_get_gallery == null))
            .Take(PresentGetMax).ToList();
        Log.Line($"Dsp reward count = {boxes.Count}");
        if (isGather)
        {
            CreateGatherPresent();
            return;
        }
        foreach (var reward in rewards.Where(static reward => reward.itemType == ItemKind.SoundPart))
        {
            if (Master?.masterSoundCollectionParts?.Find(row => row.id == reward.itemId) is not { } part)
                continue;
            m_present_sound_collection_parts.Add(part.id);
            if (m_get_sound == null)
            {
                m_get_sound = new SoundCollectionInfo { soundCollectionId = part.sound_collection_id };
                Log.Line($"CreatePresent() m_get_sound=null!!  add:{part.sound_collection_id}");
            }
        }
        RootPresent.SetActive(true);
        foreach (var reward in boxes)
        {
            int kind = Math.Max(reward.rarity - 1, 0);
            Log.Line($"CreatePresent() {m_boxes.Count}: num={kind} type={reward.itemType} id={reward.itemId} cnt={reward.count}");
            AddBox(kind).Fill(reward);
        }
    }

    PresentBox AddBox(int kind)
    {
        var template = PresentArray[Math.Clamp(kind, 0, PresentArray.Length - 1)].Self;
        var place = template.Clone();
        place.SetParent(RootPresent);
        place.Position = template.Position + new Vector3(PresentWidth * m_boxes.Count, 0, 0);
        place.SetActive(true);
        m_boxes.Add(place.Get<PresentBox>());
        return m_boxes[^1];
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
                AddBox(item.Id switch { "box2" => 1, "box3" => 2, "box4" => 3, _ => 0 }).Fill(item, row.panel_character_id);
            return;
        }
        if (row.event_type != ItemEvent)
            return;
        GatherItemRoot.SetActive(true);
        for (int i = 0; i < GatherItems.Length; i++)
        {
            var (place, item) = (GatherItems[i], gatherEvent.Items[i]);
            place.Self.SetActive(item.Id != "");
            Common.SetIconAtlas(place.Icon, ItemKind.Item, item.Id);
            place.Point.Text = $"{row.Items()[i].Point}pt";
            place.Num.Text = $"×{item.Cnt}";
        }
    }

    IEnumerator OpenPresent()
    {
        if (m_boxes.Count == 0)
            yield break;
        foreach (var box in m_boxes)
        {
            box.Motion.Play();
            yield return Wait.Seconds(WaitPresentOpenSec);
            Common.PlaySe("RES_BOX_OPEN");
        }
        yield return Wait.Seconds(2 * WaitPresentOpenSec);
    }

    static ResponseMasterGetList? Master => WebMasterData.Instance.Master;
}
