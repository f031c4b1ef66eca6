/*
 * Checks small helper functions of the client by calling them directly: path splitting, shuffling,
 * resizing of data arrays, text encryption, search in the scene, ray hits, screen coordinates and
 * script access. The first three tests work on plain values. The others need client or scene state
 * and therefore pass a static lambda to FreshClient.Run, and those that build scene objects call
 * Headless.Prepare before the first one.
 */
using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Scenes;
using GKMap;

namespace Game.Tests;

public sealed class ToolHelperTests
{
    [Fact]
    public void Paths_AreSplitAtFolders()
    {
        Assert.Equal("Assets/Data/x.json", GKFileUtil.GetAssetPath("/home/u/proj/Assets/Data/x.json"));
        // With both flags off, the key "Assets" with what precedes it and the extension ".png" are
        // cut away.
        Assert.Equal("y/z", GKFileUtil.GetPath("Assets", "x/Assets/y/z.png", needKey: false, needSuffix: false));
        // A slash at the end doesn't count as a level, so "a/b/c/" and "a/b/c" both give "a/b".
        // Text without a slash comes back unchanged.
        Assert.Equal(["a/b", "a/b", "abc", ""], new[] { "a/b/c/", "a/b/c", "abc", "" }.Select(GKFileUtil.GetPreviousFolderPath));
    }

    [Fact]
    public void ShuffledElements_NeverKeepTheirPosition()
    {
        for (int count = 0; count < 20; count++)
        {
            var list = Enumerable.Range(0, count).ToList();
            GK.ShuffleByList(list);
            // Sorting must restore 0 to count - 1, which proves that no element was lost or
            // doubled.
            Assert.Equal(Enumerable.Range(0, count), list.Order());
            // A single element has nowhere else to go, so a count of 1 is exempt.
            Assert.All(list, (value, index) => Assert.True(value != index || count == 1));
        }
    }

    [Fact]
    public void ResizedArray_HasAnEntryForEachValue()
    {
        Entry[] entries = [new() { text = "kept" }, new() { text = "kept, too" }, new()];
        // Cuts three entries to two. The ids change from -1 to the positions, while the texts
        // stay.
        GKGameData.ResetDataArray(2, ref entries);
        Assert.Equal([(0, "kept"), (1, "kept, too")], entries.Select(entry => (entry.id, entry.text)));
        // Here the enum sets the length: one entry for each of its three values, with the value
        // stored in type. The array grows from two to three and keeps existing entries.
        GKGameData.ResetDataArray<SpawnConstraint, Entry>(ref entries);
        Assert.Equal([SpawnConstraint.Count, SpawnConstraint.Time, SpawnConstraint.TimeWithMaxCount], entries.Select(entry => entry.type));
        Assert.Equal("kept", entries[0].text);
    }

    [Fact]
    public void EncryptedFile_CanBeReadAgain() => FreshClient.Run(static () =>
    {
        string file = Path.Combine(Folders.Persistent, "text");
        GKBase64.Instance.CreateTextFile(file, "größer", encipher: true);
        Assert.Equal("größer", GKBase64.Instance.LoadTextFile(file, encipher: true));

        // The encrypted text is a block of 16 bytes, which has 24 characters as Base64.
        Assert.Equal(24, GKBase64.Instance.LoadTextFile(file, encipher: false).Length);
    });

    [Fact]
    public void ChildObjects_AreFoundByName() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var root = new SceneObject("Root");
        var first = new SceneObject("First", root.Transform);
        var inner = new SceneObject("item", first.Transform);
        var item = new SceneObject("Item", root.Transform);
        // "First" comes before "Item" among the children. The flat search skips its subtree and
        // finds "Item", whereas the recursive one enters it and meets "item" first.
        Assert.Same(item, GK.FindChild(root, "item", ignoreCase: true, recursive: false));
        Assert.Same(inner, GK.FindChild(root, "item", ignoreCase: true, recursive: true));
        Assert.Null(GK.FindChild(root, "item", ignoreCase: false, recursive: false));
        Assert.Equal(("Root/First/item", "null"), (GK.Fullname(inner), GK.Fullname(null)));
    });

    [Fact]
    public void Rays_HitMeshesOrTheGround() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        const int Layer = 3;
        var roof = new SceneObject("Roof") { Layer = Layer };
        roof.Transform.Position = new Vector3(10, 4, 0);
        var mesh = new Mesh();
        mesh.AddQuad(new(new(-1, 0, -1), default), new(new(-1, 0, 1), default), new(new(1, 0, 1), default), new(new(1, 0, -1), default));
        roof.Add<MeshRenderer>().Mesh = mesh;
        // The roof covers x from 9 to 11 at height 4. At 10.5 the ray stops there if the mask
        // contains layer 3; with mask 1 it passes through to the ground at 0, as it does at x = 12
        // beside the roof.
        foreach (var (x, mask, height) in new[] { (10.5f, 1 << Layer, 4f), (10.5f, 1, 0), (12, 1 << Layer, 0) })
            Assert.Equal(new Vector3(x, height, 0), GeometryHelper.GetProjectionPoint(new Vector3(x, 1000, 0), -Vector3.UnitY, mask));
    });

    [Fact]
    public void PointOnTheScreen_IsFoundOnTheGround() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var camera = new SceneObject("Main Camera").Add<Camera>();
        camera.Transform.Position = new Vector3(0, 50, 100);
        camera.Transform.LookAt(Vector3.Zero);
        foreach (bool orthographic in (bool[])[false, true])
        {
            camera.Orthographic = orthographic;
            // The point has y = 0 because the way back from the screen ends on the ground; a
            // higher point wouldn't return to itself.
            var position = new Vector3(3, 0, -4);
            Assert.Equal(0, Vector3.Distance(position, WorldMapManager.ScreenToWorldPos(WorldMapManager.WorldToScreenPos(position))), 0.01f);
        }
    });

    [Fact]
    public void Scripts_CanReadAndChangeTestValues() => FreshClient.Run(static () =>
    {
        TestXluas.Instance.X = 3;
        using var lua = ScriptTypes.NewEnvironment();
        lua.Run("CS.DebugMgr.Instance.UnitObjID = CS.TestXluas.Instance.X + 4");
        Assert.Equal(7u, DebugMgr.Instance.UnitObjID);
    });

    sealed class Entry
    {
        /// <summary>
        /// Neither -1 is an expected result, so the test can tell that the helper has set id and
        /// type.
        /// </summary>
        public int id = -1;
        public SpawnConstraint type = (SpawnConstraint)(-1);
        public string text = "";
    }
}
