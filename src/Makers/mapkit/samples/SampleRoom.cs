/*
 * Defines a room style that shows neither room nor terrain and creates only a named, empty object
 * for each door.
 */
using System.Numerics;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>An invisible room: copy it to write a new style.</summary>
[TypeTree("Sample", "English"), TypeTree("样例", "Chinese")]
[Description("这是一个房间样式模板", "Chinese"), Description("This is a room style template", "English")]
public sealed class SampleRoom : DungeonRoom
{
    public override float Width => 16;

    public override SceneObject? ShowRoom() => null;

    public override SceneObject? ShowTerrain() => null;

    /// <summary>
    /// Sets no position. PlainRoom shows how to get one from dirOffset and Width.
    /// </summary>
    public override SceneObject ShowDoor(DirType dir, Vector3 dirOffset) => new($"Door {dir}");
}
