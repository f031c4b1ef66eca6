using System.Numerics;
using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>One room of the dungeon.</summary>
public sealed class DungeonRoom(int id, int x, int y)
{
    /// <summary>Players this close to a door can go through it.</summary>
    public const float DoorReach = 3.5f;

    /// <summary>The camp between two floors.</summary>
    public static DungeonRoom Camp { get; } = new(0, 0, 0) { Kind = DungeonRoomKind.Camp, Template = DungeonRules.Camp, IsDone = true };

    /// <summary>The room's id for clients. The entrance has 1.</summary>
    public int Id => id;

    /// <summary>The position on the floor's grid. Y increases upwards.</summary>
    public int X => x;

    public int Y => y;

    /// <summary>How many doors are between the entrance and this room.</summary>
    public int Distance { get; init; }

    public DungeonRoomKind Kind { get; set; }

    /// <summary>The client's template for the room's size and looks.</summary>
    public int Template { get; set; }

    /// <summary>Whether water drips from the ceiling and puddles grow.</summary>
    public bool IsWet => Kind == DungeonRoomKind.Normal && Id % 3 == 0;

    /// <summary>The rooms behind its doors.</summary>
    public Dictionary<Side, DungeonRoom> Neighbours { get; } = [];

    /// <summary>The side with the floor's entrance or exit; null in most rooms.</summary>
    public Side? Gate { get; set; }

    /// <summary>Whether all enemies are dead. The doors are closed until then.</summary>
    public bool IsDone { get; set; }

    public DungeonRoomSize Size => DungeonRules.Instance.Sizes[Template - 1];

    /// <summary>The objective, as numbered in the clients' tables.</summary>
    uint Goal => Kind switch
    {
        DungeonRoomKind.Boss => 2,
        DungeonRoomKind.Shop => 4,
        DungeonRoomKind.Lucky => 5,
        DungeonRoomKind.Normal => 1,
        _ => 3,
    };

    /// <summary>Whether players can go through the door or gate on that side. The entrance only leads in.</summary>
    public bool IsOpen(Side side) => IsDone && (Neighbours.ContainsKey(side) || Gate == side && Kind == DungeonRoomKind.Exit);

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

/// <summary>The types of rooms, as clients number them.</summary>
public enum DungeonRoomKind
{
    Normal,
    Entry,
    Exit,
    Boss,
    Shop,
    Lucky,

    Camp,

    /// <summary>Has a mailbox from which players can send items to themselves.</summary>
    Mail = 9,
}

/// <summary>The sides of a room, as clients number them. Up is away from the camera.</summary>
public enum Side
{
    Up = 1,
    Down,
    Left,
    Right,
}

/// <summary>A room's size in tiles.</summary>
public sealed record DungeonRoomSize(int Width, int Height)
{
    /// <summary>Walls run along the borders of tiles, so the centre of some rooms is half a tile from the world's centre.</summary>
    [JsonIgnore]
    public Vector2 Middle => new(Width % 2 * Terrain.TileSize / 2, Height % 2 * Terrain.TileSize / 2);

    /// <summary>From the centre to the upper right corner.</summary>
    [JsonIgnore]
    public Vector2 Half => new Vector2(Width, Height) * Terrain.TileSize / 2;

    /// <summary>The middle of the wall on that side.</summary>
    public Vector2 DoorAt(Side side) => Middle + side switch
    {
        Side.Up => new Vector2(0, Half.Y),
        Side.Down => new Vector2(0, -Half.Y),
        Side.Left => new Vector2(-Half.X, 0),
        _ => new Vector2(Half.X, 0),
    };

    public bool Contains(int x, int y) => x >= -(Width / 2) && x < Width - Width / 2 && y >= -(Height / 2) && y < Height - Height / 2;
}
