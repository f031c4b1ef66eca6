using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Nobody is alone in the cellar: a hare hops along beside each who goes down, and grows braver with the foes he beats.</summary>
sealed class Pets : RoomSystem
{
    const float Near = 2;

    /// <summary>So many foes for each level.</summary>
    const int EnemiesPerLevel = 3;

    static readonly CreatureKind hare = new() { Prefab = "dockhare", Speed = 300, Room = 0, Shadow = 180 };

    readonly Room room;
    readonly Creatures creatures;
    readonly DungeonRunRecord record;
    readonly Dictionary<Player, Creature> all = [];

    /// <summary>By role, what somebody was told last.</summary>
    readonly Dictionary<ulong, int> levels = [];

    public Pets(Room room, Creatures creatures)
    {
        (this.room, this.creatures) = (room, creatures);
        record = room.Record.Part<DungeonRunRecord>("cellar");
    }

    public override IEnumerable<string> Preload() => [hare.Prefab];

    public override void Enter(Player player)
    {
        var pet = new Creature(hare, player.PositionAt(room.Now) + new Vector2(-1, 0), turn: 90);
        all[player] = pet;
        room.Add(pet);
        player.Send(ServerMessageID.ServerCavePetsInfo, new Server_CavePets_Info { Mapid = record.Dungeon });
    }

    public override void Leave(Player player)
    {
        if (all.Remove(player, out var pet))
            room.Remove(pet);
    }

    public override void Tick(double seconds)
    {
        double now = room.Now;
        room.ForEach(all, one =>
        {
            var (player, pet) = one;
            if (pet.Follow(now, player.PositionAt(now), Near, creatures.Terrain))
                pet.SendMovement(now);
            ulong role = player.Role.Card.RoleId;
            int level = record.Fallen.GetValueOrDefault(role) / EnemiesPerLevel;
            if (level == levels.GetValueOrDefault(role))
                return;
            levels[role] = level;
            player.Send(ServerMessageID.ServerCavePetsTaskLevel, new Server_CavePets_TaskLevel { Id = (int)pet.Id, Num = level });
        });
    }
}
