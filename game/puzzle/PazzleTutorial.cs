namespace Velmira;

/// <summary>Explanations before the tutorial stages, with one set of pages for each.</summary>
public class PazzleTutorial : Component
{
    const string PagesName = "TutoPazzlePage";

    public PazzleTutorialData[] DataArray = [];

    CommonTutorial? player;

    /// <summary>
    /// Loads the pages and a player for them. Returns null if the stage has no tutorial step or the pages are missing.
    /// </summary>
    public static PazzleTutorial? LoadData(int num, SceneObject root)
    {
        if (num < 1)
            return null;
        var loader = AssetBundleLoader.GetInstance();
        var template = loader.IsReady()
            ? loader.Load<SceneObject>(PagesName, PagesName)
            : Resources.Load<SceneObject>("BundlePrefab/" + PagesName);
        if (template == null)
            return null;
        var pages = template.Clone().Get<PazzleTutorial>();
        var playerTemplate = Resources.Load<SceneObject>("IF_Common/Tutorial/TutoPazzle");
        if (playerTemplate != null)
        {
            var clone = playerTemplate.Clone();
            clone.SetParent(root);
            pages.SetCommonTutorial(clone.Get<CommonTutorial>());
        }
        return pages;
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
