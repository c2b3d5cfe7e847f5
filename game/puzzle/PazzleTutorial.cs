namespace Velmira;

/// <summary>The explanations before the practice stages, one set for each.</summary>
public class PazzleTutorial : Component
{
    const string PagesName = "TutoPazzlePage";

    public PazzleTutorialData[] DataArray = [];

    CommonTutorial? player;

    /// <summary>Makes the page sets with a player for them below an object; null when there are none for that step.</summary>
    public static PazzleTutorial? LoadData(int num, SceneObject root)
    {
        if (num < 1)
            return null;
        var loader = AssetBundleLoader.GetInstance();
        var template = loader.IsReady() ? loader.Load<SceneObject>(PagesName, PagesName) : Resources.Load<SceneObject>("BundlePrefab/" + PagesName);
        if (template == null)
            return null;
        var sets = template.Clone().Get<PazzleTutorial>();
        var player = Resources.Load<SceneObject>("IF_Common/Tutorial/TutoPazzle");
        if (player != null)
        {
            var made = player.Clone();
            made.SetParent(root);
            sets.SetCommonTutorial(made.Get<CommonTutorial>());
        }
        return sets;
    }

    public void SetCommonTutorial(CommonTutorial tuto)
    {
        player = tuto;
        Self.SetParent(tuto.Self);
    }

    public void Play(int num, Action? callback)
    {
        if (player != null && num >= 1 && num <= DataArray.Length)
            player.Play(DataArray[num - 1].PageArray, callback);
    }

    public bool IsBusy() => player != null && player.IsBusy();

    public void MofuActive(bool active)
    {
        if (player != null)
            player.MofuActive(active);
    }
}
