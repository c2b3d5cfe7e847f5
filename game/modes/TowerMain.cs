using System.Collections;
using System.Numerics;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The tower screen, with the player's floors, the idols who live there, and the tower shop menu.</summary>
public class TowerMain : ScreenMain
{
    /// <summary>Times of day, in the order of <see cref="Skies"/>.</summary>
    enum Sky
    {
        Morning,
        Afternoon,
        Night,
    }

    const int GreetingVoice = 4;

    /// <summary>Index of the room design that has a window instead of a poster.</summary>
    const int DesignWithoutPoster = 1;

    /// <summary>Image of floors without a room, such as the entrance hall.</summary>
    const string EmptyRoomImage = "TWR_room_00";

    public SceneObject FloorRoot;
    public UiCamera FloorCamera;

    /// <summary>The first floor. The others are cloned from it.</summary>
    public TowerFloor FloorBase;

    // Night shading beside the rooms and above the tower.
    public SceneObject NightRooms, NightAbove;

    public SceneObject InfoRoot;
    public TowerPointInfo Info;
    public SceneObject YagiShopRoot;

    public Sprite Goat;

    // Labels for what the goat says. The goat runs the tower shop.
    public Label Hello, Question;

    /// <summary>Skies for morning, afternoon and night.</summary>
    public Picture[] Skies = [];

    /// <summary>Color of the floor number, by room design.</summary>
    public Color[] FloorNo = [];

    /// <summary>Position of the poster, by room design.</summary>
    public Vector3[] PosterPos = [];

    /// <summary>Number of floors to draw above and below the center of the view.</summary>
    public float ActiveFloorCnt = 2.5f;

    // Maximum number of floors and of residents per floor. The master data overrides both.
    public int FloorMax = 50, FloorCharaMax = 3;

    /// <summary>Maximum number of floors when the player isn't logged in.</summary>
    public int DebugFloorMax = 3;

    readonly ScreenTextureCache textures = new();
    TowerChara towerChara;

    /// <summary>All floors from the entrance hall up, including the next one that the player can unlock.</summary>
    public TowerFloor[] Floors { get; private set; } = [];

    public float FloorHeight { get; private set; }

    public bool IsNight { get; private set; }

    /// <summary>Whether taps are ignored. This is the case during fades and while a heart is being sent.</summary>
    public bool ExitScene { get => busy; set => busy = value; }

    int RoomDesignCount => FloorNo.Length;

    static ResponseMasterGetList? Master => WebMasterData.Instance.Master;

    static bool IsLogined => Logined.Instance.IsLogined;

    public static MasterTowerConfig? GetMasterTowerConfig() => Master?.masterTowerConfig is [var first, ..] ? first : null;

    protected override void OnCreate()
    {
        base.OnCreate();
        towerChara = Get<TowerChara>();
    }

    protected override void OnStart()
    {
        FloorRoot.SetActive(false);
        InfoRoot.SetActive(false);
        YagiShopRoot.SetActive(false);
        StartRoutine(StartScene());
    }

    protected override void OnEnd() => textures.Clear();

    IEnumerator StartScene()
    {
        ResponseTowerStatus? status = null;
        if (IsLogined)
            yield return RequestRoutine.Send<ResponseTowerStatus>(WebAPI.TowerStatus, response => status = response);

        SetLimits(isSample: status == null);
        TowerShopMain.SetList(status?.shopItems ?? []);
        FloorRoot.SetActive(true);
        InfoRoot.SetActive(true);
        Info.Refresh();

        MakeBg();
        MakeFloor();
        ScrollTo(FloorHeight * (Info.Floor + 0.5f));
        towerChara.MakeChara(GetResidents(status));
        Goat.Prepare();

        SetMessage(Hello, MessageId.TowerShopGreeting);
        SetMessage(Question, MessageId.TowerShopQuestion);
        kx_uo.GetSound().Get<kx_SoundLoader>().Load(CharacterData.Instance.TeamSelectNum, CharacterPiece.Instance.GetPieceCharaArray());
        CommonVoice.PlayNavi(GreetingVoice);
        Common.PlayBgm("TOWER");

        Bars.Open();
        Bars.SetButtonEnable(false);
        yield return FadeFromBlack();
        Bars.SetButtonEnable(true);
        busy = false;
    }

