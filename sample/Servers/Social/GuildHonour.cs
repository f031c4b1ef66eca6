using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>
/// Counts what players do for others as honour of their guilds, and tells what it takes to found one. Guilds hear of it when it is written
/// down, beside what was done for it: after a power cut nobody does that again.
/// </summary>
sealed class GuildHonour : Subject
{
    const int ForErrand = 10;

    /// <summary>From which everybody may.</summary>
    const int LowestLevel = 1;

    readonly Room room;
    readonly Beat round = new(1);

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

    public override void Live(double seconds)
    {
        if (!round.Comes(seconds))
            return;
        foreach (var player in room.Players)
        {
            var earned = Of(player);
            if (player.Role.Written <= earned.Since)
                continue;
            var (sum, news) = (earned.Sum, earned.News);
            room.Realm.Lobby.Post(() => room.Realm.Guilds.Honour(player.Role.Card.RoleId, news, sum));
            (earned.News, earned.Since) = (0, long.MaxValue);
        }
    }

    static Earned Of(Player player) => player.Role.Part<Earned>("honour");

    static void Earn(Player player, int much)
    {
        var earned = Of(player);
        earned.Sum += much;
        earned.News += much;
        earned.Since = PlayerBook.Moment;
        player.Save();
    }

    sealed class Earned
    {
        public long Sum { get; set; }

        /// <summary>So much of it his guild hasn't heard of yet.</summary>
        public int News { get; set; }

        /// <summary>The moment of the latest, as records have it.</summary>
        [JsonIgnore]
        public long Since { get; set; }
    }
}
