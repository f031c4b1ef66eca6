/*
 * Checks the ground maps of the map tool: mazes, the drawing of tiles, configuration files that
 * add or change grounds, and the saving and loading of maps and their objects. Each test runs
 * inside FreshClient.Run, and those that need a ready-made map get it from CreateMap, which also
 * starts the client. A map is first generated, then shown, and its images can be inspected once
 * IsShown is true. DescribeImages turns the visible layers into text for comparisons, and Tuft is
 * a tiny map whose tiles are known in advance. Configuration files are written after the client
 * has started but before the map that uses them is created.
 */
using System.Numerics;
using System.Text;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using GKMap;

namespace Game.Tests;

public sealed class BigWorldTests
{
    [Fact]
    public void MazePassages_AreConnectedByExactlyOnePath() => FreshClient.Run(static () =>
    {
        const int Size = 30;
        for (int seed = 1; seed <= 100; seed++)
        {
            Dice.Seed(seed);
            // The branch setting runs through 0 to 4, so each value is tried with twenty seeds.
            var maze = new GKMapMaze(Size, Size, branch: seed % 5);
            int links = 0;
            int places = 0;
            for (int x = 0; x < Size; x++)
            {
                for (int y = 0; y < Size; y++)
                {
                    if (!maze.IsPassage(x, y))
                        continue;
                    places++;
                    // Looking just at the next column and the next row counts each link between
                    // two passages once. At the last index this asks for position 30, outside the
                    // maze, which must not count as a passage.
                    links += (maze.IsPassage(x + 1, y) ? 1 : 0) + (maze.IsPassage(x, y + 1) ? 1 : 0);
                }
            }
            // For a size of 30, between 30 and 480 places are accepted, which rules out an almost
            // empty maze as well as one without walls.
            Assert.InRange(places, Size, Size * Size / 2 + Size);
            // A connected graph with n places and n - 1 links has no cycles, so two places are
            // joined by exactly one path. The next line supplies the other half of the proof, that
            // the places are connected.
            Assert.Equal(places - 1, links);
            Assert.Equal(places, CountReachable(maze, Size / 2, Size / 2));
        }
    });

    [Fact]
    public void ChangedTiles_LookLikeARepaintedMap() => FreshClient.Run(static () =>
    {
        var map = CreateMap();
        map.Generate();
        map.ShowMap();
        Headless.Until(() => map.IsShown);
        GROUND[] grounds = [GROUND.GRASS, GROUND.DIRT, GROUND.ROCKY, GROUND.OCEAN_COASTAL];
        // Tiles are 4 units wide, so positions from -60 to 59 fall into the cells -15 to 14, well
        // inside the area that DescribeImages covers.
        for (int i = 0; i < 200; i++)
            map.DrawSingleTile(new Vector3(Dice.Range(-60, 60), 0, Dice.Range(-60, 60)), grounds[Dice.Range(0, grounds.Length)]);
        // These images result from 200 single changes. Painting the whole map again must give the
        // same ones, otherwise a single change left a wrong edge at a neighbouring tile.
        string changed = DescribeImages();
        map.ShowMap();
        Headless.Until(() => map.IsShown);
        Assert.Equal(changed, DescribeImages());

        // Positions outside the map are ignored, and so is impassable ground.
        map.DrawSingleTile(new Vector3(1000, 0, 0), GROUND.DIRT);
        map.DrawSingleTile(Vector3.Zero, GROUND.IMPASSABLE);
        Assert.Empty(Headless.Errors);

        // So are grounds without images, but the author is told once.
        for (int x = 0; x < 20; x += 4)
            map.DrawSingleTile(new Vector3(x, 0, 0), (GROUND)50);
        // Five tiles were drawn with the unknown ground, but there is one message. The images are
        // also the same as before.
        Assert.Equal("找不到地形50，请检查地形配置", Assert.Single(Headless.Errors));
        Assert.Equal(changed, DescribeImages());
    });

