namespace Velmira.Packer;

/// <summary>The sounds of notes when they are hit.</summary>
static class HitSound
{
    public const string Clap = "SE_IN_RTM_001", Tambourine = "SE_IN_RTM_002", Snare = "SE_IN_RTM_003", Bell = "SE_IN_RTM_004";
}
