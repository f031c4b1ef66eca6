using System.IO.Compression;
using Engine;
using Engine.Assets;
using Engine.Display;

namespace Game;

public sealed partial class WorldMapManager
{
    /// <summary>Several times the size of the largest map.</summary>
    const int MaxMapBytes = 16 << 20;

    /// <summary>Reads the compressed map that the server sends with a room.</summary>
    public static void SaveMapdata(byte[] mapdata)
    {
        using var inflating = new ZLibStream(new MemoryStream(mapdata), CompressionMode.Decompress);
        ImportBinaryMap(inflating);
    }

    /// <summary>Reads the map from the game's files, if there is one.</summary>
    public static void ReadLocalMapdata(string? mapFileName)
    {
        if (!string.IsNullOrEmpty(mapFileName) && RM.GetInstance().LoadResource<DataAsset>(mapFileName) is { } file)
            ImportBinaryMap(new MemoryStream(file.Bytes));
    }

    /// <summary>Reads the map for the current level. If the data is damaged, it logs an error and the level has no map.</summary>
    public static void ImportBinaryMap(Stream stream)
    {
        var level = Level;
        level.ClearMap();
        try
        {
            using (stream)
                new TileMapReader(ReadAll(stream)).Read(level);
        }
        catch (Exception e) when (e is InvalidDataException or EndOfStreamException)
        {
            Log.Error("The level's map is damaged: " + e.Message);
            return;
        }
        bool sea = false;
        foreach (var tile in level.mapInfo!)
            sea |= IsOcean(tile.value);
        OCEAN_FLOOR_SWITCH = sea && !level.inVRKCave;
        WATER_SWITCH = !sea && !level.inVRKCave;
        Screen.Gpu.Globals.SetKeyword("_FALLOFF_FADE_ON", OCEAN_FLOOR_SWITCH);
    }

    static MemoryStream ReadAll(Stream stream) => new(
        Decompression.ReadStream(stream, MaxMapBytes) ?? throw new InvalidDataException($"it holds more than {MaxMapBytes} bytes"));
}
