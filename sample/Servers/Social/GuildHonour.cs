using Tovrin;

namespace Servers;

/// <summary>Gives guilds the honour that their members earn, and sends the price of founding one.</summary>
sealed class GuildHonour(Room room, Quests quests) : RoomSystem
{
    const int HonourPerQuest = 10;

    /// <summary>The level from which players can found a guild.</summary>
    const int FoundingLevel = 1;

    public override void Start() =>
        quests.Finished += player => room.Realm.Guilds.AddHonour(player.RoleId, HonourPerQuest);

    /// <summary>Founding a guild costs nothing.</summary>
    public override void Enter(Player player) =>
        player.Send(ServerMessageID.ServerGuildCreateInit, new Server_Guild_Create_Init { Level = FoundingLevel });
}
