/*
 * Keeps one creature per player: Enter adds it, Leave removes it, and Tick moves it and works out
 * its level. Levels come from the kill counts in the room's record, which are only read here, and
 * the last announced level is stored beside them by role id.
 */
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Gives each player in the dungeon a hare that follows them, and levels up when they have killed enough enemies.</summary>
sealed class Pets(Room room, Creatures creatures) : RoomSystem
{
    const float FollowDistance = 2;

    const int EnemiesPerLevel = 3;

    static readonly CreatureKind hare = new() { Prefab = "dockhare", Speed = 300, Room = 0, Shadow = 180 };

    readonly DungeonRunRecord record = room.Record.Part<DungeonRunRecord>("cellar");
    readonly Dictionary<Player, Creature> pets = [];

    public override IEnumerable<string> Preload() => [hare.Prefab];

    public override void Enter(Player player)
    {
        var pet = new Creature(hare, player.PositionAt(room.Now) + new Vector2(-1, 0), heading: 90);
        pets[player] = pet;
        room.Add(pet);
        player.Send(ServerMessageID.ServerCavePetsInfo, new Server_CavePets_Info { Mapid = record.Dungeon });
    }

    public override void Leave(Player player)
    {
        if (pets.Remove(player, out var pet))
            room.Remove(pet);
    }

    public override void Tick(double seconds)
    {
        double now = room.Now;
        room.ForEach(pets, entry =>
        {
            var (player, pet) = entry;
            if (pet.Follow(now, player.PositionAt(now), FollowDistance, creatures.Terrain))
                pet.SendMovement(now);
            ulong role = player.RoleId;
            // Integer division: 2 kills give level 0, 3 give 1 and 7 give 2.
            int level = record.Fallen.GetValueOrDefault(role) / EnemiesPerLevel;
            // Returning ends only this player's entry. A missing level counts as 0, so no level is
            // sent before the third kill.
            if (level == record.PetLevels.GetValueOrDefault(role))
                return;
            record.PetLevels[role] = level;
            player.Send(ServerMessageID.ServerCavePetsTaskLevel, new Server_CavePets_TaskLevel { Id = (int)pet.Id, Num = level });
        });
    }
}