    [Fact]
    public void MapStyle_CanUseItsOwnImages() => FreshClient.Run(static () =>
    {
        // This call is made for starting the client; the map it returns isn't used.
        CreateMap();
        var map = (Tuft)GKMapManager.Instance.MapObj.Add(new Tuft());
        map.Generate();
        map.ShowMap();
        Headless.Until(() => map.IsShown);
        // The middle tile (2, 2) of the map is cell (0, 0) of the layer. The rows below are read
        // from y = 1 down to y = -1, so the expected text looks like the map seen from above, with
        // "-" for a cell without an image.
        var grass = World.Objects.Select(sceneObject => sceneObject.Get<QZTilemap>()).OfType<QZTilemap>()
            .Last(layer => layer.Object.Name == "map_" + GROUND.GRASS && layer.chunks != null);

        // The names of the images: 0 is the full tile, the others are edges.
        Assert.Equal(
            ["- 8 -", "4 0 1", "- 2 -"],
            Enumerable.Range(0, 3).Select(row => string.Join(' ', Enumerable.Range(-1, 3).Select(x => grass.GetSprite(x, 1 - row)?.Name ?? "-"))));
    });

    [Fact]
    public void GroundData_DecidesHowGroundsAreDrawn() => FreshClient.Run(static () =>
    {
        Headless.Start();
        Headless.Until(() => GameApp.bInitialed);
        // The entry lets DIRT use the images of another ground, and its high index puts the layer
        // on top, which the end of the test checks through the sorting order.
        Assert.True(FileHelper.Write("Data/Configs/GROUND_DATA.json",
            """[{"index": 300, "id": "DIRT", "spriteCount": 1, "tilePath": "rocky", "material": {"id": "TerrainShaderRoad.mat"}}]"""u8));
        var map = (Tuft)GKMapManager.Instance.MapObj.Add(new Tuft());
        map.Generate();
        map.ShowMap();
        Headless.Until(() => map.IsShown);

        // In the map of Tuft, one of these tiles is impassable, and the other has an unknown ground.
        foreach (float x in (float[])[-6, -2])
        {
            // In a map of five tiles, index 0 lies at (0 - 2 + 0.5) * 4 = -6 and index 1 at -2.
            // These are the tiles (0, 0) and (1, 0) of Tuft.
            map.DrawSingleTile(new Vector3(x, 0, -6), GROUND.DIRT);
            Assert.Equal(GROUND.DIRT, map.GetGround(new Vector3(x, 0, -6)));
        }
        var layers = World.Objects.Select(sceneObject => sceneObject.Get<QZTilemap>()).OfType<QZTilemap>().ToList();
        var dirt = layers.Last(layer => layer.Object.Name == "map_" + GROUND.DIRT);
        // The two changed tiles are the cells -2 and -1 in row -2. The cell next to them has no
        // image, so no edge is drawn there.
        Assert.Equal("rocky_01 rocky_01 -", string.Join(' ', Enumerable.Range(-2, 3).Select(x => dirt.GetSprite(x, -2)?.Name ?? "-")));
        Assert.Equal(layers.Max(layer => layer.Object.Get<MeshRenderer>()!.SortingOrder), dirt.Object.Get<MeshRenderer>()!.SortingOrder);
    });

    [Fact]
    public void LargerMap_CanHaveWebsEverywhere() => FreshClient.Run(static () =>
    {
        Headless.Start();
        Headless.Until(() => GameApp.bInitialed);
        Assert.True(FileHelper.Write("Data/Configs/GROUND.json",
            Encoding.UTF8.GetBytes($$"""[{"index": 6, "id": "GRASS"}, {"index": {{(int)GROUND.WEB}}, "id": "WEB"}]""")));
        var map = CreateMap();
        map.Generate();
        map.ShowMap();
        Headless.Until(() => map.IsShown);
        map.binaryMap = "map/1000/save/valley.bytes";
        // The file is loaded while another map is already shown, so the layers have to adapt to
        // the new size before the loop draws on them.
        Assert.True(map.LoadFromFile());
        // This draws 100 tiles along the diagonal, two cells apart. Nothing is compared
        // afterwards: the test is that none of the calls throws.
        for (int x = -400; x < 400; x += 8)
            map.DrawSingleTile(new Vector3(x, 0, x), GROUND.WEB);
    });

