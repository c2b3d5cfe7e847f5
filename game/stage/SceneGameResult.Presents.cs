using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>The boxes that were picked up in the stage.</summary>
public partial class SceneGameResult
{
    /// <summary>Gather events that show in one row what was gathered, and those whose boxes fall by time.</summary>
    const int ItemGatherEvent = 1, BoxGatherEvent = 2;

    public SceneObject RootPresent;

    /// <summary>A closed box of each rarity, standing where the first one belongs.</summary>
    public PresentBox[] PresentArray = [];

    /// <summary>From one box to the next.</summary>
    public int PresentWidth = 110;

    public int PresentGetMax = 5;
    public float WaitPresentOpenSec = 1;

    public SceneObject GatherItemRoot;
    public GatherItem[] GatherItems = [];

    readonly List<PresentBox> presentBoxes = [];

    /// <summary>The pieces of records among the presents, also those for which there is no box left.</summary>
    readonly List<string> recordPieceIds = [];

    void CreatePresentBoxes(List<RewardInfo> rewards)
    {
        // A piece of a picture gets a dialog of its own.
        var boxRewards = rewards.Where(reward => !string.IsNullOrEmpty(reward.itemId) && (reward.itemType != ItemKind.GalleryPart || pictureWithNewPiece == null))
            .Take(PresentGetMax).ToList();
        Log.Line($"Dsp reward count = {boxRewards.Count}");
        if (isGather)
        {
            ShowGatheredItems();
            return;
        }
        foreach (var reward in rewards.Where(static reward => reward.itemType == ItemKind.SoundPart))
        {
            if (Master?.masterSoundCollectionParts?.Find(row => row.id == reward.itemId) is not { } part)
                continue;
            recordPieceIds.Add(part.id);
            if (recordWithNewPiece == null)
            {
                recordWithNewPiece = new SoundCollectionInfo { soundCollectionId = part.sound_collection_id };
                Log.Line($"CreatePresent() m_get_sound=null!!  add:{part.sound_collection_id}");
            }
        }
        RootPresent.SetActive(true);
        foreach (var reward in boxRewards)
        {
            int kind = Math.Max(reward.rarity - 1, 0);
            Log.Line($"CreatePresent() {presentBoxes.Count}: num={kind} type={reward.itemType} id={reward.itemId} cnt={reward.count}");
            AddBox(kind).Fill(reward);
        }
    }

    PresentBox AddBox(int kind)
    {
        var template = PresentArray[Math.Clamp(kind, 0, PresentArray.Length - 1)].Self;
        var box = template.Clone();
        box.SetParent(RootPresent);
        box.Position = template.Position + new Vector3(PresentWidth * presentBoxes.Count, 0, 0);
        box.SetActive(true);
        presentBoxes.Add(box.Get<PresentBox>());
        return presentBoxes[^1];
    }

    void ShowGatheredItems()
    {
        var row = Master?.masterEventGatherRanking?.Find(row => row.event_id == gatherEventId);
        if (row == null)
            return;
        if (row.event_type == BoxGatherEvent)
        {
            RootPresent.SetActive(true);
            foreach (var item in gatherEvent.Items.Where(static item => item.Cnt != 0))
                AddBox(item.Id switch { "box2" => 1, "box3" => 2, "box4" => 3, _ => 0 }).Fill(item, row.panel_character_id);
            return;
        }
        if (row.event_type != ItemGatherEvent)
            return;
        GatherItemRoot.SetActive(true);
        for (int i = 0; i < GatherItems.Length; i++)
        {
            var (view, item) = (GatherItems[i], gatherEvent.Items[i]);
            view.Self.SetActive(item.Id != "");
            Common.SetIconAtlas(view.Icon, ItemKind.Item, item.Id);
            view.Point.Text = $"{row.Items()[i].Point}pt";
            view.Num.Text = $"×{item.Cnt}";
        }
    }

    IEnumerator OpenPresentBoxes()
    {
        if (presentBoxes.Count == 0)
            yield break;
        foreach (var box in presentBoxes)
        {
            box.Motion.Play();
            yield return Wait.Seconds(WaitPresentOpenSec);
            Common.PlaySe("RES_BOX_OPEN");
        }
        yield return Wait.Seconds(2 * WaitPresentOpenSec);
    }

    static ResponseMasterGetList? Master => WebMasterData.Instance.Master;
}
