/*
 * Tests how a map's tiles become ground layers, roads, shore pieces, webs and waves. Most tests
 * open a small scene inside FreshClient.Run, reach the live map through Map, change it through its
 * painter or map object, and then compare sprites, meshes or pixels with the state before. The
 * helpers at the end turn drawn objects into values that can be compared. Picture comparisons need
 * still waves, so these tests set the frame rate to unlimited before the first picture.
 */
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tests;
using Play.Scenes;

namespace Game.Tests;

public sealed class PainterTests
{
    const int RockLayer = (int)GROUND.ROCKY;
    const int GrassLayer = (int)GROUND.GRASS;

    /// <summary>
    /// Looked up again at each use, because entering a level replaces the map. It throws if no
    /// level with a map is open.
    /// </summary>
    static WorldMapManager Map => GameApp.Instance.LevelManager!.WorldMap!.WorldMapManager;

    [Fact]
    public void GroundEdges_ReachIntoNeighbouringTiles() => FreshClient.Run(static () =>
    {
        new Islet().Open();

        // Piece 1 fills the tiles of the rock, from 0 to 2. The tiles around them contain its edges. The pieces are numbered as in
        // GroundPieces, but 17 is skipped.
        Assert.Equal("01", Piece(RockLayer, 0, 0));
        // Tiles are counted from the middle of the map here, so the rock's neighbours are at -1
        // and 3. A tile at a side and a tile at a corner have different pieces.
        Assert.Equal("05", Piece(RockLayer, -1, 1));
        Assert.Equal("02", Piece(RockLayer, 3, 1));
        Assert.Equal("09", Piece(RockLayer, 1, 3));
        Assert.Equal("19", Piece(RockLayer, -1, -1));
        Assert.Equal("25", Piece(RockLayer, 3, 3));
        // An edge reaches one tile outwards, so the second tile has no sprite in this layer.
        Assert.Null(Piece(RockLayer, -2, 0));
        // The grass is 16 tiles wide, from -8 to 7, so its edge is at -9.
        Assert.Equal("05", Piece(GrassLayer, -9, -5));
    });

    [Fact]
    public void ChangedTile_CanBeRestored() => FreshClient.Run(static () => PictureCheck.Offscreen(320, 180, static () =>
    {
        new Islet().Open();

        // Waves don't move while the frame rate is unlimited.
        Screen.TargetFrameRate = 0;
        byte[] before = PictureCheck.TakePicture(2).Pixels;
        // UpdateTile counts from the map's corner. The map has 24 tiles of 4 units to each side
        // and begins at -48, so tile (6, 7) has its middle at (-22, -18), where the next line
        // looks.
        Set(GROUND.ROCKY);
        Assert.Equal(GROUND.ROCKY, Map.GetGroundUnderFeet(new Vector3(-22, 0, -18)));
        // The change must be visible before the tile is restored, or the last check would pass
        // even if nothing was ever drawn.
        Assert.InRange(ChangeSince(before), 50, 255);
        Set(GROUND.GRASS);
        // Differences of up to 2 of 255 are accepted as rounding.
        Assert.InRange(ChangeSince(before), 0, 2);

        static void Set(GROUND ground) => GameApp.Instance.LevelManager!.WorldMap!.UpdateTile(6, 7, ground, remove: false);
    }));

    /// <summary>The authoring tools combine the meshes of all roads.</summary>
    [Fact]
    public void CombinedRoads_LookTheSame() => FreshClient.Run(static () => PictureCheck.Offscreen(320, 180, static () =>
    {
        new Islet().Open();
        Screen.TargetFrameRate = 0;
        byte[] before = PictureCheck.TakePicture(2).Pixels;
        Map.worldPainter!.mapRoad!.CombineMeshes();
        Assert.InRange(ChangeSince(before), 0, 2);
        // Hiding the roads must change the picture. This proves that they were in view, so the
        // comparison above did cover them.
        World.Find("Roads")!.Active = false;
        Assert.InRange(ChangeSince(before), 50, 255);
    }));

    [Fact]
    public void SpiderWebs_CoverOnlyLand() => FreshClient.Run(static () =>
    {
        new Islet().Open();
        var position = new Vector3(-18, 0, -18);
        var cell = Map.ConvertWorldToCell(position);
        var painter = Map.worldPainter!;
        Assert.False(Map.OnWeb(position));
        painter.DrawSingleTile(cell.x, cell.y, GROUND.WEB, remove: false);
        Assert.True(Map.OnWeb(position));
        // The web fills only its own tile: 4 units further is the next one.
        Assert.False(Map.OnWeb(position + new Vector3(4, 0, 0)));
        // This removes the land under the web, and the web disappears with it.
        painter.DrawSingleTile(cell.x, cell.y, GROUND.GRASS, remove: true);
        Assert.False(Map.OnWeb(position));
        painter.DrawSingleTile(cell.x, cell.y, GROUND.WEB, remove: false);
        // Without land, drawing a web has no effect.
        Assert.False(Map.OnWeb(position));
    });

