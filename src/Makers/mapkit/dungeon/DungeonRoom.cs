using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

public enum DungeonRoomType
{
    Default = 0,

    /// <summary>The entrance.</summary>
    Pre = 1,
    End = 2,
    Boss = 3,
    Hide = 4,
}

/// <summary>The sides of a room, and the indices of its neighbours.</summary>
public enum DirType
{
    Up = 0,
    Right = 1,
    Down = 2,
    Left = 3,
}

/// <summary>A room of a dungeon. Each style is a subclass that defines the room's appearance.</summary>
public abstract class DungeonRoom : Component
{
    /// <summary>The room's id: its place in the dungeon's list, from 1.</summary>
    public int rlid;

    /// <summary>In the dungeon's grid. The y axis points up.</summary>
    public Vector2 position = new(-1);
    public float size;

    /// <summary>Saved, but not used.</summary>
    public bool isPre;
    public DungeonRoomType roomType;

    /// <summary>The approximate number of rooms between this one and the entrance.</summary>
    public int depth;

    /// <summary>The ids of the neighbours by <see cref="DirType"/>, or 0 if there is none.</summary>
    public int[] neighbours = new int[4];

    /// <summary>The ids of the modules in this room when it was last saved.</summary>
    public int[] modules = [];

    // Exported under these names.
    [ExportClient, ExportServer] public int Id => rlid;
    [ExportClient, ExportServer] public Vector2 Position => position;
    [ExportClient, ExportServer] public float Size => size;
    [ExportClient, ExportServer] public int Depth => depth;
    [ExportClient, ExportServer] public int[] Neighbours => neighbours;
    [ExportClient, ExportServer] public DungeonRoomType RoomType => roomType;
    [ExportClient, ExportServer] public int[] Modules => modules;

    /// <summary>By <see cref="DirType"/>. Empty until the room is shown for the first time.</summary>
    public SceneObject?[] Doors { get; internal set; } = [];

    /// <summary>The side length of the floor in world units. Its centre is the world's origin.</summary>
    public abstract float Width { get; }

    public static int Opposite(int direction) => (direction + 2) % 4;

    /// <summary>Called for rooms that were just generated, but not for loaded ones.</summary>
    public virtual void Init() { }

    /// <summary>Returns a copy that isn't in a scene yet.</summary>
    public virtual DungeonRoom Clone()
    {
        var copy = (DungeonRoom)Activator.CreateInstance(GetType())!;
        SavedObject.Read(SavedObject.Write(this), copy);
        return copy;
    }

    /// <summary>Creates the objects in the room.</summary>
    /// <returns>Null to show nothing of the room.</returns>
    public abstract SceneObject? ShowRoom();

    /// <summary>Creates the ground.</summary>
    public abstract SceneObject? ShowTerrain();

    /// <param name="dirOffset">The offset from the room's centre, for a room of width 1.</param>
    /// <returns>An object with the size of the opening.</returns>
    public abstract SceneObject ShowDoor(DirType dir, Vector3 dirOffset);

    /// <summary>Replaces the id of a neighbour by another room's id.</summary>
    public void ReplaceNeighboursIdx(int srcId, int destId)
    {
        int side = Array.IndexOf(neighbours, srcId);
        if (side >= 0)
            neighbours[side] = destId;
    }

    /// <summary>Swaps the places of two rooms in the dungeon.</summary>
    public void Switch(DungeonRoom target)
    {
        (position, target.position) = (target.position, position);
        (depth, target.depth) = (target.depth, depth);
        (neighbours, target.neighbours) = (target.neighbours, neighbours);
        foreach (var room in ((DungeonMap)GKMapManager.Instance.CurMap!).RoomLst)
        {
            for (int i = 0; i < room.neighbours.Length; i++)
            {
                int id = room.neighbours[i];
                room.neighbours[i] = id == rlid ? target.rlid : id == target.rlid ? rlid : id;
            }
        }
    }
}
