namespace Velmira;

/// <summary>The explanations before the practice stages, one set for each.</summary>
public class PazzleTutorial : Component
{
    const string PageSets = "TutoPazzlePage";

    public PazzleTutorialData[] DataArray = [];

    CommonTutorial? m_tuto;

    /// <summary>Makes the page sets with a player for them below an object; null when there are none for that step.</summary>
    public static PazzleTutorial? LoadData(int num, SceneObject root)
    {
        if (num < 1)
            return null;
        var loader = AssetBundleLoader.GetInstance();
        var template = loader.IsReady() ? loader.Load<SceneObject>(PageSets, PageSets) : Resources.Load<SceneObject>("BundlePrefab/" + PageSets);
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
        m_tuto = tuto;
        Self.SetParent(tuto.Self);
    }

    public void Play(int num, Action? callback)
    {
        if (m_tuto != null && num >= 1 && num <= DataArray.Length)
            m_tuto.Play(DataArray[num - 1].PageArray, callback);
    }

    public bool IsBusy() => m_tuto != null && m_tuto.IsBusy();

    public void MofuActive(bool active)
    {
        if (m_tuto != null)
            m_tuto.MofuActive(active);
    }
}
