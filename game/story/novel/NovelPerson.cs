namespace Velmira;

/// <summary>A character who can appear in a story.</summary>
public class NovelPerson : Component
{
    public const string DefaultFace = "01";

    /// <summary>Number of faces that exist as puzzle pieces. These images represent offstage speakers.</summary>
    const int IconFaceCount = 5;

    static readonly Color SpeakingColor = new(1, 1, 1), ListeningColor = new(0.9f, 0.88f, 0.95f);

    public string Label = "";

    /// <summary>Sprite shown on the name plate.</summary>
    public string Charm = "";

    /// <summary>Name of the body texture. "" for mascots, who have a full image for each face.</summary>
    public string Body = "";

    /// <summary>Prefix of the face textures.</summary>
    public string Face = "";

    /// <summary>
    /// Texture for the name plate of an offstage speaker. If it ends with "_", the number of the face is appended.
    /// </summary>
    public string Icon = "";

    /// <summary>Offset that raises small characters as long as fewer than three people are on the stage.</summary>
    public float Lift;

    public SceneObject Figure;
    public Picture BodyPicture, FacePicture;

    /// <summary>"left", "center" or "right".</summary>
    public string Place { get; set; } = "";

    public string GetIconName(string face)
    {
        if (!Icon.EndsWith('_'))
            return Icon;
        bool hasIcon = int.TryParse(face, out int number) && number <= IconFaceCount;
        return Icon + (hasIcon ? face : DefaultFace);
    }

    public void SetFace(Bundle bundle, string face)
    {
        var picture = Body == "" ? BodyPicture : FacePicture;
        picture.Texture = bundle.Load<Texture>($"{Face}_{face}");
    }

    /// <summary>
    /// Returns the area that the face image covers, so that it can be cut out of the body texture. Otherwise the body
    /// would show through the face during fades.
    /// </summary>
    public Texture.Cover? GetFaceCover(Bundle bundle)
    {
        if (bundle.Load<Texture>($"{Face}_{DefaultFace}") is not { } face)
            return null;
        // Positions refer to the centers of the images, with Y pointing up.
        var offset = FacePicture.Self.Position - BodyPicture.Self.Position;
        int left = (BodyPicture.Width - FacePicture.Width) / 2 + (int)offset.X;
        int top = (BodyPicture.Height - FacePicture.Height) / 2 - (int)offset.Y;
        return new(face, left, top);
    }

    public void SetHighlight(bool isSpeaking) => BodyPicture.Color = FacePicture.Color = isSpeaking ? SpeakingColor : ListeningColor;

    public void PlayAnimation(string animation)
    {
        // An interrupted animation doesn't restore the pose.
        Figure.Position = Figure.Angles = default;
        Get<AnimPlayer>().Play(animation);
    }

    /// <summary>Plays a short animation, unless another one is running.</summary>
    public void StartSpeaking()
    {
        if (!Get<AnimPlayer>().IsPlaying)
            PlayAnimation("speak");
    }
}
