using System.Numerics;
using System.Runtime.InteropServices;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>What hangs at the pointer while the player builds at home.</summary>
public sealed class BuildModeTests
{
    /// <summary>In tiles.</summary>
    const int MapSide = 24;

    const int Middle = MapSide / 2;

    static IWorldMap Map => GameApp.Instance.LevelManager!.WorldMap!;

    [Fact]
    public void FloorsAreShownWhereTheyCanLie() => FreshClient.Run(static () =>
    {
        using var visitor = EnterHome((0, 1, GROUND.HOMEWOOD), (0, 2, GROUND.OCEAN_COASTAL), (0, 3, GROUND.IMPASSABLE));
        var before = Grounds();
        (Vector3 Place, bool Fits)[] steps =
        [
            (new(1, 0, 1), true), (new(2, 0, 3), true), (new(1, 0, 5), false), (new(1, 0, 9), false), (new(1, 0, 13), false),
            (new(5, 0, 5), true), (new(-1, 0, 1), false),
        ];
        foreach (var (place, fits) in steps)
        {
            var info = Map.DrawBuildArea(place, "floor_homewood", "");
            Assert.Equal((place, fits), (place, info.canBuild));
            Assert.Equal(fits, Grounds().Where((ground, tile) => ground != before[tile]).SequenceEqual([GROUND.HOMEWOOD]));
        }
        Assert.Equal(new Vector3(6, 0, 2), Map.DrawBuildArea(new Vector3(3, 0, 3), "floor_homewood", "").nextBuildPos);
        Map.HideBuildArea();
        Assert.Equal(before, Grounds());

        // What the server has laid meanwhile stays.
        Map.DrawBuildArea(Vector3.One, "floor_homewood", "");
        visitor.Tell((ServerMessageID.ServerTileNtf, new Server_Tile_Ntf
        {
            Tiles = { new Tile_Entry { X = Middle, Y = Middle, Value = (int)GROUND.HOMERUG01, Status = 1 } },
        }));
        visitor.AssertHears();
        Map.HideBuildArea();
        Assert.Equal(GROUND.HOMERUG01, Map.GetGroundUnderFeet(Vector3.One));
    });

    /// <summary>Grass with one open square of land, from the middle of the map to the north-east.</summary>
    static Visitor EnterHome(params (int X, int Y, GROUND Ground)[] tiles)
    {
        var visitor = new Visitor();
        var land = new GROUND[MapSide, MapSide];
        MemoryMarshal.CreateSpan(ref land[0, 0], land.Length).Fill(GROUND.GRASS);
        foreach (var (x, y, ground) in tiles)
            land[Middle + x, Middle + y] = ground;
        var room = visitor.RoomNamed("yard");
        room.Roomtype = WorldType.WorldHome;
        room.World = new WorldInfo { Tiles = ByteString.CopyFrom(Zlib.Pack(MapFiles.Write(land))) };
        visitor.Tell(
            (ServerMessageID.ServerEnterRoomRsp, room),
            (ServerMessageID.ServerUnlockMapList, new Server_UnlockMapList { Unlockmaplist = { 421 } }));
        visitor.AwaitRoom("yard");
        visitor.AssertHears();
        LookAlong(0);
        return visitor;
    }

    static void LookAlong(float yaw) => GameApp.Instance.LevelManager!.CameraCtrl!.CameraTargetRotation = yaw;

    static GROUND[] Grounds() => [.. Map.WorldMapManager.worldGen!.GetTileInfo()!.Cast<TileInfo>().Select(tile => tile.value)];
}
