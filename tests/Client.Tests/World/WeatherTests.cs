/*
 * Tests how the time of day, the weather, the season and the player's condition change the light,
 * the particles, the fog and the sea. Some tests open a scene and run frames themselves with Pass,
 * others connect a client and wait until messages from a server have taken effect. GetMainColor
 * gives the color that the light should have, while BackColor of the light map is the one shown,
 * which approaches it over several seconds. Many checks depend on this difference, so the order of
 * changes and waiting times matters.
 */
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tests;
using Play.Scenes;
using Tovrin;

namespace Game.Tests;

public sealed class WeatherTests
{
    /// <summary>
    /// Looked up at each use, since it only exists after a level was opened.
    /// </summary>
    static WeatherObjCtrl Weather => WeatherManager.Instance.WeatherObj!;

    [Fact]
    public void Sky_FollowsTheTimeOfDay() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        new Noon().Open();
        Assert.Equal(Color.White, Weather.mTerrainLightMapObj!.BackColor);
        SetTimeOfDay(day_night_type.Night);
        // After 4 seconds the light is still changing, and after 5 more it has arrived. The red
        // value in between proves that it fades instead of jumping.
        Pass(4);
        var half = Weather.mTerrainLightMapObj.BackColor;
        Pass(5);
        var night = Weather.mTerrainLightMapObj.BackColor;
        Assert.Equal(Weather.Autumn_Night_Fine_Color, night);
        Assert.InRange(half.R, night.R + 0.2f, 0.8f);

        // Inside a house, the light doesn't depend on the time of day.
        GameApp.Instance.GameData.CurLevelData.LevelType = LevelTypeE.interior;
        // This is as long as the whole change to night took, so the light has arrived.
        Pass(9);
        Assert.Equal(Color.White, Weather.mTerrainLightMapObj.BackColor);

        // The owner of a home chooses its light.
        int count = 0;
        GameApp.Instance.AddEventListener(GameMessage.LevelMsg_HomeWeatherChange, _ => count++);
        GameApp.Instance.GameData.CurLevelData.LevelType = LevelTypeE.home;
        Weather.SetHomeWeather(WeatherData.HomeWeatherType.sunny);
        // Choosing the same weather again must not send a second event. The count of 1 below
        // checks this.
        Weather.SetHomeWeather(WeatherData.HomeWeatherType.sunny);
        Pass(9);
        Assert.Equal((Weather.Home_Sunny_Color, Weather.home_sunny_cube, 1), (Weather.mTerrainLightMapObj.BackColor, Weather.GetWeatherCube(), count));
        // Without a choice, the home follows the time of day again, and it is still night.
        Weather.SetHomeWeather(WeatherData.HomeWeatherType.none);
        Pass(9);
        Assert.Equal(night, Weather.mTerrainLightMapObj.BackColor);

        // Templates may define a fixed color for homes.
        Weather.Home_Color = new Color(0, 1, 0);
        Assert.Equal(Weather.Home_Color, Weather.GetMainColor());

        // A story may change the colors of the world at once, and restore them.
        Weather.CustomAmbientColor(overrideAmbientColor: true, overrideLerpTime: true, new Color(1, 0, 0), customLerpTime: 0);
        // With a duration of 0, one frame is enough.
        GameLoop.Step();
        Assert.Equal(new Color(1, 0, 0), Weather.mTerrainLightMapObj.BackColor);

