namespace Velmira;

/// <summary>A short burst of stars wherever the player taps, on every screen.</summary>
public class TapEffect : kx_UiTapEffect;
