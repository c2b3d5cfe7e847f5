namespace Velmira;

/// <summary>Somebody who can stand on the stage of a talk.</summary>
public class NovelPerson : Component
{
    /// <summary>Faces of the puzzle's pieces, which stand for those who speak from the wings.</summary>
    const int IconFaces = 5;

    static readonly Color Speaking = new(1, 1, 1), Listening = new(0.9f, 0.88f, 0.95f);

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

    public string IconOf(string face) => Icon.EndsWith('_')
        ? Icon + (int.TryParse(face, out int number) && number <= IconFaces ? face : "01")
        : Icon;

    public void SetFace(Bundle pictures, string face) => (Body == "" ? BodyPicture : FacePicture).Texture = pictures.Load<Texture>($"{Face}_{face}");

    /// <summary>Where every face hides the painted one, which must not shine through while somebody comes or leaves.</summary>
    public Texture.Cover? FaceOverBody(Bundle pictures)
    {
        if (pictures.Load<Texture>($"{Face}_01") is not { } face)
            return null;
        var place = FacePicture.Self.Position - BodyPicture.Self.Position;
        return new(face, (int)place.X + (BodyPicture.Width - FacePicture.Width) / 2, (BodyPicture.Height - FacePicture.Height) / 2 - (int)place.Y);
    }

    public void SetLight(bool speaks) => BodyPicture.Color = FacePicture.Color = speaks ? Speaking : Listening;

    public void Act(string act)
    {
        // An act that is cut short would leave its pose.
        Figure.Position = Figure.Angles = default;
        Get<AnimPlayer>().Play(act);
    }

    /// <summary>Nods to the reader on beginning to speak, unless there is something else to do.</summary>
    public void BeginToSpeak()
    {
        if (!Get<AnimPlayer>().Playing)
            Act("speak");
    }
}
