using System.Numerics;

namespace Game.Tests;

/// <summary>Walls of air and named points on a real map, as its file places them.</summary>
public sealed class LayoutTests
{
    const string Layout = """
        { "ents": {
          "airwall": [
            { "x": 4, "z": 0, "type": "NPC", "npc_name": "airwall", "npc_id": "gate" },
            { "x": 6, "z": 0, "type": "NPC", "npc_name": "airwall", "npc_id": "gate" },
            { "x": 0, "z": 8, "type": "NPC", "npc_name": "airwall", "npc_id": "12" }
          ],
          "stone": [{ "x": 2, "z": 2, "type": "NPC", "npc_name": "virtualpoint", "npc_id": "well" }]
        } }
        """;

    [Fact]
    public void WallsOfAirStandUntilToldOtherwise() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var level = (LevelManager)GameApp.Instance.LevelManager!;
        var layout = level.StaticLayoutManager;
        GameApp.Instance.GameData.StaticPrefabsData.colliderRadius["airwall"] = 1;
        WorldMapManager.ImportJSONPrefab(Layout);
        Assert.Equal((true, true, true), (IsBlocked(4, 0), IsBlocked(6, 0), IsBlocked(0, 8)));
        Assert.False(IsBlocked(2, 2));
        Assert.Equal(new Vector3(2, 0, 2), layout.GetVPointByID("well")!.Skin!.Position);

        layout.SetAirWallState("gate", false);
        layout.SetAirWallState("nowhere", false);
        Assert.Equal((false, false, true), (IsBlocked(4, 0), IsBlocked(6, 0), IsBlocked(0, 8)));
        Assert.Equal((false, true), (layout.GetAirWallState("gate"), layout.GetAirWallState("nowhere")));

        // Read again, everything is there once, and the gate stays open. What others have added isn't the file's.
        layout.AddStaticConfig(new() { UserObjId = 900, Prefab = "stone", Prop = new() { ObjId = 900 } }, "story", "virtualpoint");
        level.ClearStaticPrefabs();
        Assert.Null(layout.GetVPointByID("well"));
        Assert.False(IsBlocked(0, 8));
        WorldMapManager.ImportJSONPrefab(Layout);
        Assert.Equal(2, layout.staticAirWallMap["gate"].Count);
        Assert.Equal((false, true), (IsBlocked(4, 0), IsBlocked(0, 8)));
        Assert.NotNull(layout.GetVPointByID("story"));
        layout.RemoveStaticConfig("12", "airwall");
        layout.RemoveStaticConfig("story", "virtualpoint");
        Assert.False(IsBlocked(0, 8));
        Assert.Null(layout.GetVPointByID("story"));
    });

    static bool IsBlocked(float x, float z)
    {
        Headless.Frame();
        return !GameApp.Instance.LevelManager!.WorldMap!.WorldMapManager.mapColliders!.IsPassable(new Vector3(x, 0, z));
    }
}
