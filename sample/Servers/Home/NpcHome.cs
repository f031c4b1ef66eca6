using System.Numerics;

namespace Servers;

/// <summary>The home of an NPC, which everybody can visit.</summary>
sealed class NpcHome(Room room, Structures structures) : Creatures(room)
{
    /// <summary>By the NPC's id, see <see cref="Npc"/>.</summary>
    static readonly Dictionary<int, HostRecord> npcHomes = Json.Table<Dictionary<int, HostRecord>>("npchomes");

    readonly HostRecord host = npcHomes[int.Parse(room.Id.AsSpan(room.Id.IndexOf(' ') + 1))];

    public static bool Exists(ulong id) => id < int.MaxValue && npcHomes.ContainsKey((int)id);

    public override void Populate()
    {
        Spawn([new Creature(Wildlife.KindOf(host.Is), new Vector2(host.X, host.Y), host.Turn)]);
        if (structures.All.Count > 0)
            return;
        foreach (var piece in host.Furniture)
            structures.Add(StructureRecord.At(piece.Is, new Vector2(piece.X, piece.Y)));
    }

    /// <param name="Is">The kind of creature.</param>
    sealed record HostRecord(string Is, float X, float Y, int Turn, FurniturePiece[] Furniture);
}
