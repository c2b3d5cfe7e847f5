namespace Velmira;

/// <summary>A trail that is started by code.</summary>
public class kx_UiSpriteLocus : kx_UiSpriteTrail
{
    /// <summary>The sprite that flies.</summary>
    public SceneObject MainObj;

    /// <summary>The sprite whose copies stay behind.</summary>
    public SceneObject SubObj;

    protected override SceneObject Main => MainObj;

    protected override SceneObject CopyTemplate => SubObj;

    protected override void OnFrame()
    {
        if (IsPlay())
        {
            m_put_sec += Clock.Delta;
            if (m_put_sec >= PutSec - kx_ManageFps.TimeTolerance)
            {
                PutCopy();
                m_put_sec -= PutSec;
            }
        }
        UpdateArrived();
    }
}