    [Fact]
    public void Shore_FacesTheWater() => FreshClient.Run(static () =>
    {
        new Islet().Open();
        var painter = Map.worldPainter!;
        painter.FallOffUpdate(new Vector3(-2, 0, -2));
        var shore = Shore();
        // The island is 16 tiles wide, and its outermost ring has 4 * 16 - 4 = 60 tiles.
        Assert.Equal(60, shore.Count);
        Assert.All(shore, static piece => Assert.Equal(Outwards(piece.Place), piece.Face));

        // Moving to the next tile and back must give the same pieces in the same order, because
        // the lists are compared element by element.
        painter.FallOffUpdate(new Vector3(2, 0, -2));
        painter.FallOffUpdate(new Vector3(-2, 0, -2));
        Assert.Equal(shore, Shore());
    });

    [Fact]
    public void Chunk_IsPaintedOnce() => FreshClient.Run(static () =>
    {
        new Noon().Open();
        GameLoop.Step(); // Paints the images that were loaded last.
        var grass = Map.worldPainter!.tilemaps[Map.worldPainter.GroundToTilemap[GrassLayer]];
        var mesh = grass.grid!.meshRenderer.Mesh!;
        // The version shows whether the mesh was written again. It must stay the same while the
        // camera rests.
        int version = mesh.Version;
        GameLoop.Step();
        GameLoop.Step();
        Assert.Equal(version, mesh.Version);

        // Only the grounds in view are loaded.
        var loaded = Map.worldPainter.tileDict.Keys;
        Assert.DoesNotContain((int)GROUND.MARSH, loaded);
        // The key collection is a live view of the dictionary, so the variable from above also
        // shows grounds that are loaded by this move.
        Go(new Vector3(-240, 0, -144));
        Assert.Contains((int)GROUND.MARSH, loaded);
        Go(Vector3.Zero);

        // The camera moves a few chunks away and back. Painted chunks are never painted again.
        Assert.True(Holds(mesh, new Vector3(-2, 0, -2)));
        // The count grows when new chunks are painted, while the one mesh of the layer holds only
        // what is near the camera.
        int chunks = grass.chunks!.Count;
        Go(new Vector3(-120, 0, 0));
        Assert.False(Holds(mesh, new Vector3(-2, 0, -2)));
        Assert.True(grass.chunks.Count > chunks);
        Go(Vector3.Zero);
        Assert.True(Holds(mesh, new Vector3(-2, 0, -2)));

        static void Go(Vector3 position)
        {
            // Moving the player moves the view. Two frames pass before anything is checked.
            World.Find("player")!.Transform.Position = position;
            GameLoop.Step();
            GameLoop.Step();
        }
    });

    [Fact]
    public void EnlargedMap_KeepsItsLandAndRoads() => FreshClient.Run(static () =>
    {
        const int EastInTheMiddle = 7;
        new Islet().Open();
        var painter = Map.worldPainter!;
        var grid = Map.worldGen!;
        painter.webs![5, 6] = 1;
        var rock = grid.GetTileInfo(12, 12);
        painter.mapRoad!.GenerateRoad([new(10, 0, 10), new(11, 0, 11), new(13, 0, 11)], 1, MapRoadType.Path);
        int points = grid.roads[0].Count;
        (grid.MapWidth, grid.MapHeight) = (34, 30);
        // The map grows by 10 columns and 6 rows. With the east side fixed, all new columns are in
        // the west, and the rows are divided between both sides, so tiles move by (10, 3). The
        // land moves 10 * 4 / 2 = 20 units from the middle of the larger map.
        Assert.Equal(new Vector3(20, 0, 0), painter.ResizeMap(offline: false, EastInTheMiddle));
        // Tile (12, 12) is now (12 + 10, 12 + 3) = (22, 15).
        Assert.Equal((GROUND.ROCKY, rock), (rock.value, grid.GetTileInfo(22, 15)));
        // The web moves from (5, 6) to (15, 9) with its tile. Column 9 is the last new one, and
        // new tiles are impassable.
        Assert.Equal((1, GROUND.IMPASSABLE), (painter.webs[15, 9], grid.GetTileInfo(9, 15).value));

        // A road is split where its points are too far apart. Single points are ignored.
        Assert.Equal([MapRoadType.StoneRoad, MapRoadType.Path], grid.roadType);
        // Road points are counted in tiles and move by (10, 3) too. From (11, 11) to (13, 11) is
        // more than one step, so the third point is separated, and being alone it is dropped.
        Assert.Equal(points, grid.roads[0].Count);
        Assert.Equal([new Vector3(20, 0, 13), new Vector3(21, 0, 14)], grid.roads[1]);
    });