        // The season is autumn because the test expects the color of an autumn night.
        static void SetTimeOfDay(day_night_type time) => GameApp.Instance.GameData.CurLevelData.weatherData.SetDayData(
            new Server_Day_Change_Ntf { DayOrNight = time, SeasonPeriods = new season_length(), Season = season_type.Autumn });
    });

    [Fact]
    public void NightThatBeganInADungeon_IsDarkAtOnce() => FreshClient.Run(static () =>
    {
        // The night begins 30 seconds later.
        using var valley = new PopulatedValley(new Vector2(-3, 399), room: """{ "days": 810 }""");
        valley.Player.Enter();
        valley.Player.Call("EnterDungeon(2, 1)");
        // The dungeon must be entered before time advances, so that the night begins while the
        // player is away from the meadow.
        Headless.Until(static () => DungeonDriver.CurrentRoom != null);
        valley.Player.Await("room");
        // The time is then 810 + 60 = 870, after the night's beginning at 840.
        Headless.Time.Advance(60);
        valley.Player.Call("ChangeRoom('meadow')");
        Headless.Until(static () =>
        {
            // While a room loads, frames are slow. The messages of several server ticks arrive at the same time.
            Thread.Sleep(3 * Servers.Room.TickInterval);
            return DungeonDriver.CurrentRoom == null && DungeonDriver.PlayerPosition != default
                && GameApp.Instance.GameData.CurLevelData.weatherData.DayType == day_night_type.Night;
        });
        // This is far too short for a fade of several seconds. The color can only be right if it
        // was set at once.
        Headless.Wait(0.2);
        Assert.Equal(Weather.GetMainColor(), Weather.mTerrainLightMapObj!.BackColor);
    });

    [Fact]
    public void Rain_FollowsTheServer() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        SetWeather("heavy rain", rains: true);
        SetWeather("sandstorm", rains: false);

        // Rain that restarts at once isn't hidden by the end of the previous rain.
        SetWeather("rain", rains: true);
        // Five seconds give a delayed end of the earlier rain time to hide the new one, if it is
        // still pending.
        for (int i = 0; i < 5; i++)
            Headless.Frame(1);
        Assert.Equal((true, true), (IsWet(), Falls()));

        // Sends the weather as the server would, and waits until both the wet ground and the
        // falling drops agree with it.
        void SetWeather(string precipitation, bool rains)
        {
            var weather = new WorldMoisture { PrecipType = precipitation };
            client.SendFromServer((ServerMessageID.ServerWorldMoistureNtf, new Server_World_Moisture_Ntf { WorldMoisture = weather }));
            Headless.Until(() => IsWet() == rains && Falls() == rains);
        }

        static bool IsWet() => Screen.Gpu.Globals.GetFloat("_RAIN_ON") == 1;

        // The object may stay active after its emission has stopped, so both are checked.
        static bool Falls() => Weather.Transform.FindTree("Rain")!.Object is { ActiveInScene: true } rain
            && rain.Get<ParticleSystem>()!.Emission;
    });

    [Fact]
    public void Sandstorm_ContinuesInTheNextDungeonRoom() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The level is sent in percent, so 50 becomes 0.5.
        var moisture = new WorldMoisture { PrecipType = "none", SandLevel = 50 };
        client.SendFromServer((ServerMessageID.ServerWorldMoistureNtf, new Server_World_Moisture_Ntf { WorldMoisture = moisture }));
        var camera = GameApp.Instance.LevelManager!.CameraCtrl!;
        Headless.Until(() => camera.CameraEffect!.SandStormLevel == 0.5f);

        // Leaving a room removes the camera's effects. The next room must show the storm again.
        camera.CameraEffect!.Destroy();
        // No further message is sent. The storm must come back from what the client already knows,
        // and the effect is read anew in each check because it may have been replaced.
        Headless.Until(() => camera.CameraEffect!.SandStormLevel == 0.5f);
    });

    [Fact]
    public void PlayersCondition_ChangesTheirView() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var me = GameApp.Instance.UnitManager.Self!;
        // Kept to prove that taking off the hat restores both the color and the cube.
        var usual = (Weather.GetMainColor(), Weather.GetWeatherCube());
        me.Skin!.WexaAnimRender!.AddSymbolOverride("swap_hat", "hat_mole", "hat");
        Assert.Same(Weather.molehat_cube_day, Weather.GetWeatherCube());
        me.Skin.WexaAnimRender.RemoveSymbolOverride("swap_hat");
        Assert.Equal(usual, (Weather.GetMainColor(), Weather.GetWeatherCube()));

        var level = GameApp.Instance.GameData.CurLevelData;
        const int LensView = 2;
        (level.CurPlayModel, level.mainUIType) = (WorldType.WorldDungeon, LensView);
        Assert.Equal((Weather.Sullbeck_Lens_Color, Weather.sullbeck_lens_cube), (Weather.GetMainColor(), Weather.GetWeatherCube()));
        // The lens view is still set, so this also shows that death takes precedence over it.
        me.Data!.Prop[ValueType.PropGhostFlag] = 1;
        Assert.Equal(Weather.Death_Color, Weather.GetMainColor());

        // For ghosts, the sun doesn't set.
        level.weatherData.DayType = day_night_type.Dusk;
        Weather.CustomAmbientColor(overrideAmbientColor: false, overrideLerpTime: true, Color.Black, customLerpTime: 0);
        Assert.Equal(Vector4.Zero, Screen.Gpu.Globals.GetVector("SunSideGlobal"));
    });

    [Fact]
    public void Rain_LooksAsStored() => FreshClient.Run(static () => PictureCheck.Scene(new Rain(), frames: 40));

    [Fact]
    public void Snow_LooksAsStored() => FreshClient.Run(static () => PictureCheck.Scene(new Snowfall(), frames: 40));

    [Fact]
    public void LightMap_IsAlignedToPixelsAndReusesItsSpots() => FreshClient.Run(static () =>
    {
        new Noon().Open();
        var mask = Weather.mTerrainLightMapObj!;
        const float texel = 100 / 512f;
        // The center moves in whole texels, or the light would flicker while the camera moves. 100
        // / 512 is 0.1953125, which a float holds exactly, so the remainder is exactly 0.
        Assert.Equal(0, Screen.Gpu.Globals.GetVector("CenterPos").X % texel);
        Assert.Equal(100, Screen.Gpu.Globals.GetFloat("LightMaskSize"));

        int first = mask.AddDumyLightItem(prefabName: "", Vector3.Zero, radius: 5, Color.White);
        mask.DelDumyLightItem(first);
        // Deleting a spot twice must do no harm.
        mask.DelDumyLightItem(first);
        int spots = mask.Transform.Children.Count;
        // The id is new, so an old id can't delete a later spot. The object behind it is reused,
        // as the unchanged number of children shows.
        Assert.Equal(first + 1, mask.AddDumyLightItem(prefabName: "", Vector3.Zero, radius: 5, Color.White));
        Assert.Equal(spots, mask.Transform.Children.Count);
    });

    [Fact]
    public void Fog_CoversItsAreasNearThePlayer() => FreshClient.Run(static () =>
    {
        new Noon().Open();
        var painter = GameApp.Instance.LevelManager!.WorldMap!.WorldMapManager.worldPainter!;
        var fog = painter.fogGenerator!;
        // These corners are in clockwise order, so the area stays empty.
        fog.Get<FogGenerator>()!.CalcuTilesFromPolygons([[new(0, 0), new(0, 40), new(40, 0)]]);
        Walk(8);
        Assert.Equal(0, Shown());

        // The corners must be in counterclockwise order, as the server sends them.
        fog.Get<FogGenerator>()!.CalcuTilesFromPolygons([[new(0, 0), new(40, 0), new(0, 40)]]);
        Assert.Equal(0, Shown()); // fog only appears when the player enters another tile
        // From 8 to 4 is a step into another tile, which lets the fog appear.
        Walk(4);
        int near = Shown();
        Assert.InRange(near, 1, 20);
        Walk(-80);
        Assert.Equal(0, Shown());
        Walk(4);
        // Coming back shows the same number of pieces, and none was created in addition: the
        // hidden ones were reused.
        Assert.Equal((near, near), (Shown(), fog.Transform.Children.Count));

        // However large an area is, only the part on the map counts.
        const float far = 1e12f;
        fog.Get<FogGenerator>()!.CalcuTilesFromPolygons([[new(-far, -far), new(far, -far), new(far, far), new(-far, far)]]);
        // The player already stands at 4, so they must leave that tile and return before the new
        // area is shown.
        Walk(-80);
        Walk(4);
        Assert.InRange(Shown(), near, 50);

        void Walk(float x)
        {
            World.Find("player")!.Transform.Position = new Vector3(x, 0, 2);
            GameLoop.Step();
            GameLoop.Step();
        }

        int Shown() => fog.Transform.Children.Count(static child => child.Object.Active);
    });

    [Fact]
    public void Sea_Glints() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        // The waves are placed at random. The seed must be set before the scene opens, so that
        // each run gets the same ones.
        Dice.Seed(1);
        new Noon().Open();
        // The player moves to the sea, as waves appear near them.
        World.Find("player")!.Transform.Position = new Vector3(0, 0, -60);
        Pass(3);
        var waves = World.Find("wave_generator")!.Transform.Children;
        Assert.InRange(waves.Count, 5, 20);
        // Waves rest between their glints, so only one of them has to be running.
        Assert.Contains(waves, static wave => wave.Object.Get<MeshRenderer>() is { Running: true, Mesh.IndexCount: > 0 });
        Assert.All(waves, static wave => Assert.True(WorldMapManager.IsOcean(
            GameApp.Instance.LevelManager!.WorldMap!.GetGroundUnderFeet(wave.Position))));
    });

    [Fact]
    public void Seasons_HaveTheirLength()
    {
        var weather = new WeatherData { DAYS_NUM_PER_MONTH = 20 };
        weather.SetDayData(new Server_Day_Change_Ntf
        {
            DayOrNight = day_night_type.Night,
            PassDay = 22,
            Periods = { 5, 6, 5, 9 },
            SeasonStart = season_type.Autumn,
            Season = season_type.Winter,
            SeasonPeriods = new season_length { Springlength = 15, Summerlength = 20, Autumnlength = 15, Winterlength = 20 },
        });
        // Autumn takes 15 of the 22 days, so this is day 22 - 15 = 7 of winter. With today
        // included, 20 - 7 + 1 = 14 days remain. In months of 20 days, it is day 2.
        Assert.Equal((7, 14, 2), (weather.DayInSeason, weather.DaysToNextSeason(), weather.DayInMonth));
        // Summer begins after the rest of winter and the 15 days of spring.
        Assert.Equal(14 + 15, weather.DaysToNextSeason(season_type.Summer));
        // The same day, 30 million years later.
        weather.PassDay = 22 + 70 * 30_000_000;
        // A year has 15 + 20 + 15 + 20 = 70 days, and whole years don't change the day in the
        // season. The number of days is close to the largest int, so adding to it can overflow.
        Assert.Equal(7, weather.DayInSeason);
        weather.PassDay = 11;
        // Day 11 is just after the middle of a month of 20 days. The time of day is still night
        // from the message above.
        Assert.True(weather.CheckIsFullMoonNight());

        // An unknown season counts as spring.
        weather.SetDayData(new Server_Day_Change_Ntf { PassDay = 3, SeasonStart = (season_type)5, Season = (season_type)9, SeasonPeriods = new season_length { Springlength = 15 } });
        // Spring has 15 days, so 15 - 3 + 1 = 13 remain.
        Assert.Equal((3, 13), (weather.DayInSeason, weather.DaysToNextSeason()));
    }

    /// <summary>
    /// Runs ten frames per second. The clock must advance before each frame, or the frame would see
    /// no time pass.
    /// </summary>
    static void Pass(int seconds)
    {
        for (int i = 0; i < seconds * 10; i++)
        {
            Clock.Source.Wait(0.1);
            GameLoop.Step();
        }
    }
}
