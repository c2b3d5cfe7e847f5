using System.Numerics;

namespace Velmira;

/// <summary>Burst effects for a single note and for the whole board.</summary>
public class PazzleEffect : Component
{
    public enum EffectType
    {
        BURST, BURST_ALL, VALUE,
    }

    public kx_UiSpriteAnimFixed AnimBurst, AnimBurstAll;

    readonly List<kx_UiSpriteAnimFixed> playingAnims = new(16);

    protected override void OnLateFrame()
    {
        for (int i = playingAnims.Count - 1; i >= 0; i--)
        {
            if (playingAnims[i].IsPlay())
                continue;
            playingAnims[i].Self.SetActive(false);
            playingAnims.RemoveAt(i);
        }
    }

    public void Play(EffectType type) => Play(type, Vector3.Zero);

    /// <param name="pos">Position of the burst for a single note. The burst for the whole board ignores it.</param>
    public void Play(EffectType type, Vector3 pos)
    {
        switch (type)
        {
            case EffectType.BURST:
                AnimBurst.Self.Position = pos;
                PlayAnim(AnimBurst);
                break;
            case EffectType.BURST_ALL:
                PlayAnim(AnimBurstAll);
                break;
        }
    }

    public void PlayAnim(kx_UiSpriteAnimFixed anim)
    {
        if (!anim.Self.Active)
        {
            anim.Self.SetActive(true);
            playingAnims.Add(anim);
        }

        anim.Play();
    }
}
