namespace Velmira;

/// <summary>Somebody who can stand on the stage of a talk.</summary>
public class NovelPerson : Component
{
    /// <summary>Faces of the puzzle's pieces, which stand for those who speak from the wings.</summary>
    const int IconFaceCount = 5;

    static readonly Color SpeakingColor = new(1, 1, 1), ListeningColor = new(0.9f, 0.88f, 0.95f);

    public string Label = "";

    /// <summary>The sprite on the name plate.</summary>
    public string Charm = "";

    /// <summary>The picture of the whole body; "" for mascots, who have one for each face.</summary>
    public string Body = "";

    /// <summary>Begins the names of the faces.</summary>
    public string Face = "";

    /// <summary>The picture on the name plate of a voice from the wings, or the beginning of its name.</summary>
    public string Icon = "";

    /// <summary>How much higher somebody small stands while there is room.</summary>
    public float Lift;

    public SceneObject Figure;
    public Picture BodyPicture, FacePicture;

    /// <summary>Left, center or right.</summary>
    public string Place { get; set; } = "";

    public string GetIconName(string face) => Icon.EndsWith('_')
        ? Icon + (int.TryParse(face, out int number) && number <= IconFaceCount ? face : "01")
        : Icon;

    public void SetFace(Bundle bundle, string face) => (Body == "" ? BodyPicture : FacePicture).Texture = bundle.Load<Texture>($"{Face}_{face}");

    /// <summary>Where every face hides the painted one, which must not shine through while somebody comes or leaves.</summary>
    public Texture.Cover? GetFaceCover(Bundle bundle)
    {
        if (bundle.Load<Texture>($"{Face}_01") is not { } face)
            return null;
        var offset = FacePicture.Self.Position - BodyPicture.Self.Position;
        return new(face, (int)offset.X + (BodyPicture.Width - FacePicture.Width) / 2, (BodyPicture.Height - FacePicture.Height) / 2 - (int)offset.Y);
    }

    public void SetHighlight(bool isSpeaking) => BodyPicture.Color = FacePicture.Color = isSpeaking ? SpeakingColor : ListeningColor;

    public void PlayAnimation(string animation)
    {
        // An act that is cut short would leave its pose.
        Figure.Position = Figure.Angles = default;
        Get<AnimPlayer>().Play(animation);
    }

    /// <summary>Nods to the reader on beginning to speak, unless there is something else to do.</summary>
    public void StartSpeaking()
    {
        if (!Get<AnimPlayer>().Playing)
            PlayAnimation("speak");
    }
}
