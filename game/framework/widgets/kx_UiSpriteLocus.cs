namespace Velmira;

/// <summary>A sprite trail that is started by code and updated every frame.</summary>
public class kx_UiSpriteLocus : kx_UiSpriteTrail
{
    /// <summary>The moving sprite.</summary>
    public SceneObject MainObj;

    /// <summary>Template for the copies that trail behind the moving sprite.</summary>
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
                PlaceCopy();
                m_put_sec -= PutSec;
            }
        }

        HandleArrivals();
    }
}
