using Tovrin;

namespace Servers;

/// <summary>Counts what players do for others as honour of their guilds, and tells what it takes to found one.</summary>
sealed class GuildHonour : Subject
{
    const int ForErrand = 10;

    /// <summary>From which everybody may.</summary>
    const int LowestLevel = 1;

    readonly Room room;

    public GuildHonour(Room room, Errands errands)
    {
        this.room = room;
        errands.Ended += player => Earn(player, ForErrand);
    }

    /// <summary>To found a guild costs nothing.</summary>
    public override void Enter(Player player)
    {
        player.Send(ServerMessageID.ServerGuildCreateInit, new Server_Guild_Create_Init { Level = LowestLevel });
        Earn(player, 0); // The servers may have been killed before his guild had counted the last.
    }

    /// <summary>His record has the sum, beside what he has done for it: the guild counts nothing twice when that was lost, and done again.</summary>
    void Earn(Player player, int much)
    {
        var earned = player.Role.Part<Earned>("honour");
        long sum = earned.Sum += much;
        room.Realm.Lobby.Post(() => room.Realm.Guilds.Honour(player.Role.Card.RoleId, much, sum));
    }

    sealed class Earned
    {
        public long Sum { get; set; }
    }
}
