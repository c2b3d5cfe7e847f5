namespace Velmira;

/// <summary>Speaks the navigator's lines, one at a time.</summary>
public class CommonVoice : Component
{
    static AudioSource? audioSource;

    /// <summary>Each menu screen says its own line when it is entered.</summary>
    public static void PlayNavi(int num)
    {
        var clip = CommonResourceLoad.LoadEtcAudio($"VO_EX_{num:000}");
        if (clip == null || audioSource == null)
            return;
        audioSource.Stop();
        audioSource.Clip = clip;
        audioSource.Volume = UserPrefs.Instance.User.VoiceVolume / 5f;
        audioSource.Play();
    }

    protected override void OnCreate()
    {
        audioSource = Get<AudioSource>();
        Self.Keep();
    }
}
