using Tovrin;

namespace Servers;

/// <summary>Gives guilds the honour that their members earn, and tells clients what founding a guild requires.</summary>
sealed class GuildHonour(Room room, Quests quests) : RoomSystem
{
    const int HonourPerQuest = 10;

    /// <summary>The level from which players can found a guild.</summary>
    const int FoundingLevel = 1;

    public override void Start() =>
        quests.Finished += player => room.Realm.Guilds.AddHonour(player.RoleId, HonourPerQuest);

    /// <summary>Sends only a level, because founding a guild costs no items.</summary>
    public override void Enter(Player player) =>
        player.Send(ServerMessageID.ServerGuildCreateInit, new Server_Guild_Create_Init { Level = FoundingLevel });
}
