namespace Velmira;

/// <summary>What developers have no time for: the logos, and the account of the last trial.</summary>
public partial class CoLogoMain
{
    void DrawDeveloperButtons()
    {
        int size = Common.GetScreenFontSize(28);
        if (step < FadeOutCaution && DeveloperGui.Button(new Rect(512, 114, 128, 57), "スキップ", size))
        {
            FirstLogo.Alpha = DeveloperLogo.Alpha = 0;
            (step, elapsedTime) = (FadeOutCaution, 0);
        }
        if (HasSavedAccount && DeveloperGui.Button(new Rect(0, 114, 192, 57), "セーブデータ消去", size))
            ResetAccount();
    }
}
