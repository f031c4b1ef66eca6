using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Tovrin;

namespace Game;

/// <summary>Applies the colours for the season, the time of day and the weather, with transitions.</summary>
[ForScripts]
public sealed partial class WeatherObjCtrl : WeatherObj
{
    /// <summary>The duration of a transition, in seconds, when the next one is already waiting.</summary>
    const float HurriedFade = 0.2f;

    /// <summary>The sanity, relative to the maximum, below which the colour effect starts.</summary>
    const float Sane = 0.8f;

    /// <summary>How quickly an effect approaches its target strength, as a fraction per second.</summary>
    const float EffectFade = 0.5f;

    /// <summary>This hat changes how the player sees colours.</summary>
    const string MoleHat = "hat_mole";

    /// <summary>The type of main window in dungeons that the player sees through a lens.</summary>
    const int LensView = 2;

    const string Wet = "_RAIN_ON";
    const string Ripples = "Effect/1000/Textures/ripplesDark_NORM.png";

    static readonly int lutNow = ShaderValue.Id("LutNowTextureGlobal");
    static readonly int lutNext = ShaderValue.Id("LutNextTextureGlobal");
    static readonly int lutEffectNow = ShaderValue.Id("LutEffectNowTextureGlobal");
    static readonly int lutEffectNext = ShaderValue.Id("LutEffectNextTextureGlobal");
    static readonly int levelFloat = ShaderValue.Id("LevelFloatGlobal");
    static readonly int levelEffectFloat = ShaderValue.Id("LevelEffectFloatGlobal");
    static readonly int mainColorGlobal = ShaderValue.Id("MainColorGlobal");
    static readonly int rainTex = ShaderValue.Id("RainTex");
    static readonly int[] snowCover =
        [ShaderValue.Id("SnowIntensityR"), ShaderValue.Id("SnowIntensityG"), ShaderValue.Id("SnowIntensityB")];

    static Texture? mixedColorCube;

    readonly Dictionary<(season_type, day_night_type, WeatherData.WeatherTypeE), Color> colors = [];
    readonly Dictionary<(season_type, day_night_type), Texture?> cubes = [];
    Material? colorCubeMixer;

    float mainColorTimer;

    /// <summary>Whether the next colours apply without a transition.</summary>
    bool noTransitionWeather;
    bool moleHatState;
    Sky lastSky;
    Sky startSky;
    Sky sky;

    public TerrainLightMapObj? mTerrainLightMapObj { get; private set; }

    /// <summary>Replaces the sky's colour.</summary>
    public Color customAmbientColor { get; private set; } = Color.Black;

    public float customLerpTime { get; private set; } = 1;

    public bool overrideAmbientColor { get; private set; }

    public bool overrideLerpTime { get; private set; }

    /// <summary>The player's choice for the home. With none, the weather is the same as elsewhere.</summary>
    public WeatherData.HomeWeatherType HomeWeather { get; private set; }

    /// <summary>The light in dungeons, without lamps.</summary>
    public Color RogueLikeColor { get; set; } = Color.Black;

    /// <summary>For scripts: the colours in the boss rooms of the dungeon.</summary>
    public Texture? roguelike_boss1_cube { get; set; }

    /// <summary>The duration of a transition in seconds.</summary>
    public float AmbientColorLerpTime => overrideLerpTime ? customLerpTime
        : Level.inVRKCave ? 2
        : Data.DayType switch
        {
            day_night_type.Day => 4,
            day_night_type.Dusk => 6,
            day_night_type.Night => 8,
            _ => 1,
        };

    /// <summary>Whether the level is inside a house, which has its own light and a roof.</summary>
    static bool Indoors => Level.LevelType == LevelTypeE.interior;

    /// <summary>Whether the level is a roguelike dungeon, or the camp between its floors.</summary>
    static bool Underground => Level.LevelType is LevelTypeE.roguelike or LevelTypeE.roguelikeCamp;

    static bool AtHome => Level.LevelType is LevelTypeE.home or LevelTypeE.npcHome;

    static bool ThroughLens => Level is { CurPlayModel: WorldType.WorldTrain or WorldType.WorldDungeon, mainUIType: LensView };

    static LevelData Level => GameApp.Instance.GameData.CurLevelData;

    static WeatherData Data => Level.weatherData;

