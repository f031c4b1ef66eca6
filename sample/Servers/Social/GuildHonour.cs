using Tovrin;

namespace Servers;

/// <summary>Gives guilds the honour that their members earn, and sends the price of founding one.</summary>
sealed class GuildHonour : RoomSystem
{
    const int HonourPerQuest = 10;

    /// <summary>From which players can found a guild.</summary>
    const int FoundingLevel = 1;

    readonly Room room;

    public GuildHonour(Room room, Quests quests)
    {
        this.room = room;
        quests.Finished += player =>
        {
            var record = player.Role.Part<HonourRecord>("honour");
            lock (record)
                record.Earned += HonourPerQuest;
            player.Save();
            Deliver(player.Role);
        };
    }

    /// <summary>Founding a guild costs nothing.</summary>
    public override void Enter(Player player)
    {
        player.Send(ServerMessageID.ServerGuildCreateInit, new Server_Guild_Create_Init { Level = FoundingLevel });
        Deliver(player.Role); // The servers may have crashed before they could.
    }

    /// <summary>Both records change in the same transaction, so no honour is lost or counted twice.</summary>
    void Deliver(RoleRecord role) => room.Realm.Lobby.Post(() =>
    {
        int earned;
        var record = role.Part<HonourRecord>("honour");
        lock (record)
            (earned, record.Earned) = (record.Earned, 0);
        if (earned == 0)
            return;
        room.Realm.Players.Save(role);
        room.Realm.Guilds.AddHonour(role.Card.RoleId, earned);
    });

    sealed class HonourRecord
    {
        /// <summary>Honour that the guild hasn't received yet.</summary>
        public int Earned { get; set; }
    }
}
