using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>The place of a talk, its light and weather, and the people who stand there.</summary>
public class NovelStage : Component
{
    const float ComeTime = 0.25f, GroundTime = 0.5f;

    /// <summary>The soles of the people; the origin of the stage is the height of their eyes.</summary>
    const float Floor = -670;

    static readonly string[] places = ["left", "center", "right"];

    static readonly Dictionary<string, Color> tints = new()
    {
        ["dark"] = new(0.36f, 0.34f, 0.46f), ["night"] = new(0.52f, 0.56f, 0.86f), ["evening"] = new(1, 0.96f, 0.94f), ["rain"] = new(0.78f, 0.84f, 0.94f),
    };

    /// <summary>Everybody who can come, under the names that scripts use.</summary>
    public SceneObject Cast;

    public Picture Ground, GroundBefore;

    /// <summary>What lies over the ground at that light or weather.</summary>
    public SceneObject Evening, Rain, Snow;

    public SceneObject People, Flash;

    /// <summary>The size of the stage, and the distance of its people, for one, two and three of them.</summary>
    public float[] Sizes = [], Steps = [];

    readonly List<NovelPerson> people = [];
    readonly Dictionary<string, Texture?> bodies = [];
    string speaker = "";

    /// <summary>Places, faces and mascots.</summary>
    public Bundle Pictures { get; set; }

    /// <summary>Whoever has that name, also one who is not here; null for nobody.</summary>
    public NovelPerson? Known(string who) => Find(who) ?? Cast.FindChild(who)?.Get<NovelPerson>();

    /// <summary>Where somebody stands, in units of the screen; null for one who is not here.</summary>
    public float? PlaceOf(string who) => Find(who) is { } person ? Target(person).X * Sizes[people.Count - 1] : null;

    /// <summary>Loads the bodies of people before they come, one a frame.</summary>
    public IEnumerator Prepare(IEnumerable<string> cast)
    {
        foreach (string who in cast)
        {
            if (Known(who) is { Body: not "" } person)
                bodies[who] = CommonResourceLoad.LoadTextureWhole(person.Body, cover: person.FaceOverBody(Pictures));
            yield return null;
        }
    }

    /// <param name="moods">Light and weather.</param>
    public IEnumerator ChangeGround(string place, string[] moods)
    {
        (GroundBefore.Texture, GroundBefore.Color) = (Ground.Texture, Ground.Color);
        GroundBefore.Self.SetActive(Ground.Texture != null);
        Ground.Texture = Pictures.Load<Texture>(place);
        var tint = new Color(1, 1, 1, 0);
        foreach (string mood in moods)
        {
            if (tints.TryGetValue(mood, out var light))
                tint = new Color(tint.R * light.R, tint.G * light.G, tint.B * light.B, 0);
        }
        Ground.Color = tint;
        TweenAlpha.Begin(Ground.Self, GroundTime, 1);
        (SceneObject Layer, bool On)[] layers = [(Evening, moods.Contains("evening")), (Rain, moods.Contains("rain")), (Snow, moods.Contains("snow"))];
        foreach (var (layer, on) in layers)
        {
            if (on && !layer.Active)
                layer.Get<Panel>().Alpha = 0;
            layer.SetActive(layer.Active || on);
            TweenAlpha.Begin(layer, GroundTime, on ? 1 : 0);
        }
        yield return Wait.Seconds(GroundTime);
        GroundBefore.Self.SetActive(false);
        foreach (var (layer, on) in layers)
            layer.SetActive(on);
    }

    /// <summary>Somebody comes, or goes to another place.</summary>
    /// <param name="face">"" keeps the one that there is.</param>
    public void Enter(string who, string place, string face)
    {
        if (people.Find(other => other.Place == place && other.Self.Name != who) is { } before)
            Leave(before);
        var person = Find(who);
        bool comes = person == null;
        if (comes)
        {
            person = Come(who);
            if (person == null)
                return;
        }
        if (comes || face != "")
            person!.SetFace(Pictures, face == "" ? "01" : face);
        person!.Place = place;
        Arrange(comes ? person : null);
    }

    /// <param name="who">Also "all".</param>
    public void Leave(string who)
    {
        foreach (var person in people.ToArray())
        {
            if (who == "all" || person.Self.Name == who)
                Leave(person);
        }
        Arrange(null);
    }

    public void SetFace(string who, string face) => Find(who)?.SetFace(Pictures, face);

    public void Act(string who, string act) => Find(who)?.Act(act);

    /// <summary>Moves the light to whoever speaks. It is on everybody while nobody on the stage does.</summary>
    public void Speak(string who)
    {
        var speaking = Find(who);
        foreach (var person in people)
            person.SetLight(speaking == null || person == speaking);
        if (speaking != null && who != speaker)
        {
            // Drawn last, before the others.
            speaking.Self.SetParent(People);
            speaking.BeginToSpeak();
        }
        speaker = who;
    }

    public void Shake() => Get<AnimPlayer>().Play("shake");

    public void FlashUp()
    {
        Flash.SetActive(true);
        var tween = Flash.Get<TweenAlpha>();
        tween.Restart();
    }

    protected override void OnEnd()
    {
        foreach (var body in bodies.Values)
            body?.End();
        Pictures?.Unload(assetsToo: true);
    }

    NovelPerson? Find(string who) => people.Find(person => person.Self.Name == who);

    NovelPerson? Come(string who)
    {
        if (Cast.FindChild(who) is not { } template)
            return null;
        var made = template.Clone();
        made.SetParent(People);
        var person = made.Get<NovelPerson>();
        if (bodies.TryGetValue(who, out var body))
            person.BodyPicture.Texture = body;
        // Without its body a face would float in the air.
        person.FacePicture.Enabled = body != null;
        person.SetLight(speaks: people.Count == 0);
        people.Add(person);
        return person;
    }

    void Leave(NovelPerson person)
    {
        people.Remove(person);
        TweenAlpha.Begin(person.Self, ComeTime, 0).Finished.Add(person.Self.End);
    }

    /// <summary>Lets all glide to where they belong now; who has just come appears there.</summary>
    void Arrange(NovelPerson? comer)
    {
        if (people.Count == 0)
            return;
        float size = Sizes[people.Count - 1];
        TweenScale.Begin(People, ComeTime, new Vector3(size, size, 1)).Curve = Curve.Out;
        foreach (var person in people)
        {
            if (person != comer)
            {
                TweenPosition.Begin(person.Self, ComeTime, Target(person)).Curve = Curve.Out;
                continue;
            }
            person.Self.Position = Target(person);
            person.Get<Panel>().Alpha = 0;
            TweenAlpha.Begin(person.Self, ComeTime, 1);
        }
    }

    Vector3 Target(NovelPerson person)
    {
        int place = people.Count(other => Array.IndexOf(places, other.Place) < Array.IndexOf(places, person.Place));
        bool crowded = people.Count == places.Length;
        return new Vector3((place - (people.Count - 1) / 2f) * Steps[people.Count - 1], Floor + (crowded ? 0 : person.Lift), 0);
    }
}
