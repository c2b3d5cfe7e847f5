namespace Velmira.Server;

/// <summary>Which panels a stage gives, and how often in a hundred clears.</summary>
sealed class StageParts
{
    public string stage_id = "", gallery_id = "", sound_collection_id = "";
    public int gallery_rate, sound_rate;
}
