/*
 * Passes the server's messages about icons, explored tiles and team members on to the minimap of
 * the current level. The handlers look the map up anew for each message through MiniMap or
 * TeamMap, and without a map they do nothing, except that MiniMapManager still receives the
 * world's entities. The cover message carries two separately compressed parts, a bit field and
 * JSON, and either may be empty without holding up the other.
 */
using System.Text.Json.Nodes;
using Minimap;
using Tovrin;

namespace Game;

/// <summary>The server's messages about the minimap.</summary>
public sealed partial class GTovrinProtocolImpl
{
    static MiniMapGenerator? MiniMap => GameApp.Instance.LevelManager?.WorldMap?.MiniMap;

    /// <summary>The minimap for the icons of team members. Null at home, where there are no teams.</summary>
    static MiniMapGenerator? TeamMap => GameApp.Instance.LevelManager is { LevelType: not LevelTypeE.home } ? MiniMap : null;

    protected override void ON_Server_WorldEntsInfo_Ntf(Server_WorldEntsInfo_Ntf message)
    {
        MiniMapManager.OnServer_WorldEntsInfo_Ntf(message);

        // While the map is still loading, its size is 0. It adds these icons itself when it has loaded.
        if (MiniMap is { Side: > 0 } map)
            map.AddStaticIcons();
    }

    protected override void ON_Server_Notify_Icon_Appear(Server_Notify_Icon_Appear message)
    {
        foreach (var icon in message.Icon)
            MiniMap?.AddItemToList(icon);
    }

    protected override void ON_Server_Notify_Icon_Disappear(Server_Notify_Icon_Disappear message)
    {
        foreach (var icon in message.Icon)
            MiniMap?.DeleteItemFromList(icon);
    }

    protected override void ON_Server_Movable_Icon(Server_Movable_Icon message)
    {
        foreach (var moved in message.Data)
            MiniMap?.UpdateItemFromList(moved.Oldx, moved.Oldz, moved.Icon);
    }

    protected override void ON_Server_MiniMap_Icon_Cover(Server_MiniMap_Icon_Cover message)
    {
        if (MiniMap is not { } map)
            return;
        byte[] cover = DBResourceSys.Decompress(message.CoverList.ToByteArray());
        if (cover.Length > 0)
            map.SetMiniMapCoverList(ReadCover(cover));
        byte[] icons = DBResourceSys.Decompress(message.IconList.ToByteArray());
        if (icons.Length == 0)
            return;
        // JSON without an "icon_list" gives an empty list, which still goes to the map. A missing
        // coordinate becomes 0 and a missing name becomes empty text.
        var iconData = JsonNode.Parse(icons)?["icon_list"]?.AsArray() ?? [];
        map.SetMiniMapIconList([.. iconData.Select(static icon => new IconInfo
        {
            X = (int?)icon?["x"] ?? 0, Z = (int?)icon?["z"] ?? 0, Iconname = (string?)icon?["iconname"] ?? "",
        })]);
    }

    protected override void ON_Server_Instance_Team_Member_Position_Ntf(Server_Instance_Team_Member_Position_Ntf message) =>
        TeamMap?.MovePlayerIcon(message);

    protected override void ON_Server_Instance_Team_Member_Leave_Ntf(Server_Instance_Team_Member_Leave_Ntf message) =>
        TeamMap?.OnPlayerStateChange(message.Memberid, onLine: false);

    protected override void ON_Server_Instance_Team_Kick_Member_Ntf(Server_Instance_Team_Kick_Member_Ntf message) =>
        MiniMap?.OnPlayerStateChange(message.Memberid, onLine: false);

    /// <summary>The first bit is for tile 1, because the server counts from 1. The last byte is unused.</summary>
    static bool[] ReadCover(byte[] bits)
    {
        // Needs at least one byte, which the caller checks. Entry 0 stays false because no tile
        // has that number. With 3 bytes there are 16 entries: tile 8 reads the highest bit of byte
        // 0, and tile 9 the lowest bit of byte 1.
        bool[] explored = new bool[8 * (bits.Length - 1)];
        for (int i = 1; i < explored.Length; i++)
            explored[i] = (bits[(i - 1) / 8] >> (i - 1) % 8 & 1) != 0;
        return explored;
    }
}
