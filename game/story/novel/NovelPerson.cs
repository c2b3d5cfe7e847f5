namespace Velmira;

/// <summary>A character who can appear in a story.</summary>
public class NovelPerson : Component
{
    public const string DefaultFace = "01";

    /// <summary>Number of faces with a small icon. The puzzle pieces use the same icons.</summary>
    const int IconFaceCount = 5;

    static readonly Color SpeakingColor = new(1, 1, 1), ListeningColor = new(0.9f, 0.88f, 0.95f);

    /// <summary>The character's name.</summary>
    public string Label = "";

    /// <summary>Name of the sprite on the name plate.</summary>
    public string Charm = "";

    /// <summary>Name of the body texture. "" for mascots, which have a complete image for each face.</summary>
    public string Body = "";

    /// <summary>Prefix of the face textures.</summary>
    public string Face = "";

    /// <summary>
    /// Texture for the name plate of an offstage speaker. If it ends with "_", the number of the face is appended.
    /// </summary>
    public string Icon = "";

    /// <summary>Height by which a small character is raised, unless the stage is full.</summary>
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
    /// Returns the part of the body that the face image covers. It must be removed from the body texture, because it
    /// would be visible through the face during fades.
    /// </summary>
    public Texture.Cover? GetFaceCover(Bundle bundle)
    {
        if (bundle.Load<Texture>($"{Face}_{DefaultFace}") is not { } face)
            return null;

        // The positions are the images' centers, but the cover needs the face's top-left corner within the body.
        var offset = FacePicture.Self.Position - BodyPicture.Self.Position;
        int left = (BodyPicture.Width - FacePicture.Width) / 2 + (int)offset.X;
        int top = (BodyPicture.Height - FacePicture.Height) / 2 - (int)offset.Y;
        return new(face, left, top);
    }

    public void SetHighlight(bool isSpeaking) => BodyPicture.Color = FacePicture.Color = isSpeaking ? SpeakingColor : ListeningColor;

    public void PlayAnimation(string animation)
    {
        // Reset the pose, because the previous animation may have been interrupted.
        Figure.Position = Figure.Angles = default;
        Get<AnimPlayer>().Play(animation);
    }

    /// <summary>Plays a short speaking animation, unless another animation is running.</summary>
    public void StartSpeaking()
    {
        if (!Get<AnimPlayer>().IsPlaying)
            PlayAnimation("speak");
    }
}
