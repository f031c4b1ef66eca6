/*
 * Applies the server's day and tile notices to the client's state. A day notice is merged into a
 * buffer and also passed to the weather data. Tiles go to the live map once the level has loaded,
 * and into the level data before that.
 */
using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_Day_Change_Ntf(Server_Day_Change_Ntf message)
    {
        // What the notice leaves out stays as it was told before.
        var known = GameApp.Instance.GameData.bufferDayData;
        // Merging appends to repeated fields, so without this the old periods would pile up.
        known.Periods.Clear();
        known.MergeFrom(message);
        GameApp.Instance.GameData.CurLevelData.weatherData.SetDayData(message);
    }

    protected override void ON_Server_Tile_Ntf(Server_Tile_Ntf message)
    {
        var level = GameApp.Instance.LevelManager;
        foreach (var tile in message.Tiles)
        {
            bool remove = tile.Status == 0;
            if (!Enum.IsDefined((GROUND)tile.Value))
                continue;
            if (level is { LevelLoadCompleted: true, WorldMap: { } map })
                map.UpdateTile(tile.X, tile.Y, (GROUND)tile.Value, remove);
            else
                GameApp.Instance.GameData.CurLevelData.SetTile(tile.X, tile.Y, (GROUND)tile.Value, remove);
        }
    }
}
