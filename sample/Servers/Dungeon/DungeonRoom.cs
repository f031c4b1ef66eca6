using System.Numerics;
using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>One room of the cellar.</summary>
public sealed class DungeonRoom(int id, int x, int y)
{
    /// <summary>Where players rest between two floors.</summary>
    public static DungeonRoom Camp { get; } = new(0, 0, 0) { Kind = DungeonRoomKind.Camp, Template = DungeonRules.Camp, IsDone = true };

    /// <summary>For clients. The way in is 1.</summary>
    public int Id => id;

    /// <summary>On the grid of its floor; up counts upwards.</summary>
    public int X => x;

    public int Y => y;

    public DungeonRoomKind Kind { get; set; }

    /// <summary>What it looks like, as clients number that.</summary>
    public int Template { get; set; }

    /// <summary>Water drips from the ceiling, and puddles grow.</summary>
    public bool IsWet => Kind == DungeonRoomKind.Normal && Id % 3 == 0;

    /// <summary>What lies behind each of its doors.</summary>
    public Dictionary<Side, DungeonRoom> Neighbours { get; } = [];

    /// <summary>The way into the floor, or out of it; none in most rooms.</summary>
    public Side? Gate { get; set; }

    /// <summary>There is nothing left to do. Doors are closed until then.</summary>
    public bool IsDone { get; set; }

    public DungeonRoomSize Size => DungeonRules.Instance.Sizes[Template - 1];

    /// <summary>What is to be done there, as clients' tables have it.</summary>
    uint Goal => Kind switch
    {
        DungeonRoomKind.Boss => 2,
        DungeonRoomKind.Shop => 4,
        DungeonRoomKind.Lucky => 5,
        DungeonRoomKind.Normal => 1,
        _ => 3,
    };

    public rogueLike_room Describe() => new()
    {
        Roomid = (uint)Id, Posx = X, Posy = Y, Mapid = (uint)Template, Roomtype = (uint)Kind, Aimid = Goal, Roomfinish = IsDone,
        Doorup = DoorAt(Side.Up), Doordown = DoorAt(Side.Down), Doorleft = DoorAt(Side.Left), Doorright = DoorAt(Side.Right),
    };

    uint DoorAt(Side side)
    {
        const int door = 1;
        const int gate = 2;
        return Gate == side ? gate : Neighbours.ContainsKey(side) ? door : 0u;
    }
}

/// <summary>As clients number the kinds of rooms.</summary>
public enum DungeonRoomKind
{
    Normal,
    Entry,
    Exit,
    Boss,
    Shop,
    Lucky,

    /// <summary>Clients have another word for it.</summary>
    Camp,

    /// <summary>A box stands there from which a worm fetches what players post.</summary>
    Mail = 9,
}

/// <summary>As clients number the sides of a room. Up is away from who looks at it.</summary>
public enum Side
{
    Up = 1,
    Down,
    Left,
    Right,
}

/// <summary>How many tiles lie side by side in a room.</summary>
public sealed record DungeonRoomSize(int Width, int Height)
{
    /// <summary>Borders lie on those of tiles, so that the middle of some rooms is half a tile beside the world's.</summary>
    [JsonIgnore]
    public Vector2 Middle => new(Width % 2 * Terrain.TileSize / 2, Height % 2 * Terrain.TileSize / 2);

    /// <summary>From the middle to the upper right corner.</summary>
    [JsonIgnore]
    public Vector2 Half => new Vector2(Width, Height) * Terrain.TileSize / 2;

    /// <summary>The middle of a side's border.</summary>
    public Vector2 DoorAt(Side side) => Middle + side switch
    {
        Side.Up => new Vector2(0, Half.Y),
        Side.Down => new Vector2(0, -Half.Y),
        Side.Left => new Vector2(-Half.X, 0),
        _ => new Vector2(Half.X, 0),
    };

    public bool Contains(int x, int y) => x >= -(Width / 2) && x < Width - Width / 2 && y >= -(Height / 2) && y < Height - Height / 2;
}
