using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>The visuals of a story: background, weather and characters.</summary>
public class NovelStage : Component
{
    const float MoveTime = 0.25f, BackgroundFadeTime = 0.5f;

    /// <summary>
    /// Y position of the characters' feet in <see cref="People"/>. The origin of <see cref="People"/> is at eye level,
    /// so that scaling it doesn't move the faces up or down.
    /// </summary>
    const float FloorY = -665;

    static readonly string[] Places = ["left", "center", "right"];

    static readonly Dictionary<string, Color> LightColors = new()
    {
        ["dark"] = new(0.36f, 0.34f, 0.46f), ["night"] = new(0.52f, 0.56f, 0.86f), ["evening"] = new(1, 0.96f, 0.94f), ["rain"] = new(0.78f, 0.84f, 0.94f),
    };

    /// <summary>Contains a template for each character, named after the character's ID in scripts.</summary>
    public SceneObject Cast;

    // The current background, and the previous one, which stays visible while the current one fades in.
    public Picture Ground, GroundBefore;

    // Overlays for light and weather.
    public SceneObject Evening, Rain, Snow;

    public SceneObject People, Flash;

    // Scale of the characters and distance between them. The first values are for one character on stage, the second
    // for two, and so on.
    public float[] Sizes = [], Steps = [];

    readonly List<NovelPerson> people = [];
    readonly Dictionary<string, Texture?> bodyTextures = [];
    string speakerId = "";

    /// <summary>Textures of the backgrounds, faces and mascots.</summary>
    public Bundle Pictures { get; set; }

    /// <summary>
    /// Returns the character if it's on stage, or its template if it isn't. Returns null if the ID is unknown.
    /// </summary>
    public NovelPerson? FindPerson(string personId) => FindOnStage(personId) ?? Cast.FindChild(personId)?.Get<NovelPerson>();

    /// <summary>Returns a character's X position on the screen, or null if the character isn't on stage.</summary>
    public float? GetScreenX(string personId) => FindOnStage(personId) is { } person ? GetPosition(person).X * Sizes[people.Count - 1] : null;

    /// <summary>Loads the body textures of characters, one per frame.</summary>
    public IEnumerator PreloadBodies(IEnumerable<string> personIds)
    {
        foreach (string personId in personIds)
        {
            if (FindPerson(personId) is { Body: not "" } person)
                bodyTextures[personId] = CommonResourceLoad.LoadTextureWhole(person.Body, cover: person.GetFaceCover(Pictures));
            yield return null;
        }
    }

    /// <summary>Fades to another background.</summary>
    /// <param name="effects">Names of light and weather effects.</param>
    public IEnumerator ChangeBackground(string background, string[] effects)
    {
        GroundBefore.Texture = Ground.Texture;
        GroundBefore.Color = Ground.Color;
        GroundBefore.Self.SetActive(Ground.Texture != null);

        Ground.Texture = Pictures.Load<Texture>(background);
        Ground.Color = GetTint(effects) with { A = 0 };
        TweenAlpha.Begin(Ground.Self, BackgroundFadeTime, 1);

        (SceneObject Overlay, bool IsVisible)[] overlays =
            [(Evening, effects.Contains("evening")), (Rain, effects.Contains("rain")), (Snow, effects.Contains("snow"))];
        foreach (var (overlay, isVisible) in overlays)
            FadeOverlay(overlay, isVisible);

        yield return Wait.Seconds(BackgroundFadeTime);
        GroundBefore.Self.SetActive(false);
        foreach (var (overlay, isVisible) in overlays)
            overlay.SetActive(isVisible);
    }

    static Color GetTint(string[] effects)
    {
        var tint = new Color(1, 1, 1);
        foreach (string effect in effects)
        {
            if (LightColors.TryGetValue(effect, out var light))
                tint = new Color(tint.R * light.R, tint.G * light.G, tint.B * light.B);
        }

        return tint;
    }