    void SetLimits(bool isSample)
    {
        if (isSample)
        {
            FloorMax = DebugFloorMax;
            FloorCharaMax = towerChara.DebugCharaCnt;
        }
        else if (GetMasterTowerConfig() is { } tower)
        {
            FloorMax = tower.max_floor;
            FloorCharaMax = tower.chara_entry_max;
        }
    }

    /// <param name="status">Null if the player isn't logged in.</param>
    List<TowerCharacterInfo> GetResidents(ResponseTowerStatus? status)
    {
        if (status == null)
            return towerChara.CreateSamples();
        return [.. status.characterStatus ?? [], .. status.guestCharacterStatus ?? []];
    }

    // Building the tower

    /// <summary>
    /// Shows the sky for the current time of day in Japan. If the player isn't logged in, keeps the morning sky defined
    /// in the scene file.
    /// </summary>
    void MakeBg()
    {
        if (!IsLogined)
            return;

        var sky = GetSky(DateTimeHelper.JstNow());
        IsNight = sky == Sky.Night;
        for (int i = 0; i < Skies.Length; i++)
            Skies[i].Self.SetActive(i == (int)sky);
        Common.SetTexture(Skies[(int)sky], textures.Load($"TWR_sky_0{(int)sky + 1}"));
    }

    static Sky GetSky(DateTime now)
    {
        // The configuration contains the times at which the morning, the afternoon and the night begin.
        var tower = GetMasterTowerConfig();
        if (now.TimeOfDay < ParseTime(tower?.timezone1))
            return Sky.Night;
        if (now.TimeOfDay < ParseTime(tower?.timezone2))
            return Sky.Morning;
        return now.TimeOfDay < ParseTime(tower?.timezone3) ? Sky.Afternoon : Sky.Night;

        static TimeSpan ParseTime(string? text) => TimeSpan.TryParse(text, out var time) ? time : TimeSpan.Zero;
    }

    /// <summary>Creates the entrance hall, the player's floors and the next floor that can be unlocked.</summary>
    void MakeFloor()
    {
        FloorHeight = FloorBase.Get<Collider>().Size.Y;
        string[] posters = ChoosePosters();

        const int EntranceHall = 1, NextFloor = 1;
        int floorCount = EntranceHall + Info.Floor + NextFloor;
        for (int i = 1; i < floorCount; i++)
            FloorBase.Self.Clone().SetParent(FloorBase.Self.Parent);
        Floors = [.. FloorBase.Self.Parent.Children.Select(static floor => floor.Get<TowerFloor>())];

        for (int i = 0; i < Floors.Length; i++)
        {
            var floor = Floors[i];
            floor.Self.Name = $"Floor_{i:00}";
            floor.Self.Position = new Vector3(0, FloorHeight * (i + 0.5f), 0);
            floor.Roof.SetActive(i == Floors.Length - 1);
            MakeRoom(floor, i, posters);
        }

        NightRooms.Scale = new Vector3(1, Floors.Length, 1);
        NightAbove.Position = new Vector3(0, FloorHeight * Floors.Length, 0);
    }

    void MakeRoom(TowerFloor floor, int number, string[] posters)
    {
        bool hasRoom = number >= 1 && number <= FloorMax && Master?.masterTower != null;
        bool canBeUnlocked = number == Info.Floor + 1 && number <= FloorMax;
        floor.Number.Self.SetActive(hasRoom);
        floor.Soon.SetActive(canBeUnlocked);

        if (!hasRoom)
        {
            floor.Room.Texture = textures.Load(EmptyRoomImage);
            floor.Poster.Self.SetActive(false);
            return;
        }

        string? image = Master!.masterTower.Find(row => row.floor == number)?.image_path;
        int design = GetRoomDesign(image);
        var numberColor = FloorNo[design];

        floor.Room.Texture = textures.Load(image ?? EmptyRoomImage);
        floor.Number.Text = $"{number}階";
        floor.Number.Color = numberColor;
        ShowPoster(floor, posters[design], design);
    }

