/*
 * Turns the server's notices about time, weather, areas and tiles into changes of the level data,
 * the loaded map and the minimap. Time and weather go into the one WeatherData object of the
 * current level data, loaded level or not. Tiles go to the map once the scene has loaded and into
 * the level data before that, while polygons need a loaded map with a painter.
 */
using System.Numerics;
using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>The config table's row that contains the number of days in a month.</summary>
    const int DaysPerMonthRow = 12;

    /// <summary>The words in the server's description of the weather. If it contains none of them, the weather is fine.</summary>
    static readonly (string Word, WeatherData.WeatherTypeE Type)[] precipitation =
    [
        ("none", WeatherData.WeatherTypeE.fine),
        ("rain", WeatherData.WeatherTypeE.rain),
        ("snow", WeatherData.WeatherTypeE.snow),
    ];

    protected override void ON_Server_Day_Change_Ntf(Server_Day_Change_Ntf message)
    {
        // Fields that the message omits keep their last values.
        var buffered = GameApp.Instance.GameData.bufferDayData;
        // Merging appends to repeated fields, so the periods of earlier notices have to go first.
        // A notice without periods leaves the list empty.
        buffered.Periods.Clear();
        buffered.MergeFrom(message);
        var weather = GameApp.Instance.GameData.CurLevelData.weatherData;
        // A missing row, a text that isn't a number, or a number below 1 leaves the month's length
        // as it was.
        if (int.TryParse(DBManager.Getinstance().GetResmisc(DaysPerMonthRow)?.Value, out int days) && days > 0)
            weather.DAYS_NUM_PER_MONTH = days;
        weather.SetDayData(message);
        if (DungeonMusic(message.DayOrNight) is { } music)
            SoundManager.Instance.PlaySfx(music);
    }

    protected override void ON_Server_World_Moisture_Ntf(Server_World_Moisture_Ntf message)
    {
        if (message.WorldMoisture is not { } moisture)
            return;
        // The first match in table order wins, so a text with both "rain" and "snow" counts as
        // rain. Without a match, FirstOrDefault returns a default tuple, so the type is the enum's
        // zero value.
        var type = precipitation.FirstOrDefault(kind => moisture.PrecipType.Contains(kind.Word)).Type;
        GameEvents.WeatherMsg_Change_WeatherType.Raise(type);
        // The levels arrive as percentages and are stored as fractions: 50 becomes 0.5. Dividing
        // by a float keeps the decimals.
        var weather = GameApp.Instance.GameData.CurLevelData.weatherData;
        (weather.snowlevel, weather.sandstormlevel) = (moisture.SnowLevel / 100f, moisture.SandLevel / 100f);
        (weather.IsSnowCovered, weather.Moisture) = (moisture.IsSnowCovered, moisture.Moisture / 100f);
    }

    protected override void ON_Server_Poly_tag_Ntf(Server_Poly_tag_Ntf message)
    {
        var areas = new List<List<Vector2>>();
        foreach (var area in message.Area)
        {
            // Coordinates are in hundredths, x and z in turn. An odd number means that the area is damaged.
            if (area.Pos.Count < 2 || area.Pos.Count % 2 != 0)
                continue;
            var points = new List<Vector2>();
            for (int i = 0; i < area.Pos.Count; i += 2)
            {
                // The pair 1250, 300 becomes the point (12.5, 3). A point equal to the one before
                // it is dropped, so no edge between neighbours in the list has zero length.
                var point = new Vector2(area.Pos[i], area.Pos[i + 1]) / 100;
                if (points.Count == 0 || points[^1] != point)
                    points.Add(point);
            }
            areas.Add(points);
        }
        if (GameApp.Instance.LevelManager is { LevelLoadCompleted: true, WorldMap.WorldMapManager.worldPainter: { } painter })
            painter.fogGenerator?.Get<FogGenerator>()!.CalcuTilesFromPolygons(areas);
    }

    protected override void ON_Server_Tile_Ntf(Server_Tile_Ntf message)
    {
        const int repainted = 1;
        var level = GameApp.Instance.LevelManager;
        var changed = new HashSet<GROUND>();
        foreach (var tile in message.Tiles)
        {
            bool remove = tile.Status == 0;
            // An unknown ground skips only this tile; the rest of the notice still applies.
            if (!Enum.IsDefined((GROUND)tile.Value))
                continue;
            if (level is { LevelLoadCompleted: true, WorldMap: { } map })
                map.UpdateTile(tile.X, tile.Y, (GROUND)tile.Value, remove);
            else
                GameApp.Instance.GameData.CurLevelData.SetTile(tile.X, tile.Y, (GROUND)tile.Value, remove);
            // Status 0 removes the ground, and 1 also marks its minimap layer for painting. Other
            // values change the tile only. The set holds each ground once, however many tiles have
            // it.
            if (tile.Status == repainted)
                changed.Add((GROUND)tile.Value);
        }
        // Runs after the loop, so that each layer is painted once, with all tiles of the notice
        // already applied.
        foreach (var ground in changed)
            level?.WorldMap?.MiniMap?.PaintLayer(ground);
    }

    /// <summary>Dungeons have no sky, so a sound marks dusk and dawn. In roguelike worlds, time stands still.</summary>
    static string? DungeonMusic(day_night_type phase)
    {
        var level = GameApp.Instance.GameData.CurLevelData;
        if (level.LevelType != LevelTypeE.dungeon || level.CurPlayModel == WorldType.WorldRoguelikeServer)
            return null;
        return phase switch
        {
            day_night_type.Dusk => SoundEvent.WorldInDusk,
            day_night_type.Day => SoundEvent.WorldInDawn,
            _ => null,
        };
    }
}
