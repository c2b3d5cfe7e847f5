namespace Velmira;

/// <summary>Plays the voice lines of the menu screens, one at a time.</summary>
public class CommonVoice : Component
{
    static AudioSource? audioSource;

    /// <summary>Plays the voice line with the given number, such as the greeting on a menu screen.</summary>
    public static void PlayNavi(int num)
    {
        var clip = CommonResourceLoad.LoadEtcAudio($"VO_EX_{num:000}");
        if (clip == null || audioSource == null)
            return;

        audioSource.Stop();
        audioSource.Clip = clip;
        audioSource.Volume = UserPrefs.Instance.User.VoiceVolume / (float)UserData.MaxVolume;
        audioSource.Play();
    }

    protected override void OnCreate()
    {
        audioSource = Get<AudioSource>();
        Self.Keep();
    }
}
