using System.Collections;

namespace Velmira;

/// <summary>Loads one queued texture per frame, so that a large grid of cards doesn't stall the game.</summary>
public class CommonResourceLoadObj : Component
{
    record LoadTexQueue(string Path, Picture Tex, bool IsBin, bool IsDec);

    static CommonResourceLoadObj? s_inst;

    readonly Queue<LoadTexQueue> m_tex_queue = new();
    Texture? m_failed_tex;
    bool m_loading_tex;

    public static CommonResourceLoadObj Instance =>
        s_inst != null ? s_inst : s_inst = kx_uo.GetInstance<CommonResourceLoadObj>("ResourceLoadObj");

    /// <param name="isBinary">Whether the asset contains encoded image data instead of a texture.</param>
    public void LoadTextureQueue(string path, Picture tex, bool isBinary, bool isEncrypted) =>
        StartRoutine(LoadTexFromQueue(path, tex, isBinary, isEncrypted));

    /// <summary>Removes a picture from the queue.</summary>
    public void Cancel(Picture tex)
    {
        // Cycle through the queue once and re-enqueue all other requests, which preserves their order.
        int count = m_tex_queue.Count;
        for (int i = 0; i < count; i++)
        {
            var load = m_tex_queue.Dequeue();
            if (load.Tex != tex)
                m_tex_queue.Enqueue(load);
        }
    }

    public IEnumerator LoadTexFromQueue(string path, Picture tex, bool isBinary, bool isEncrypted)
    {
        m_tex_queue.Enqueue(new LoadTexQueue(path, tex, isBinary, isEncrypted));
        if (m_loading_tex)
            yield break;

        m_loading_tex = true;
        while (m_tex_queue.Count > 0)
        {
            LoadNow(m_tex_queue.Dequeue());
            yield return null;
        }

        m_loading_tex = false;
    }

    /// <summary>Sets the texture that is shown if loading fails.</summary>
    public void SetFailedTexture(Texture? texture) => m_failed_tex = texture;

    public bool IsLoadingTex() => m_loading_tex;

    public bool IsBusy() => m_loading_tex;

    protected override void OnCreate() => Self.Keep();

    void LoadNow(LoadTexQueue load)
    {
        // The picture may have been destroyed while it was in the queue.
        if (load.Tex == null)
            return;

        Texture? texture = null;
        try
        {
            texture = load.IsBin
                ? CommonResourceLoad.LoadTextureBin(load.Path, target: null, isEncrypted: load.IsDec)
                : CommonResourceLoad.LoadTextureAsset(load.Path, target: null);
        }
        catch (Exception e)
        {
            // Only log the error, so that the rest of the queue still loads.
            Log.Line($"{load.Path}: {e.Message}");
        }

        // The ?? operator wouldn't replace a destroyed texture, which only equals null.
        load.Tex.Texture = texture != null ? texture : m_failed_tex;
    }
}
