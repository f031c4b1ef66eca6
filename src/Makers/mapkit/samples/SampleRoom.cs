using System.Numerics;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>What a style of rooms has to say, with nothing to be seen: the beginning of a new one.</summary>
[TypeTree("Sample", "English"), TypeTree("样例", "Chinese")]
public sealed class SampleRoom : DungeonRoom
{
    public override float Width => 16;

    public override SceneObject? ShowRoom() => null;

    public override SceneObject? ShowTerrain() => null;

    public override SceneObject ShowDoor(DirType dir, Vector3 dirOffset) => new($"Door {dir}");
}
