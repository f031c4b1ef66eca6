using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace Play.Scenes;

/// <summary>
/// Units with debug views of their size and their clickable area. The log shows which way a unit would face to
/// look at a moving object, and which units are in a rectangle that the tester draws with the pointer.
/// </summary>
public sealed class UnitProbe : LevelScene
{
    Transform walker = null!;

    protected override string Map => "valley";

    protected override void Furnish(WorldMapManager map)
    {
        GameApp.Instance.GameData.Self.SelfUserId = 1;
        string[] figures = ["player", "bramblehog", "mossback", "villager"];
        for (int i = 0; i < figures.Length; i++)
        {
            Crowd.AddUnit(i + 1, figures[i], new Vector3(3 * (i % 2), 0, 3 * (i / 2)), direction: i, "idle_loop");
            var data = GameApp.Instance.UnitManager.UnitLst[i].Data!;
            (data.PhysicsRange, data.Prefab) = (0.6f, figures[i]);
        }
        var probe = new SceneObject("Probe");
        probe.Add<DebugArea>();
        probe.Add<ClickAreaDebugView>().ShowClickArea = true;
        probe.Add<GKCameraView>();
        probe.Add<GKSelectObjects>().characters = [.. GameApp.Instance.UnitManager.UnitLst.Select(unit => unit.Skin!.SkinObj!)];
        var name = probe.Add<NameHeightBehaviour>();
        (name.UnitObjId, name.Height) = (1, 7);
        walker = new SceneObject("Walker").Transform;
        probe.Add<RotationTest>().Follower = walker;
    }

    /// <summary>Moves the walker by an eighth of the circle each second.</summary>
    protected override void Draw()
    {
        var (sin, cos) = MathF.SinCos((int)Clock.GameTime * MathF.PI / 4);
        walker?.Position = new Vector3(cos, 0, sin) * 5;
    }
}
