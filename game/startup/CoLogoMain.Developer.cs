namespace Velmira;

/// <summary>Buttons that let developers skip the logos and delete the save.</summary>
public partial class CoLogoMain
{
    void DrawDeveloperButtons()
    {
        int size = Common.GetScreenFontSize(28);
        if (step < Step.FadeOutCaution && DeveloperGui.Button(new Rect(512, 114, 128, 57), "スキップ", size))
        {
            FirstLogo.Alpha = DeveloperLogo.Alpha = 0;
            step = Step.FadeOutCaution;
            elapsedTime = 0;
        }

        if (HasSavedAccount && DeveloperGui.Button(new Rect(0, 114, 192, 57), "セーブデータ消去", size))
            ResetAccount();
    }
}