    /// <summary>The light's colour where it depends on neither the season, the time of day nor the weather. Otherwise null.</summary>
    Color? FixedColor
    {
        get
        {
            if (overrideAmbientColor)
                return customAmbientColor;
            if (GameApp.Instance.UnitManager.Self is { Alive: true, IsGhost: true })
                return Death_Color;
            if (ThroughLens)
                return Sullbeck_Lens_Color;
            if (Level.inVRKCave)
                return Cave_Color;
            if (Level.CurDungeon == DungeonTypeE.BRAZMORRIA && GameApp.Instance.LevelManager?.LevelType == LevelTypeE.dungeon)
                return Brazmoria_Color;
            if (Underground)
                return RogueLikeColor;
            if (Indoors)
                return Color.White;
            return AtHome ? HomeColor : null;
        }
    }

    Color? HomeColor => HomeWeather switch
    {
        WeatherData.HomeWeatherType.day => Home_Day_Color,
        WeatherData.HomeWeatherType.night => Home_Night_Color,
        WeatherData.HomeWeatherType.sunny => Home_Sunny_Color,
        _ => Home_Color == Color.White ? null : Home_Color,
    };

    Texture? HomeCube => HomeWeather switch
    {
        WeatherData.HomeWeatherType.day => home_day_cube,
        WeatherData.HomeWeatherType.night => home_night_cube,
        WeatherData.HomeWeatherType.sunny => home_sunny_cube,
        _ => null,
    };

    static ShaderValues Globals => Screen.Gpu.Globals;

    /// <summary>Overrides the light's colour, the duration of its transitions, or both, until the next call.</summary>
    public void CustomAmbientColor(
        bool overrideAmbientColor, bool overrideLerpTime, Color customAmbientColor, float customLerpTime)
    {
        (this.overrideAmbientColor, this.overrideLerpTime) = (overrideAmbientColor, overrideLerpTime);
        (this.customAmbientColor, this.customLerpTime) = (customAmbientColor, customLerpTime);
        if (customLerpTime == 0)
            ForceUpdate();
    }

    public void ForceUpdate() => OnFrame();

    public Color GetMainColor() => FixedColor ?? (Data.CheckIsFullMoonNight()
        ? FullMoon_Color
        : colors.GetValueOrDefault((Data.SeasonType, Data.DayType, Data.WeatherType), Color.White));

    public Texture? GetWeatherCube()
    {
        if (GetWeatherEffect() is { } effect)
            return effect;
        if (Level.overrideColorCube != null)
            return Level.overrideColorCube;
        if (Level.inVRKCave)
            return cave_cube;
        if (ThroughLens)
            return sullbeck_lens_cube;
        if (Level.CurDungeon == DungeonTypeE.BRAZMORRIA && GameApp.Instance.LevelManager?.LevelType == LevelTypeE.dungeon)
            return brazmoria_cube;
        if (Underground)
            return cave_cube;
        if (AtHome && HomeCube is { } chosen)
            return chosen;
        return Data.CheckIsFullMoonNight() ? season_cube_autumn_fullmoon : GetWeatherCube(Data.SeasonType, Data.DayType);
    }

    public Texture? GetWeatherCube(season_type season, day_night_type day) =>
        cubes.GetValueOrDefault((season, day), identity_cube);

    /// <summary>The colours for a player with the mole hat. Null for others.</summary>
    public Texture? GetWeatherEffect()
    {
        bool state = GetMoleHatState();
        noTransitionWeather |= state != moleHatState;
        moleHatState = state;
        return !state ? null : Data.DayType switch
        {
            day_night_type.Day => molehat_cube_day,
            day_night_type.Dusk or day_night_type.Night => molehat_cube_night,
            _ => null,
        };
    }

    public bool GetMoleHatState() =>
        GameApp.Instance.UnitManager.Self?.Skin?.WexaAnimRender?.GetSymbolOverride("swap_hat") == MoleHat;

    /// <summary>For scripts: sets the weather of a home.</summary>
    public void SetHomeWeather(WeatherData.HomeWeatherType type)
    {
        bool changes = type != HomeWeather;
        HomeWeather = type;
        if (type != WeatherData.HomeWeatherType.sunny)
            ClearHomeSunnyPrefab();
        if (changes)
            GameApp.Instance.DispatchEvent(GameMessage.LevelMsg_HomeWeatherChange);
    }

    /// <summary>The colours for ghosts and low sanity. <see cref="WeatherData.WeatherColorDamping"/> is their strength.</summary>
    public Texture? GetEffectCube(float sanityLevel)
    {
        if (GameApp.Instance.UnitManager.Self is { Alive: true, IsGhost: true })
            return death_cube;
        if (sanityLevel > Sane)
            return identity_cube;
        return Data.CheckIsFullMoonNight() ? insanity_cube_fullmoon : Data.DayType switch
        {
            day_night_type.Day => insanity_cube_day,
            day_night_type.Dusk => insanity_cube_dusk,
            day_night_type.Night => insanity_cube_night,
            _ => identity_cube,
        };
    }