    [Fact]
    public void SavedMap_CanBeLoadedByTheGame() => FreshClient.Run(static () =>
    {
        var map = CreateMap();
        map.binaryMap = "map/1000/save/islet.bytes";
        Assert.True(map.LoadFromFile());
        map.binaryMap = "Maps/Own.bytes";
        Assert.True(map.SaveToFile());
        byte[] saved = FileHelper.Read(map.binaryMap)!;
        // Loading and saving must reproduce the file byte for byte.
        Assert.Equal(FileHelper.Read("map/1000/save/islet.bytes"), saved);

        // The map doesn't change if the file is damaged or missing.
        Assert.True(FileHelper.Write("Maps/Cut.bytes", saved.AsSpan(0, 100)));
        // The three names stand for a file that was cut off, one that doesn't exist, and a path
        // that leads out of the folder. Reading Headless.Errors also empties it, so there is a
        // single message in each round.
        foreach (string bad in (string[])["Maps/Cut.bytes", "Maps/None.bytes", "../Own.bytes"])
        {
            map.binaryMap = bad;
            Assert.False(map.LoadFromFile());
            Assert.Contains("can't be loaded", Assert.Single(Headless.Errors));
            Assert.Equal(GROUND.ROCKY, map.GetGround(Vector3.Zero));
        }
        // The game's own reader gets the bytes that the tool has written, and both have to agree
        // on each tile.
        WorldMapManager.ImportBinaryMap(new MemoryStream(saved));
        var read = GameApp.Instance.GameData.CurLevelData.mapInfo!;
        for (int x = 0; x < read.GetLength(0); x++)
        {
            // This converts an index to the middle of its tile, with the map centred on the
            // origin. In a map of 100 tiles, index 0 gives (0 - 50 + 0.5) * 4 = -198.
            for (int y = 0; y < read.GetLength(1); y++)
                Assert.Equal(read[x, y].value, map.GetGround(new Vector3(x - read.GetLength(0) / 2 + 0.5f, 0, y - read.GetLength(1) / 2 + 0.5f) * 4));
        }
    });

    [Fact]
    public void GroundAddedByAnAuthor_IsSavedWithTheMap() => FreshClient.Run(static () =>
    {
        const GROUND Lava = (GROUND)50; // not one of the game's grounds
        Headless.Start();
        Headless.Until(() => GameApp.bInitialed);
        // The first file makes the number 50 known as a ground, and the second one says which
        // images it has.
        Assert.True(FileHelper.Write("Data/Configs/GROUND.json", """[{"index": 50, "id": "LAVA"}]"""u8));
        Assert.True(FileHelper.Write("Data/Configs/GROUND_DATA.json",
            """[{"index": 50, "id": "LAVA", "spriteCount": 47, "tilePath": "rocky", "material": {"id": "TerrainShaderRoad.mat"}}]"""u8));
        var map = CreateMap();
        map.Generate();
        map.ShowMap();
        Headless.Until(() => map.IsShown);
        map.DrawSingleTile(Vector3.Zero, Lava);
        map.binaryMap = "Maps/Own.bytes";
        Assert.True(map.SaveToFile());
        // Loading replaces the tiles in memory, so the ground checked next really comes from the
        // file.
        Assert.True(map.LoadFromFile());
        Assert.Equal(Lava, map.GetGround(Vector3.Zero));
    });

    [Fact]
    public void ObjectPositionsInMapFiles_CanBeStrings() => FreshClient.Run(static () =>
    {
        CreateMap();
        // A number in a string is accepted. A missing coordinate and one that can't be read both
        // become 0, so the second tree stands at the origin.
        Assert.True(FileHelper.Write("Maps/Things.json", """{"ents": {"tree": [{"x": "12.5", "z": -3}, {"z": "far"}]}}"""u8));
        Assert.Equal([new Vector3(12.5f, 0, -3), Vector3.Zero], MapScenery.Read("Maps/Things.json").Select(entity => entity.Position));
        // A file without "ents" is valid and has no objects.
        Assert.True(FileHelper.Write("Maps/Things.json", "{}"u8));
        Assert.Empty(MapScenery.Read("Maps/Things.json"));
    });

    [Fact]
    public void ObjectInMapFile_LooksLikeItsKindByDefault() => FreshClient.Run(static () =>
    {
        var map = CreateMap();
        Assert.True(FileHelper.Write("Maps/Things.json", """
            {"ents": {"pedlar": [{"x": 1, "z": 2}], "oak": [{"x": 3, "z": 4, "build": "things", "bank": "things", "animname": "oak-2"}]}}
            """u8));
        map.jsonMap = "Maps/Things.json";
        map.Generate();
        map.ShowMap();
        Headless.Until(static () => World.Find("PrefabRoot") != null);
        var figures = World.Find("PrefabRoot")!.Transform.Children.Select(child => child.Object.Get<JAnimRender>()!);
        // The pedlar has no details in the file and gets the default figure and animation, whereas
        // the oak uses the "build" and "animname" given there.
        Assert.Equal(["player idle_loop", "things oak-2"], figures.Select(figure => $"{figure.BuildName} {figure.AnimName}"));
    });

