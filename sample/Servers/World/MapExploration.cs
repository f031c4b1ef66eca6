using System.Collections;
using System.Numerics;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>The explored part of each player's map, and the marks that players put on it.</summary>
sealed class MapExploration(Room room, NearbyPlayers nearbyPlayers) : RoomSystem
{
    /// <summary>The type of players' marks on the client's map.</summary>
    const int Mark = 2;

    readonly IntervalTimer timer = new(0.5);

    public override void Start()
    {
        room.On(ClientMessageID.ClientSetFlagIcon, Client_Set_Flag_Icon.Parser, SetMark);
        room.On(ClientMessageID.ClientNotifyIconDisappear, Client_Notify_Icon_Disappear.Parser, RemoveMarks);
    }

    /// <summary>The width of the map in tiles.</summary>
    int Side => (int)(room.HalfSize * 2 / Terrain.TileSize);

    /// <summary>Players have a map of each room.</summary>
    MapRecord MapOf(Player player) => player.Role.Part<MapRecord>(room.Id == Realm.FirstRoom ? "map" : $"map of {room.Id}");

    public override void Leave(Player player) => Explore(player);

    public override void Enter(Player player)
    {
        Explore(player);
        var map = MapOf(player);
        player.Send(ServerMessageID.ServerMiniMapIconCover, new Server_MiniMap_Icon_Cover { CoverList = Pack(map.Tiles) });
        if (map.Marks.Count > 0)
            player.Send(ServerMessageID.ServerNotifyIconAppear, new Server_Notify_Icon_Appear { Icon = { map.Marks.Select(Describe) } });
    }

    public override void Tick(double seconds)
    {
        if (!timer.IsDue(seconds))
            return;
        room.ForEach(room.Players, Explore);
    }

    /// <summary>Adds the player's tile to the maps of the player and of all friends and team members in this room.</summary>
    void Explore(Player player)
    {
        int side = Side;
        var position = player.PositionAt(room.Now) / Terrain.TileSize;
        int tile = (int)MathF.Floor(position.X) + side / 2 + ((int)MathF.Floor(position.Y) + side / 2) * side;
        if (tile < 0 || tile >= side * side)
            return;
        foreach (var explorer in nearbyPlayers.CompanionsOf(player).Append(player))
            MapOf(explorer).Tiles.Add(tile);
    }

    void SetMark(Player player, Client_Set_Flag_Icon message)
    {
        var map = MapOf(player);
        var position = new Vector2(message.X, message.Z);
        if (!room.Contains(position))
            return;
        var mark = new MarkRecord(map.Marks.Select(other => other.Number).DefaultIfEmpty().Max() + 1, message.X, message.Z);
        map.Marks.Add(mark);
        player.Send(ServerMessageID.ServerNotifyIconAppear, new Server_Notify_Icon_Appear { Icon = { Describe(mark) } });
        player.Save();
    }

    void RemoveMarks(Player player, Client_Notify_Icon_Disappear message)
    {
        var marks = MapOf(player).Marks;
        foreach (var icon in message.Icon)
        {
            if (icon.Icontype == Mark && marks.RemoveAll(mark => mark.Number == icon.Id) > 0)
                player.Send(ServerMessageID.ServerNotifyIconDisappear, new Server_Notify_Icon_Disappear { Icon = { icon } });
        }
        player.Save();
    }

    static IconInfo Describe(MarkRecord mark) =>
        new() { Icontype = Mark, Id = mark.Number, X = (int)(mark.X * 100), Z = (int)(mark.Z * 100) };

    /// <summary>Writes one bit for each tile except tile 0. The client expects tile 1 first, and ignores the last byte.</summary>
    ByteString Pack(HashSet<int> tiles)
    {
        int side = Side;
        var bits = new BitArray(side * side + 8);
        foreach (int tile in tiles)
        {
            if (tile > 0 && tile <= side * side)
                bits[tile - 1] = true;
        }
        byte[] bytes = new byte[bits.Length / 8 + 1];
        bits.CopyTo(bytes, 0);
        return Zlib.Pack(bytes);
    }

    /// <param name="X">In units.</param>
    sealed record MarkRecord(int Number, float X, float Z);

    sealed class MapRecord
    {
        /// <summary>The explored tiles, counted in rows from the corner of the map.</summary>
        public HashSet<int> Tiles { get; init; } = [];

        public List<MarkRecord> Marks { get; init; } = [];
    }
}