    /// <param name="image">Name of the image, or "" for no poster.</param>
    void ShowPoster(TowerFloor floor, string image, int roomDesign)
    {
        floor.Poster.Self.SetActive(image != "");
        if (image == "")
            return;

        floor.Poster.Texture = textures.Load(image, isGalleryThumbnail: true);
        floor.Poster.Self.Position = PosterPos[roomDesign];
    }

    /// <summary>Returns the index of the room design for an image name such as TWR_room_02.</summary>
    int GetRoomDesign(string? imageName)
    {
        if (imageName?.Split('_') is not [_, _, var suffix] || !int.TryParse(suffix, out int number))
            return 0;
        bool isKnownDesign = number >= 1 && number <= RoomDesignCount;
        return isKnownDesign ? number - 1 : 0;
    }

    /// <summary>
    /// Picks a random poster for each room design from the gallery pictures that the player has completed. If there
    /// aren't enough pictures, the designs of the highest floors get one first.
    /// </summary>
    /// <returns>The image name for each room design, or "" for no poster.</returns>
    string[] ChoosePosters()
    {
        string[] posters = [.. Enumerable.Repeat("", RoomDesignCount)];
        var pictures = GetCompletedPictures();

        // The designs repeat every few floors, starting with design 0 on floor 1.
        int topDesign = (Info.Floor - 1) % posters.Length;
        for (int floorsBelowTop = 0; floorsBelowTop < posters.Length && pictures.Count > 0; floorsBelowTop++)
        {
            int design = (topDesign - floorsBelowTop + posters.Length) % posters.Length;
            if (design == DesignWithoutPoster)
                continue;

            int chosen = kx_u.Rand(0, pictures.Count - 1);
            posters[design] = pictures[chosen] + "_S";
            pictures.RemoveAt(chosen);
        }

        return posters;
    }

    /// <summary>Returns the image names of the gallery pictures that the player has completed.</summary>
    static List<string> GetCompletedPictures() =>
    [
        .. UserPrefs.Instance.User.GalleryInfo
            .Where(static picture => picture.galleryState == (int)PanelsState.Got)
            .Select(static picture => Master?.masterGallery?.Find(row => row.id == picture.galleryId)?.image_path)
            .OfType<string>(),
    ];

    void ScrollTo(float height) => FloorCamera.Self.Position = FloorCamera.Self.Position with { Y = height };

    protected override void OnFrame()
    {
        foreach (var floor in Floors)
            floor.Self.SetActive(IsInView(floor.Self.Position.Y));
    }

    /// <summary>
    /// Returns whether an object at the given height is close enough to the visible area to be drawn.
    /// </summary>
    public bool IsInView(float height) => Math.Abs(height - FloorCamera.Self.Position.Y) < FloorHeight * ActiveFloorCnt;

    // Tower shop

    public void OnClickYagiShop()
    {
        if (busy)
            return;
        kx_uo.GetSound().PlayVoice("VO_ERASE_3_1002");
        StartRoutine(SetShopVisible(true));
    }

    public void OnClickYagiShopClose()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        StartRoutine(SetShopVisible(false));
    }

    IEnumerator SetShopVisible(bool isVisible)
    {
        busy = true;
        yield return Wait.Seconds(TapDelay.Normal);
        YagiShopRoot.SetActive(isVisible);
        busy = false;
    }

    public void OnClickExchangeItem() => Leave("TowerShop");

    /// <summary>Opens the card sale, where the player gets golden bells for cards.</summary>
    public void OnClickExchangeCard()
    {
        if (busy)
            return;
        SceneCharaSale.UseTower = true;
        Leave("CharaSale");
    }

    void Leave(string scene)
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        StartRoutine(CloseShopAndExit(scene));
    }

    IEnumerator CloseShopAndExit(string scene)
    {
        busy = true;
        Bars.SetButtonEnable(false);
        yield return Wait.Seconds(TapDelay.Normal);
        YagiShopRoot.SetActive(false);
        Exit(() => NullScene.MoveNextScene(scene));
    }
}