    public float GetSanityLevel() => GameApp.Instance.UnitManager.Self?.Sanity ?? 1;

    protected override void OnStart()
    {
        ReadTemplate();
        mTerrainLightMapObj = new SceneObject("TerrainLightMap", Transform.Parent).Add<TerrainLightMapObj>();
        MakeParticles();
        GameEvents.WeatherMsg_Change_WeatherType.AddListener(OnWeatherTypeChange);
        GameEvents.WeatherMsg_Change_BWind.AddListener(OnWindChange);
        Globals.Set(rainTex, RM.GetInstance().LoadResource<Texture>(Ripples) ?? RainNorTex);
        SetDefultValue();
        SoundManager.Instance.PlaySfx("play_weather_SYStem", Object);
    }

    protected override void OnDestroy()
    {
        ClearHomeSunnyPrefab();
        GameEvents.WeatherMsg_Change_WeatherType.RemoveListener(OnWeatherTypeChange);
        GameEvents.WeatherMsg_Change_BWind.RemoveListener(OnWindChange);
        Globals.SetKeyword(Wet, false);
    }

    void OnWeatherTypeChange(GEvent e)
    {
        Data.WeatherType = GameEvents.WeatherMsg_Change_WeatherType.DataOf(e);
        bool rains = Data.WeatherType == WeatherData.WeatherTypeE.rain;
        if (rains)
            SoundManager.Instance.SetState("Weather_Intensity", "Heavy");
        SoundManager.Instance.SetState("Weather_System", rains ? "Rain" : "Normal");
    }

    void OnWindChange(GEvent e) => Data.BWind = GameEvents.WeatherMsg_Change_BWind.DataOf(e);

    protected override void OnFrame()
    {
        if (GameApp.Instance.LevelManager?.CameraCtrl?.Camera == null)
            return;
        UpdateMainColor();
        UpdateColorCube();
        UpdateSandStorm();
        UpdateParticleRotation();

        // From the next frame on, the colours change with a transition.
        if (Data.timesSetDayData == 1)
            Data.timesSetDayData = 2;
    }

    /// <summary>The names of the fields follow a pattern, such as "Summer_Dusk_Rain_Color" and "season_cube_summer_dusk".</summary>
    void ReadTemplate()
    {
        foreach (var season in Enum.GetValues<season_type>().Where(season => season != season_type.Noseason))
        {
            foreach (var day in Enum.GetValues<day_night_type>().Where(day => day != day_night_type.Invalid))
            {
                cubes[(season, day)] = (Texture?)Field($"season_cube_{season}_{day}".ToLowerInvariant());
                colors[(season, day, WeatherData.WeatherTypeE.fine)] = (Color)Field($"{season}_{day}_Fine_Color")!;
                colors[(season, day, WeatherData.WeatherTypeE.rain)] = (Color)Field($"{season}_{day}_Rain_Color")!;
                colors[(season, day, WeatherData.WeatherTypeE.snow)] = (Color)Field($"{season}_{day}_Snow_Color")!;
            }
        }

        object? Field(string name) => typeof(WeatherObj).GetField(name)!.GetValue(this);
    }

    /// <summary>Starts with the current colours, without a transition.</summary>
    void SetDefultValue()
    {
        sky = lastSky = startSky = TargetSky();
        mainColorTimer = level = 1;
        foreach (int stage in snowCover)
            Globals.Set(stage, 0);
        Globals.Set(lutNow, GetWeatherCube());
        Globals.Set(lutNext, GetWeatherCube());
        Globals.Set(lutEffectNow, GetEffectCube(GetSanityLevel()));
        Globals.Set(lutEffectNext, GetEffectCube(GetSanityLevel()));
        Globals.Set(levelFloat, 1);
        Globals.Set(levelEffectFloat, levelEffect = Math.Clamp(Data.WeatherColorDamping, 0, 1));
        UpdateColorCubeTexture();
    }

