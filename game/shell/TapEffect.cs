namespace Velmira;

/// <summary>Stars that appear where the player taps.</summary>
public class TapEffect : kx_UiTapEffect;
