using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>The place of a talk, its light and weather, and the people who stand there.</summary>
public class NovelStage : Component
{
    const float MoveTime = 0.25f, BackgroundFadeTime = 0.5f;

    /// <summary>The soles of the people; the origin of the stage is the height of their eyes.</summary>
    const float FloorY = -670;

    static readonly string[] places = ["left", "center", "right"];

    static readonly Dictionary<string, Color> lightColors = new()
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
    readonly Dictionary<string, Texture?> bodyTextures = [];
    string speakerId = "";

    /// <summary>Places, faces and mascots.</summary>
    public Bundle Pictures { get; set; }

    /// <summary>Whoever has that name, also one who is not here; null for nobody.</summary>
    public NovelPerson? FindPerson(string personId) => FindOnStage(personId) ?? Cast.FindChild(personId)?.Get<NovelPerson>();

    /// <summary>Where somebody stands, in units of the screen; null for one who is not here.</summary>
    public float? GetScreenX(string personId) => FindOnStage(personId) is { } person ? GetPosition(person).X * Sizes[people.Count - 1] : null;

    /// <summary>Loads the bodies of people before they come, one a frame.</summary>
    public IEnumerator PreloadBodies(IEnumerable<string> personIds)
    {
        foreach (string personId in personIds)
        {
            if (FindPerson(personId) is { Body: not "" } person)
                bodyTextures[personId] = CommonResourceLoad.LoadTextureWhole(person.Body, cover: person.GetFaceCover(Pictures));
            yield return null;
        }
    }

    /// <param name="effects">Light and weather.</param>
    public IEnumerator ChangeBackground(string background, string[] effects)
    {
        (GroundBefore.Texture, GroundBefore.Color) = (Ground.Texture, Ground.Color);
        GroundBefore.Self.SetActive(Ground.Texture != null);
        Ground.Texture = Pictures.Load<Texture>(background);
        var tint = new Color(1, 1, 1, 0);
        foreach (string effect in effects)
        {
            if (lightColors.TryGetValue(effect, out var light))
                tint = new Color(tint.R * light.R, tint.G * light.G, tint.B * light.B, 0);
        }
        Ground.Color = tint;
        TweenAlpha.Begin(Ground.Self, BackgroundFadeTime, 1);
        (SceneObject Layer, bool On)[] layers = [(Evening, effects.Contains("evening")), (Rain, effects.Contains("rain")), (Snow, effects.Contains("snow"))];
        foreach (var (layer, isVisible) in layers)
        {
            if (isVisible && !layer.Active)
                layer.Get<Panel>().Alpha = 0;
            layer.SetActive(layer.Active || isVisible);
            TweenAlpha.Begin(layer, BackgroundFadeTime, isVisible ? 1 : 0);
        }
        yield return Wait.Seconds(BackgroundFadeTime);
        GroundBefore.Self.SetActive(false);
        foreach (var (layer, isVisible) in layers)
            layer.SetActive(isVisible);
    }

    /// <summary>Somebody comes, or goes to another place.</summary>
    /// <param name="face">"" keeps the one that there is.</param>
    public void ShowPerson(string personId, string place, string face)
    {
        if (people.Find(other => other.Place == place && other.Self.Name != personId) is { } previous)
            HidePerson(previous);
        var person = FindOnStage(personId);
        bool isNew = person == null;
        if (isNew)
        {
            person = CreatePerson(personId);
            if (person == null)
                return;
        }
        if (isNew || face != "")
            person!.SetFace(Pictures, face == "" ? "01" : face);
        person!.Place = place;
        ArrangePeople(isNew ? person : null);
    }

    /// <param name="personId">Also "all".</param>
    public void HidePerson(string personId)
    {
        foreach (var person in people.ToArray())
        {
            if (personId == "all" || person.Self.Name == personId)
                HidePerson(person);
        }
        ArrangePeople(null);
    }

    public void SetFace(string personId, string face) => FindOnStage(personId)?.SetFace(Pictures, face);

    public void PlayAnimation(string personId, string animation) => FindOnStage(personId)?.PlayAnimation(animation);

    /// <summary>Moves the light to whoever speaks. It is on everybody while nobody on the stage does.</summary>
    public void SetSpeaker(string personId)
    {
        var speaker = FindOnStage(personId);
        foreach (var person in people)
            person.SetHighlight(speaker == null || person == speaker);
        if (speaker != null && personId != speakerId)
        {
            // Drawn last, before the others.
            speaker.Self.SetParent(People);
            speaker.StartSpeaking();
        }
        speakerId = personId;
    }

    public void PlayShake() => Get<AnimPlayer>().Play("shake");

    public void PlayFlash()
    {
        Flash.SetActive(true);
        var tween = Flash.Get<TweenAlpha>();
        tween.Restart();
    }

    protected override void OnEnd()
    {
        foreach (var body in bodyTextures.Values)
            body?.End();
        Pictures?.Unload(includeAssets: true);
    }

    NovelPerson? FindOnStage(string personId) => people.Find(person => person.Self.Name == personId);

    NovelPerson? CreatePerson(string personId)
    {
        if (Cast.FindChild(personId) is not { } template)
            return null;
        var figure = template.Clone();
        figure.SetParent(People);
        var person = figure.Get<NovelPerson>();
        if (bodyTextures.TryGetValue(personId, out var body))
            person.BodyPicture.Texture = body;
        // Without its body a face would float in the air.
        person.FacePicture.Enabled = body != null;
        person.SetHighlight(isSpeaking: people.Count == 0);
        people.Add(person);
        return person;
    }

    void HidePerson(NovelPerson person)
    {
        people.Remove(person);
        TweenAlpha.Begin(person.Self, MoveTime, 0).Finished.Add(person.Self.End);
    }

    /// <summary>Lets all glide to where they belong now; who has just come appears there.</summary>
    void ArrangePeople(NovelPerson? newPerson)
    {
        if (people.Count == 0)
            return;
        float size = Sizes[people.Count - 1];
        TweenScale.Begin(People, MoveTime, new Vector3(size, size, 1)).Curve = Curve.Out;
        foreach (var person in people)
        {
            if (person != newPerson)
            {
                TweenPosition.Begin(person.Self, MoveTime, GetPosition(person)).Curve = Curve.Out;
                continue;
            }
            person.Self.Position = GetPosition(person);
            person.Get<Panel>().Alpha = 0;
            TweenAlpha.Begin(person.Self, MoveTime, 1);
        }
    }

    Vector3 GetPosition(NovelPerson person)
    {
        int index = people.Count(other => Array.IndexOf(places, other.Place) < Array.IndexOf(places, person.Place));
        bool isFull = people.Count == places.Length;
        return new Vector3((index - (people.Count - 1) / 2f) * Steps[people.Count - 1], FloorY + (isFull ? 0 : person.Lift), 0);
    }
}