    void UpdateMainColor()
    {
        if (GameApp.Instance.UnitManager.PlayerPosition is not { } player)
            return;
        var target = TargetSky();
        if (target != lastSky)
            (mainColorTimer, startSky, lastSky) = (0, sky, target);
        if (mainColorTimer < 1)
        {
            mainColorTimer = Data.timesSetDayData == 1 ? 1 : Advance(mainColorTimer, AmbientColorLerpTime);
            sky = Sky.Mix(startSky, target, mainColorTimer);
        }
        Globals.Set(mainColorGlobal, Color.White);
        UpdateSnowCover();
        Globals.SetKeyword("_LIGHTMAP_ON", true);
        Globals.SetKeyword(Wet, Data.WeatherType == WeatherData.WeatherTypeE.rain);
        sky.Show();
        mTerrainLightMapObj!.BackColor = mMainColor = sky.Main;
        UpdateParticles(player);
    }

    /// <summary>The next progress of a transition. If it takes no time, it ends even while the game is paused.</summary>
    static float Advance(float progress, float duration) => duration <= 0 ? 1 : Math.Min(1, progress + Clock.FrameTime / duration);

    Sky TargetSky()
    {
        var main = GetMainColor();
        if (!Indoors && Data.WeatherType is (WeatherData.WeatherTypeE.rain or WeatherData.WeatherTypeE.snow))
            return new Sky(main, main, main, Cloudy_Shade_Color, Clouds: 1);
        return Data.DayType == day_night_type.Dusk && FixedColor == null
            ? new Sky(main, Dusk_Sun_Color, Dusk_Far_Color, Dusk_Shade_Color)
            : new Sky(main, main, main, Shade_Color);
    }

    /// <summary>The snow covers the ground in three stages, one after the other.</summary>
    void UpdateSnowCover()
    {
        float snow = Math.Clamp(Data.snowlevel, 0, 1) * snowCover.Length;
        float part = Math.Min(1, Clock.FrameTime / snowFadeSpeed);
        for (int i = 0; i < snowCover.Length; i++)
        {
            Globals.TryGet(snowCover[i], out var now, out _);
            Globals.Set(snowCover[i], float.Lerp(now.X, Math.Clamp(snow - i, 0, 1), part));
        }
    }

    /// <summary>If the target changes during a transition, the running transition finishes faster first.</summary>
    void UpdateColorCube()
    {
        Globals.TryGet(lutNext, out _, out var next);
        Globals.TryGet(lutEffectNext, out _, out var nextEffect);
        var cube = GetWeatherCube();
        var effect = GetEffectCube(GetSanityLevel());
        bool changed = next != cube || nextEffect != effect;
        bool atOnce = changed && (noTransitionWeather || Data.timesSetDayData == 1);
        float before = level;
        if (changed && level >= 1 || atOnce)
        {
            Globals.Set(lutNow, next ?? cube);
            Globals.Set(lutNext, cube);
            Globals.Set(lutEffectNow, nextEffect ?? effect);
            Globals.Set(lutEffectNext, effect);
            level = 0;
        }
        if (level < 1)
        {
            level = atOnce ? 1 : Advance(level, changed && before < 1 ? HurriedFade : AmbientColorLerpTime);
            Globals.Set(levelFloat, level);
            if (level >= 1)
            {
                Globals.TryGet(lutNext, out _, out var reached);
                Globals.Set(lutNow, reached);
                Globals.TryGet(lutEffectNext, out _, out var reachedEffect);
                Globals.Set(lutEffectNow, reachedEffect);
            }
        }
        noTransitionWeather = false;
        if (FadeEffect() || changed || level != before)
            UpdateColorCubeTexture();
    }

    /// <returns>Whether the strength has changed.</returns>
    bool FadeEffect()
    {
        const float hardlySeen = 0.002f;
        float target = Math.Clamp(Data.WeatherColorDamping, 0, 1);
        if (levelEffect == target)
            return false;
        levelEffect = Math.Abs(target - levelEffect) < hardlySeen
            ? target
            : float.Lerp(levelEffect, target, Math.Min(1, Clock.FrameTime * EffectFade));
        Globals.Set(levelEffectFloat, levelEffect);
        return true;
    }

    /// <summary>Combines all cubes in the one that colours the screen.</summary>
    void UpdateColorCubeTexture()
    {
        colorCubeMixer ??= RM.GetInstance().LoadResource<Material>("Tile/1000/Materials/Combine_ColorCube.mat");
        if (colorCubeMixer == null || identity_cube == null)
            return;
        if (mixedColorCube is not { Alive: true })
            mixedColorCube = Screen.Gpu.CreateTexture(1024, 32, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
        Screen.Gpu.Copy(identity_cube, mixedColorCube, colorCubeMixer);
        Globals.Set("LutFinalTextureGlobal", mixedColorCube);
    }
}