    static void FadeOverlay(SceneObject overlay, bool isVisible)
    {
        if (isVisible && !overlay.Active)
        {
            overlay.Get<Panel>().Alpha = 0;
            overlay.SetActive(true);
        }

        TweenAlpha.Begin(overlay, BackgroundFadeTime, isVisible ? 1 : 0);
    }

    /// <summary>
    /// Adds a character to the stage, or moves it to the given place. Removes any other character there.
    /// </summary>
    /// <param name="face">"" keeps the current face.</param>
    public void ShowPerson(string personId, string place, string face)
    {
        if (people.Find(other => other.Place == place && other.Self.Name != personId) is { } previous)
            HidePerson(previous);

        var existingPerson = FindOnStage(personId);
        bool isNew = existingPerson == null;
        var person = isNew ? CreatePerson(personId) : existingPerson;
        if (person == null)
            return;

        if (isNew && face == "")
            face = NovelPerson.DefaultFace;
        if (face != "")
            person.SetFace(Pictures, face);

        person.Place = place;
        ArrangePeople(newPerson: isNew ? person : null);
    }

    /// <param name="personId">ID of the character, or "all".</param>
    public void HidePerson(string personId)
    {
        foreach (var person in people.ToArray())
        {
            if (personId == "all" || person.Self.Name == personId)
                HidePerson(person);
        }

        ArrangePeople(newPerson: null);
    }

    public void SetFace(string personId, string face) => FindOnStage(personId)?.SetFace(Pictures, face);

    public void PlayAnimation(string personId, string animation) => FindOnStage(personId)?.PlayAnimation(animation);

    /// <summary>Highlights the speaker, or everyone if the speaker isn't on stage.</summary>
    public void SetSpeaker(string personId)
    {
        var speaker = FindOnStage(personId);
        foreach (var person in people)
            person.SetHighlight(speaker == null || person == speaker);

        if (speaker != null && personId != speakerId)
        {
            MoveToFront(speaker);
            speaker.StartSpeaking();
        }

        speakerId = personId;
    }

    /// <summary>Makes the character the last child, which is drawn in front of the others.</summary>
    void MoveToFront(NovelPerson person) => person.Self.SetParent(People);

    public void Shake() => Get<AnimPlayer>().Play("shake");

    public void PlayFlash()
    {
        Flash.SetActive(true);
        Flash.Get<TweenAlpha>().Restart();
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
        // Hide the face if there is no separate body texture. Mascots have a single image for both.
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

    /// <summary>Moves the characters to their new positions. A newly added character fades in instead.</summary>
    void ArrangePeople(NovelPerson? newPerson)
    {
        if (people.Count == 0)
            return;

        float size = Sizes[people.Count - 1];
        TweenScale.Begin(People, MoveTime, new Vector3(size, size, 1)).Curve = Curve.Out;

        foreach (var person in people)
        {
            if (person == newPerson)
            {
                person.Self.Position = GetPosition(person);
                person.Get<Panel>().Alpha = 0;
                TweenAlpha.Begin(person.Self, MoveTime, 1);
            }
            else
            {
                TweenPosition.Begin(person.Self, MoveTime, GetPosition(person)).Curve = Curve.Out;
            }
        }
    }

    Vector3 GetPosition(NovelPerson person)
    {
        int peopleToTheLeft = people.Count(other => Array.IndexOf(Places, other.Place) < Array.IndexOf(Places, person.Place));
        float centerIndex = (people.Count - 1) / 2f;
        float distance = Steps[people.Count - 1];
        float x = (peopleToTheLeft - centerIndex) * distance;

        // A full stage is scaled down so far that the feet are visible. Then nobody may float above the floor.
        bool areFeetVisible = people.Count == Places.Length;
        float lift = areFeetVisible ? 0 : person.Lift;
        return new Vector3(x, FloorY + lift, 0);
    }
}
