using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

public enum DungeonRoomType
{
    Default = 0,

    /// <summary>Where the player comes in.</summary>
    Pre = 1,
    End = 2,
    Boss = 3,
    Hide = 4,
}

/// <summary>The sides of a room, as its neighbours are listed.</summary>
public enum DirType
{
    Up = 0,
    Right = 1,
    Down = 2,
    Left = 3,
}

/// <summary>One room of a dungeon. Each style of rooms derives from it and says what can be seen.</summary>
public abstract class DungeonRoom : Component
{
    /// <summary>Its place in the dungeon's list, from 1 on.</summary>
    public int rlid;

    /// <summary>Of the dungeon's grid; up is larger.</summary>
    public Vector2 position = new(-1);
    public float size;

    /// <summary>Saved with the others; no rule uses it.</summary>
    public bool isPre;
    public DungeonRoomType roomType;

    /// <summary>How many rooms lie before it, more or less.</summary>
    public int depth;

    /// <summary>The ids of the rooms beside it, by <see cref="DirType"/>; 0 where there is none.</summary>
    public int[] neighbours = new int[4];

    /// <summary>The ids of the modules that stand in it, as of the last saving.</summary>
    public int[] modules = [];

    // As exports name them.
    [ExportClient, ExportServer] public int Id => rlid;
    [ExportClient, ExportServer] public Vector2 Position => position;
    [ExportClient, ExportServer] public float Size => size;
    [ExportClient, ExportServer] public int Depth => depth;
    [ExportClient, ExportServer] public int[] Neighbours => neighbours;
    [ExportClient, ExportServer] public DungeonRoomType RoomType => roomType;
    [ExportClient, ExportServer] public int[] Modules => modules;

    /// <summary>By <see cref="DirType"/>; empty while the room isn't shown.</summary>
    public SceneObject?[] Doors { get; internal set; } = [];

    /// <summary>The edge of its floor, whose middle is the world's, in world units.</summary>
    public abstract float Width { get; }

    public static int Opposite(int direction) => (direction + 2) % 4;

    /// <summary>Chance has just made it. When it is loaded, it keeps what it had.</summary>
    public virtual void Init() { }

    /// <summary>A room that is like this one, but in no scene yet.</summary>
    public virtual DungeonRoom Clone()
    {
        var copy = (DungeonRoom)Activator.CreateInstance(GetType())!;
        SavedObject.Read(SavedObject.Write(this), copy);
        return copy;
    }

    /// <summary>What stands in it.</summary>
    /// <returns>None if nothing of the room shall be shown.</returns>
    public abstract SceneObject? ShowRoom();

    /// <summary>The ground.</summary>
    public abstract SceneObject? ShowTerrain();

    /// <param name="dirOffset">From the room's middle, for a room one unit wide.</param>
    /// <returns>An object as large as the place where the player goes through.</returns>
    public abstract SceneObject ShowDoor(DirType dir, Vector3 dirOffset);

    /// <summary>Has another neighbour in place of one.</summary>
    public void ReplaceNeighboursIdx(int srcId, int destId)
    {
        int side = Array.IndexOf(neighbours, srcId);
        if (side >= 0)
            neighbours[side] = destId;
    }

    /// <summary>Changes places with another room of the map.</summary>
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