    [Fact]
    public void MissingMapFiles_AreReported() => FreshClient.Run(static () =>
    {
        MapUnits.Start();
        // The configuration names no files, so building the map can't find its images.
        var painter = new WorldMapPainter(new WorldMapGenerator(new WorldMapConfig()), new WorldMapConfig());
        var building = GCore.Instance!.StartRoutine(painter.Init(offline: false));
        Headless.Until(() => building.Done);
        // These calls must not throw, although the painter is incomplete.
        painter.FallOffUpdate(Vector3.Zero);
        painter.ChangeWaterSprite("other.png");
        painter.Destroy();
        string[] errors = Headless.Errors;
        Assert.Contains(errors, static error => error.Contains("The edge of the land"));
        Assert.Contains(errors, static error => error.Contains("The sea floor"));
    });

    [Fact]
    public void Island_LooksAsStored() => FreshClient.Run(static () => PictureCheck.Scene(new Islet()));

    [Fact]
    public void Camp_LooksAsStored() => FreshClient.Run(static () => PictureCheck.Scene(new Meadow()));

    [Fact]
    public void MapWithoutASea_IsSurroundedByWaves() => FreshClient.Run(static () => PictureCheck.Scene(new Plateau()));

    [Fact]
    public void ClosedLevel_LeavesNothingBehind() => FreshClient.Run(static () =>
    {
        new Islet().Open();
        Screen.TargetFrameRate = 0;
        // The first visit gives the number to compare with, as some textures may be kept between
        // levels. Later visits must not add any.
        int textures = Leave();
        for (int i = 0; i < 3; i++)
        {
            Enter();
            Assert.Equal(textures, Leave());
        }

        // Without a map file, a level has a little land.
        GameApp.Instance.GameData.CurLevelData.mapFilePath = "";
        Enter();
        Assert.Equal(GROUND.HOMEREDTREE, Map.GetGroundUnderFeet(Vector3.Zero));

        static void Enter()
        {
            GameApp.Instance.EnterLevel(LevelTypeE.sandBox, completeCB: null);
            Headless.StepUntil(IsPainted);
        }

        // Without the check for at least one layer with chunks, the last condition would be true
        // before anything is painted, since it skips layers without them.
        static bool IsPainted() => GameApp.Instance.LevelManager?.WorldMap?.WorldMapManager.worldPainter is { } painter
            && painter.tilemaps.Any(static layer => layer.chunks != null)
            && painter.tilemaps.All(static layer => layer.chunks == null || layer.atlasReady);

        static int Leave()
        {
            // The root must exist before leaving, or its absence afterwards would prove nothing.
            Assert.NotNull(World.Find("__mapRoot"));
            GameApp.Instance.ExitLevel();

            // Unused render targets are released after a while.
            for (int frame = 0; frame < 130; frame++)
                GameLoop.Step();
            Assert.Null(World.Find("__mapRoot"));
            Assert.Null(World.Find("__TerrainLightMap"));
            return Screen.Gpu.TextureCount;
        }
    });

    /// <summary>The largest change of a pixel.</summary>
    static int ChangeSince(byte[] picture) => PictureCheck.TakePicture(2).Pixels.Zip(picture, static (a, b) => Math.Abs(a - b)).Max();

    /// <summary>
    /// Returns the last two characters of the sprite's name, which are the number of the piece, or
    /// null if the tile is empty in this layer.
    /// </summary>
    static string? Piece(int ground, int x, int y) =>
        Map.worldPainter!.tilemaps[Map.worldPainter.GroundToTilemap[ground]].GetSprite(x, y)?.Name[^2..];

    /// <summary>
    /// Hidden children are spare pieces and don't count. The order is that of the children.
    /// </summary>
    static List<(Vector3 Place, Vector4 Face)> Shore() =>
    [
        .. World.Find("FallOff")!.Transform.Children.Where(static child => child.Object.Active)
            .Select(static child => (child.Position, child.Object.Get<MeshRenderer>()!.Values().GetVector("_FaceVector"))),
    ];

    /// <summary>The island extends 32 units from the middle to each side.</summary>
    static Vector4 Outwards(Vector3 position) =>
        new(position.X < -28 ? -1 : 0, position.X > 28 ? 1 : 0, position.Z < -28 ? -1 : 0, position.Z > 28 ? 1 : 0);

    /// <summary>
    /// Only the first VertexCount vertices belong to the mesh. The corner of a tile is 2.83 units
    /// from its middle, so a distance of 3 finds a tile by its middle.
    /// </summary>
    static bool Holds(Mesh mesh, Vector3 position) =>
        mesh.Vertices.AsSpan(0, mesh.VertexCount).ToArray().Any(vertex => Vector3.Distance(vertex.Position, position) < 3);
}
