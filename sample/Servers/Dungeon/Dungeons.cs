using Tovrin;

namespace Servers;

/// <summary>The ways down into the cellar, as clients list them: what can be won there, and which ones a player has passed.</summary>
sealed class Dungeons(Room room) : Subject
{
    static readonly Dictionary<int, Dungeon> all = Json.Table<Dictionary<int, Dungeon>>("dungeons");

    public static Dungeon Find(int number) => all[number];

    /// <summary>Somebody wants to go down there. Where he has been last, he goes on.</summary>
    public static void Choose(RoleRecord role, int number)
    {
        var record = RecordOf(role);
        if (all.TryGetValue(number, out var dungeon) && (dungeon.After == 0 || record.Passed.Contains(dungeon.After)))
            record.Chosen = number;
    }

    public static int ChosenBy(RoleRecord role) => RecordOf(role).Chosen;

    /// <summary>Its lord has fallen.</summary>
    public static void Pass(Player player, int number)
    {
        if (!RecordOf(player.Role).Passed.Add(number))
            return;
        player.Save();
        Tell(player);
    }

    public override void Enter(Player player)
    {
        if (room.Type == WorldType.WorldCommon)
            Tell(player);
    }

    static void Tell(Player player) => player.Send(
        ServerMessageID.ServerInstanceTeamInstanceInfoNtf,
        new Server_Instance_Team_Instance_Info_Ntf
        {
            InstanceInfo =
            {
                all.Keys.Select(number => new InstanceInfo
                {
                    InstanceId = number, Visible = true, IsPass = RecordOf(player.Role).Passed.Contains(number),
                }),
            },
            InstanceLootConfig =
            {
                all.Select(dungeon => new InstanceLootConfig
                {
                    InstanceId = dungeon.Key, ItemIds = { dungeon.Value.Prizes.SelectMany(prize => prize.Keys).Distinct().Select(good => Good.Of(good).Id) },
                }),
            },
        });

    static DungeonsRecord RecordOf(RoleRecord role) => role.Part<DungeonsRecord>("dungeons");

    sealed class DungeonsRecord
    {
        public int Chosen { get; set; } = 1;

        public HashSet<int> Passed { get; init; } = [];
    }
}

/// <summary>One of them.</summary>
/// <param name="Floor">Where it comes into the cellar.</param>
/// <param name="Prizes">Of what lies in a chest, one is chosen.</param>
/// <param name="After">The one that must be passed before; 0: none.</param>
sealed record Dungeon(int Floor, Dictionary<string, int>[] Prizes, int After = 0);
