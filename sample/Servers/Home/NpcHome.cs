using System.Numerics;

namespace Servers;

/// <summary>Somebody of the land is at home, and everybody may look in.</summary>
sealed class NpcHome : Creatures
{
    /// <summary>By the number of each, as <see cref="Npc"/>.</summary>
    static readonly Dictionary<int, HostRecord> hosts = Json.Table<Dictionary<int, HostRecord>>("npchomes");

    readonly Structures structures;
    readonly HostRecord host;

    public NpcHome(Room room, Structures structures) : base(room)
    {
        this.structures = structures;
        host = hosts[int.Parse(room.Id.AsSpan(room.Id.IndexOf(' ') + 1))];
    }

    public static bool Exists(ulong id) => id < int.MaxValue && hosts.ContainsKey((int)id);

    public override void Enter(Player player)
    {
        if (All.Count > 0)
            return;
        Spawn([new Creature(Wildlife.KindOf(host.Is), new Vector2(host.X, host.Y), host.Turn)]);
        if (structures.All.Count > 0)
            return;
        foreach (var one in host.Furniture)
            structures.Add(StructureRecord.At(one.Is, new Vector2(one.X, one.Y)));
    }

    /// <param name="Is">Among the creatures.</param>
    sealed record HostRecord(string Is, float X, float Y, int Turn, FurniturePiece[] Furniture);
}