    /// <summary>A tile of grass in the sea. It has edges only at its sides, not at its corners.</summary>
    sealed class Tuft : BigWorldMap
    {
        /// <summary>
        /// A single white pixel is enough, because the tests compare just the names of the sprites.
        /// </summary>
        static readonly Texture picture = Screen.Gpu.CreateTexture(
            1, 1, TextureKind.Color, TextureWrap.Clamp, smooth: false, [255, 255, 255, 255]);

        /// <summary>
        /// Apart from the grass in the middle, two tiles in the first row are special: an
        /// impassable one and one whose ground is unknown. GroundData_DecidesHowGroundsAreDrawn
        /// changes these two.
        /// </summary>
        public override void Generate() => SetGround(5, 5, static (x, y) => (x, y) switch
        {
            (2, 2) => GROUND.GRASS,
            (0, 0) => GROUND.IMPASSABLE,
            (1, 0) => (GROUND)250,
            _ => GROUND.OCEAN_COASTAL,
        });

        /// <summary>
        /// The piece number becomes the name of the sprite, so a test can read from the names which
        /// piece was chosen. For other grounds the result is null, but a configured ground such as
        /// DIRT can still get its images from the configuration.
        /// </summary>
        protected override Sprite? LoadTile(GROUND ground, int piece) =>
            ground == GROUND.GRASS ? new Sprite(picture, picture.Area) { Name = $"{piece}" } : null;

        /// <summary>
        /// A key with exactly one bit set gets 0 and others keep the usual piece. That leaves the
        /// corners around the grass empty.
        /// </summary>
        protected override int GetTargetTile(int x, int y, GROUND ground, int key, int usual) =>
            BitOperations.PopCount((uint)key) == 1 ? 0 : usual;
    }

    static BigWorldMap CreateMap()
    {
        Headless.Start();
        Headless.Until(() => GameApp.bInitialed);
        // Reading the errors empties the list, so messages from the start don't count in the
        // tests.
        _ = Headless.Errors;
        // Seeding comes after the start, so random numbers used until then have no influence on
        // the map.
        Dice.Seed(5);
        return BigWorldMap.CreateBigWorld(GKMapManager.Instance.MapObj, new BigWorldConfig { mapStyle = ".SampleBigWorld" });
    }

    /// <summary>The names of the images that each layer shows, by cell.</summary>
    static string DescribeImages()
    {
        var text = new StringWriter();
        // Layers without chunks are left out, as they have nothing to show.
        foreach (var layer in World.Objects.Select(sceneObject => sceneObject.Get<QZTilemap>()).OfType<QZTilemap>().Where(tilemap => tilemap.chunks != null))
        {
            text.WriteLine(layer.Object.Name);
            // The 35 rows and columns run from -17 to 17. A cell without an image still gets a
            // "-", so a missing image changes the text.
            for (int y = -17; y <= 17; y++)
                text.WriteLine(string.Join(' ', Enumerable.Range(-17, 35).Select(x => layer.GetSprite(x, y)?.Name ?? "-")));
        }
        return text.ToString();
    }

    /// <summary>
    /// Counts the passages that can be reached from a tile by a breadth-first search. The first
    /// tile is counted without a check, so it has to be a passage itself.
    /// </summary>
    static int CountReachable(GKMapMaze maze, int fromX, int fromY)
    {
        var found = new HashSet<(int X, int Y)> { (fromX, fromY) };
        var open = new Queue<(int X, int Y)>(found);
        while (open.TryDequeue(out var tile))
        {
            foreach (var next in ((int X, int Y)[])[(tile.X + 1, tile.Y), (tile.X - 1, tile.Y), (tile.X, tile.Y + 1), (tile.X, tile.Y - 1)])
            {
                // Adding a tile to the set as soon as it is seen keeps it from entering the queue
                // twice, so the search also ends in a maze with cycles.
                if (maze.IsPassage(next.X, next.Y) && found.Add(next))
                    open.Enqueue(next);
            }
        }
        return found.Count;
    }
}
