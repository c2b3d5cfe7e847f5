namespace Velmira.Server;

/// <summary>How often in a hundred clears a stage gives a panel of its picture, and one of which record.</summary>
sealed class StageParts
{
    public string stage_id = "", sound_collection_id = "";
    public int gallery_rate, sound_rate;
}
