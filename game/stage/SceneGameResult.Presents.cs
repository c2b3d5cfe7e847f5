using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>The part of the result screen that shows the collected present boxes and event items.</summary>
public partial class SceneGameResult
{
    public SceneObject RootPresent;

    /// <summary>Templates of the boxes, by rarity.</summary>
    public PresentBox[] PresentArray = [];

    /// <summary>Distance between two boxes.</summary>
    public int PresentWidth = 110;

    public int PresentGetMax = 5;
    public float WaitPresentOpenSec = 1;

    public SceneObject GatherItemRoot;
    public GatherItem[] GatherItems = [];

    readonly List<PresentBox> presentBoxes = [];

    /// <summary>IDs of all music record pieces among the rewards, including those without a box.</summary>
    readonly List<string> musicRecordPieceIds = [];

    /// <summary>Shows what the player has collected: event items in a gather event, otherwise the boxes.</summary>
    void ShowCollectedItems(List<RewardInfo> rewards)
    {
        var boxRewards = rewards.Where(NeedsBox).Take(PresentGetMax).ToList();
        Log.Line($"Dsp reward count = {boxRewards.Count}");
        StoreMusicRecordPieces(rewards);

        if (isGather)
            ShowGatherPickups();
        else
            CreatePresentBoxes(boxRewards);
    }

    void CreatePresentBoxes(List<RewardInfo> boxRewards)
    {
        RootPresent.SetActive(true);
        foreach (var reward in boxRewards)
        {
            int kind = Math.Max(reward.rarity - 1, 0);
            Log.Line($"CreatePresent() {presentBoxes.Count}: num={kind} type={reward.itemType} id={reward.itemId} cnt={reward.count}");
            AddBox(kind).Fill(reward);
        }
    }

    bool NeedsBox(RewardInfo reward)
    {
        // New picture pieces are shown in a dialog instead.
        bool hasDialog = reward.itemType == ItemKind.GalleryPart && pictureWithNewPiece != null;
        return !string.IsNullOrEmpty(reward.itemId) && !hasDialog;
    }

    void StoreMusicRecordPieces(List<RewardInfo> rewards)
    {
        foreach (var reward in rewards.Where(static reward => reward.itemType == ItemKind.SoundPart))
        {
            if (Master?.masterSoundCollectionParts?.Find(row => row.id == reward.itemId) is not { } part)
                continue;

            musicRecordPieceIds.Add(part.id);

            // The response doesn't always include the record itself.
            if (musicRecordWithNewPiece == null)
            {
                musicRecordWithNewPiece = new SoundCollectionInfo { soundCollectionId = part.sound_collection_id };
                Log.Line($"CreatePresent() m_get_sound=null!!  add:{part.sound_collection_id}");
            }
        }
    }

    PresentBox AddBox(int kind)
    {
        var template = PresentArray[Math.Clamp(kind, 0, PresentArray.Length - 1)].Self;
        var clone = template.Clone();
        clone.SetParent(RootPresent);
        clone.Position = template.Position + new Vector3(PresentWidth * presentBoxes.Count, 0, 0);
        clone.SetActive(true);

        var box = clone.Get<PresentBox>();
        presentBoxes.Add(box);
        return box;
    }

    void ShowGatherPickups()
    {
        var row = Master?.masterEventGatherRanking?.Find(row => row.event_id == gatherEventId);
        if (row?.event_type == GatherType.ByTime)
            ShowGatheredBoxes(row);
        else if (row?.event_type == GatherType.ByScore)
            ShowGatheredItems(row);
    }

    void ShowGatheredBoxes(MasterEventGatherRanking row)
    {
        RootPresent.SetActive(true);
        foreach (var item in gatherEvent.Items.Where(static item => item.Cnt != 0))
        {
            int kind = item.Id switch
            {
                "box2" => 1,
                "box3" => 2,
                "box4" => 3,
                _ => 0,
            };

            AddBox(kind).Fill(item, row.panel_character_id);
        }
    }

    void ShowGatheredItems(MasterEventGatherRanking row)
    {
        GatherItemRoot.SetActive(true);
        for (int i = 0; i < GatherItems.Length; i++)
        {
            var view = GatherItems[i];
            var item = gatherEvent.Items[i];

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
