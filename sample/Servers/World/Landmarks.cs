using System.Text.Json;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>The contents of the map: NPCs, resources, bosses, fog, places worth a visit, and the names of areas.</summary>
sealed class Landmarks(Room room) : RoomSystem
{
    /// <summary>The type of bosses' icons on the client's map.</summary>
    const int BossIcon = 6;

    static readonly Dictionary<string, Chart> charts = Json.Table<Dictionary<string, Chart>>("landmarks");

    public override void Enter(Player player)
    {
        if (!charts.TryGetValue(room.Id, out var chart))
            return;
        player.Send(ServerMessageID.ServerWorldEntsInfoNtf, new Server_WorldEntsInfo_Ntf { DWorlddata = Pack(Describe(chart.Gathered)) });
        player.Send(ServerMessageID.ServerMiniMapIconCover, new Server_MiniMap_Icon_Cover
        {
            IconList = Pack(new { icon_list = chart.Signs.Select(Describe) }),
        });
        player.Send(ServerMessageID.ServerNotifyIconAppear, new Server_Notify_Icon_Appear
        {
            Icon = { room.Entities.OfType<Creature>().Where(creature => chart.Bosses.Contains(creature.Kind.Prefab)).Select(IconOf) },
        });
        player.Send(ServerMessageID.ServerPolyTagNtf, new Server_Poly_tag_Ntf
        {
            Area = { chart.Fog.Select(corners => new Poly_Pos { Pos = { corners.Select(Hundredths) } }) },
        });
        player.Send(ServerMessageID.ServerTriggerPositionNtf, new Server_Trigger_Position_Ntf
        {
            Position = { chart.Signs.Where(icon => icon.Nears).Select(icon => new Trigger_Position { X = (int)icon.X, Z = (int)icon.Z }) },
        });
    }

    /// <summary>Lists resources and NPCs by the names that clients use.</summary>
    Dictionary<string, object[]> Describe(string[] gathered) => room.Entities
        .Select(entity => (Entity: entity, Prefab: entity switch
        {
            ResourceNode node when gathered.Contains(node.Kind.Name) => node.Kind.Name,
            Creature creature when Npc.All.GetValueOrDefault(creature.Kind.Prefab) is { IsHidden: false } => creature.Kind.Prefab,
            _ => null,
        }))
        .Where(entity => entity.Prefab != null)
        .GroupBy(entity => entity.Prefab!, entity => Describe(entity.Entity))
        .ToDictionary(kind => kind.Key, kind => kind.ToArray());

    object Describe(Entity entity)
    {
        var position = entity.PositionAt(room.Now);
        return new { id = entity.Id, x = position.X, z = position.Y };
    }

    IconInfo IconOf(Creature boss)
    {
        var position = boss.PositionAt(room.Now);
        return new IconInfo
        {
            Icontype = BossIcon, Id = (int)boss.Id, Iconname = boss.Kind.Prefab, X = Hundredths(position.X), Z = Hundredths(position.Y),
        };
    }

    static object Describe(MapIcon icon) => new { x = Hundredths(icon.X), z = Hundredths(icon.Z), iconname = icon.Name };

    static int Hundredths(float length) => (int)MathF.Round(length * 100);

    static ByteString Pack(object text) => Zlib.Pack(JsonSerializer.SerializeToUtf8Bytes(text));

    /// <param name="Signs">The names of areas, and the icons of places worth a visit.</param>
    /// <param name="Gathered">The kinds of resources on the map.</param>
    /// <param name="Bosses">The prefabs of the creatures that have their own icons on the map.</param>
    /// <param name="Fog">Areas in fog, each as a list of corners: x and z, counterclockwise.</param>
    sealed record Chart(MapIcon[] Signs, string[] Gathered, string[] Bosses, float[][] Fog);

    /// <param name="Name">The client's name for the icon and its text.</param>
    /// <param name="Nears">Whether clients notify players who come near.</param>
    sealed record MapIcon(string Name, float X, float Z, bool Nears = false);
}
