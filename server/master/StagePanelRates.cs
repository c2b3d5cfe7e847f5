namespace Velmira.Server;

/// <summary>The chances, in percent, of winning a picture panel and a music record panel by clearing a stage.</summary>
sealed class StagePanelRates
{
    public string stage_id = "", sound_collection_id = "";
    public int gallery_rate, sound_rate;
}
