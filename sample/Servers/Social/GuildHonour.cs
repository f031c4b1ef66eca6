using Tovrin;

namespace Servers;

/// <summary>Counts the honour that players earn for their guild, and sends the price of founding one.</summary>
sealed class GuildHonour : RoomSystem
{
    const int HonourPerQuest = 10;

    /// <summary>From which players can found a guild.</summary>
    const int FoundingLevel = 1;

    readonly Room room;

    public GuildHonour(Room room, Quests quests)
    {
        this.room = room;
        quests.Finished += player => Earn(player, HonourPerQuest);
    }

    /// <summary>Founding a guild costs nothing.</summary>
    public override void Enter(Player player)
    {
        player.Send(ServerMessageID.ServerGuildCreateInit, new Server_Guild_Create_Init { Level = FoundingLevel });
        Earn(player, 0); // If the servers crashed, the guild may have missed the latest honour.
    }

    /// <summary>Sends the player's total honour. The guild counts what is new, even if it gets the same total twice.</summary>
    void Earn(Player player, int amount)
    {
        var record = player.Role.Part<HonourRecord>("honour");
        record.Sum += amount;
        player.Save();
        room.Realm.Lobby.Post(() => room.Realm.Guilds.AddHonour(player.Role.Card.RoleId, amount, record.Sum));
    }

    sealed class HonourRecord
    {
        public long Sum { get; set; }
    }
}
