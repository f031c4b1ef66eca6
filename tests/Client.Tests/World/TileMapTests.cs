using System.Numerics;
using Engine.Display;

namespace Game.Tests;

public sealed class TileMapTests
{
    [Fact]
    public void ServersMap_BecomesTheGround() => FreshClient.Run(static () =>
    {
        var level = Start();
        WorldMapManager.SaveMapdata(Zlib.Pack(MapFiles.TwoTiles));
        Assert.Equal(new TileInfo(GROUND.GRASS, "Forest", null), level.mapInfo![0, 0]);
        Assert.Equal(GROUND.OCEAN_COASTAL, level.mapInfo[1, 0].value);
        Assert.Equal([new Vector3(0.25f, 0, 0.5f), new Vector3(0.75f, 0, 0.5f)], Assert.Single(level.roads!));
        Assert.Equal([MapRoadType.StoneRoad], level.roadType!);
        Assert.True(HasSea());

        // Maps without a tile of sea have plain water instead. Caves have neither sea nor water.
        WorldMapManager.SaveMapdata(Zlib.Pack(MapFiles.Write(new[,] { { GROUND.GRASS } })));
        Assert.False(HasSea());
        level.inVRKCave = true;
        WorldMapManager.SaveMapdata(Zlib.Pack(MapFiles.TwoTiles));
        Assert.Equal((false, false), (WorldMapManager.OCEAN_FLOOR_SWITCH, WorldMapManager.WATER_SWITCH));

        static bool HasSea()
        {
            bool sea = WorldMapManager.OCEAN_FLOOR_SWITCH;
            Assert.Equal(!sea, WorldMapManager.WATER_SWITCH);
            Assert.Equal(sea ? 1 : 0, Screen.Gpu.Globals.GetFloat("_FALLOFF_FADE_ON"));
            return sea;
        }
    });

    [Fact]
    public void DamagedMap_IsRejected() => FreshClient.Run(static () =>
    {
        var level = Start();
        byte[] map = MapFiles.TwoTiles;

        // A map may end after its tiles. If it ends anywhere else, it is damaged.
        const int tilesEnd = 12;
        for (int length = 0; length < map.Length; length++)
        {
            WorldMapManager.ImportBinaryMap(new MemoryStream(map[..length]));
            Assert.Equal(length == tilesEnd, level.mapInfo != null);
            Assert.Equal(length == tilesEnd, level.roads != null);
        }

        // Each of these counts is negative or too large for the file: tiles (twice), points, roads, points of a road.
        (int, string)[] wrongCounts = [(4, "ff7fff7f"), (4, "ffff0100"), (12, "ffffff7f"), (32, "ffffff7f"), (36, "03000000")];
        foreach (var (offset, bytes) in wrongCounts)
        {
            byte[] wrong = [.. map];
            Convert.FromHexString(bytes).CopyTo(wrong, offset);
            WorldMapManager.ImportBinaryMap(new MemoryStream(wrong));
            Assert.Null(level.mapInfo);
        }

        // The first map isn't compressed, and the second one is too large.
        WorldMapManager.SaveMapdata([1, 2, 3]);
        WorldMapManager.SaveMapdata(Zlib.Pack(new byte[20 << 20]));
        Assert.Null(level.mapInfo);

        // Each incomplete map is reported, and so are the five wrong counts and the two maps that can't be unpacked.
        Assert.Equal(map.Length - 1 + 7, Headless.Errors.Count(error => error.Contains("map is damaged")));
    });

    [Fact]
    public void UnknownGround_IsImpassable() => FreshClient.Run(static () =>
    {
        var level = Start();
        GROUND[] written = [0, (GROUND)26, GROUND.SULLBECK_CITYSTONE, GROUND.VICTORIA05, (GROUND)200, (GROUND)208];
        var tiles = new GROUND[written.Length, 1];
        for (int i = 0; i < written.Length; i++)
            tiles[i, 0] = written[i];
        WorldMapManager.ImportBinaryMap(new MemoryStream(MapFiles.Write(tiles)));
        const int Impassable = 1;

        // The two known grounds have the numbers 41 and 132.
        Assert.Equal([Impassable, Impassable, 41, 132, Impassable, Impassable],
            level.mapInfo!.Cast<TileInfo>().Select(static tile => tile.hash));
    });

    [Fact]
    public void Roads_TakeTheirPointsInOrder() => FreshClient.Run(static () =>
    {
        // Three points, and roads with 2, 0, -1 and 1 of them. The second road is a path, and the last one has no type.
        byte[] roads = Convert.FromHexString(
            "03000000" + "0000803f0000803f" + "0000004000000040" + "0000404000004040"
            + "04000000" + "02000000" + "00000000" + "ffffffff" + "01000000" + "03000000" + "070107");
        var level = Start();
        WorldMapManager.ImportBinaryMap(new MemoryStream([.. MapFiles.Write(new[,] { { GROUND.GRASS } }), .. roads]));
        Assert.Equal([2, 0, 0, 1], level.roads!.Select(static road => road.Count));
        Assert.Equal(new Vector3(3, 0, 3), level.roads![3][0]);
        Assert.Equal([MapRoadType.StoneRoad, MapRoadType.Path, MapRoadType.StoneRoad], level.roadType!);
    });

    static LevelData Start()
    {
        AssetFolders.Start();
        GCore.Instance!.GCoreStart(Headless.WithoutWindows());
        GameApp.Instance.InitialEnd();
        return GameApp.Instance.GameData.CurLevelData;
    }
}
