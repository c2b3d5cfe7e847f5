namespace Velmira;

/// <summary>Pages with explanations that are shown before the tutorial stages.</summary>
public class PazzleTutorial : Component
{
    const string PagesAssetName = "TutoPazzlePage";

    /// <summary>The pages for each tutorial stage.</summary>
    public PazzleTutorialData[] DataArray = [];

    CommonTutorial? pageViewer;

    /// <summary>
    /// Loads the pages and a <see cref="CommonTutorial"/> that shows them. Returns null if the pages are missing or the
    /// stage doesn't belong to the tutorial.
    /// </summary>
    public static PazzleTutorial? LoadData(int num, SceneObject root)
    {
        bool isTutorial = num >= 1;
        if (!isTutorial)
            return null;

        var loader = AssetBundleLoader.GetInstance();
        var template = loader.IsReady()
            ? loader.Load<SceneObject>(PagesAssetName, PagesAssetName)
            : Resources.Load<SceneObject>("BundlePrefab/" + PagesAssetName);
        if (template == null)
            return null;

        var pages = template.Clone().Get<PazzleTutorial>();

        var viewerTemplate = Resources.Load<SceneObject>("IF_Common/Tutorial/TutoPazzle");
        if (viewerTemplate != null)
        {
            var clone = viewerTemplate.Clone();
            clone.SetParent(root);
            pages.SetCommonTutorial(clone.Get<CommonTutorial>());
        }

        return pages;
    }

    public void SetCommonTutorial(CommonTutorial tuto)
    {
        pageViewer = tuto;
        Self.SetParent(tuto.Self);
    }

    public void Play(int num, Action? callback)
    {
        if (pageViewer != null && num >= 1 && num <= DataArray.Length)
            pageViewer.Play(DataArray[num - 1].PageArray, callback);
    }

    public bool IsBusy() => pageViewer != null && pageViewer.IsBusy();

    public void MofuActive(bool active)
    {
        if (pageViewer != null)
            pageViewer.MofuActive(active);
    }
}
