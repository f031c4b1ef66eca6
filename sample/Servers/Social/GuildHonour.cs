using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>
/// Counts the honour that players earn for their guild, and sends the price of founding one. A guild gets the honour only after the
/// player's record is saved. Otherwise, a player could finish the same quest again after a crash, and the guild would count it twice.
/// </summary>
sealed class GuildHonour : RoomSystem
{
    const int HonourPerQuest = 10;

    /// <summary>From which players can found a guild.</summary>
    const int FoundingLevel = 1;

    readonly Room room;
    readonly IntervalTimer timer = new(1);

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

    public override void Tick(double seconds)
    {
        if (!timer.IsDue(seconds))
            return;
        foreach (var player in room.Players)
        {
            var record = RecordOf(player);
            if (player.Role.Written <= record.Since)
                continue;
            var (sum, news) = (record.Sum, record.News);
            room.Realm.Lobby.Post(() => room.Realm.Guilds.AddHonour(player.Role.Card.RoleId, news, sum));
            (record.News, record.Since) = (0, long.MaxValue);
        }
    }

    static HonourRecord RecordOf(Player player) => player.Role.Part<HonourRecord>("honour");

    static void Earn(Player player, int amount)
    {
        var record = RecordOf(player);
        record.Sum += amount;
        record.News += amount;
        record.Since = CharacterStore.Moment;
        player.Save();
    }

    sealed class HonourRecord
    {
        public long Sum { get; set; }

        /// <summary>Honour that the guild hasn't heard of yet.</summary>
        public int News { get; set; }

        /// <summary>When the latest was earned; see <see cref="CharacterStore.Moment"/>.</summary>
        [JsonIgnore]
        public long Since { get; set; }
    }
}
