using Tovrin;

namespace Servers;

/// <summary>
/// What the players of a run have achieved, and what they get for it: experience, rewards, likes, and their results at the end. Players who
/// have requested their results don't take part in the run any more.
/// </summary>
sealed class DungeonResults(Room room, Dungeons dungeons, Inventory inventory, DungeonRoomContents contents) : RoomSystem
{
    const int ExperiencePerEnemy = 10;

    /// <summary>A boss gives this many times as much experience as other enemies.</summary>
    const int BossFactor = 10;

    /// <summary>Clients rate the run with up to three stars.</summary>
    const int MaxStars = 3;

    // The client's codes for the status of a reward, for a floor or for the month.
    const int NoReward = 0;
    const int Available = 1;
    const int Taken = 2;

    // Gold nuggets for a floor, multiplied by the difficulty, and for the first boss of a month.
    const int NuggetsPerFloor = 2;
    const int NuggetsPerMonth = 5;

    readonly DungeonRunRecord record = room.Record.Part<DungeonRunRecord>("cellar");

    /// <summary>Characters that have finished the run. Some of them are still looking at their results.</summary>
    readonly HashSet<ulong> finished = [];

    /// <summary>Which players have liked whom during this run.</summary>
    readonly HashSet<(ulong Role, ulong Other)> likes = [];

    /// <summary>By character: their items before the run, including changes outside the dungeon since then.</summary>
    readonly Dictionary<ulong, Dictionary<string, int>> itemsAtStart = [];

    /// <summary>Players who are here, still loading, or have fought here before they were disconnected.</summary>
    public IEnumerable<ulong> RewardReceivers => room.ConnectedPlayers.Select(player => player.RoleId).Union(record.Fighters).Except(finished);

    /// <summary>Deeper dungeons begin on a lower floor, with more enemies. Players count from the entrance.</summary>
    int FloorsAbove => Dungeons.Find(record.Dungeon).Floor - 1;

    public override void Start()
    {
        room.On(ClientMessageID.ClientRoguelikeInfoReq, Client_Roguelike_Info_Req.Parser, (player, _) => SendRun(player));
        room.On(ClientMessageID.ClientRoguelikeExit, Client_Roguelike_Exit.Parser, (player, _) =>
        {
            SendResult(player);
            finished.Add(player.RoleId);
            record.Fighters.Remove(player.RoleId); // "finished" is forgotten when the room closes
            room.Leave(player); // The result covers the player's screen, so nothing must happen to them any more.
        });
        room.On(ClientMessageID.ClientGetRoguelikeTravelPrize, Client_Get_Roguelike_Travel_Prize.Parser, (player, request) =>
        {
            if (record.Floors.TryGetValue(request.Floor + FloorsAbove, out var done) && done.Rewarded.Add(player.RoleId))
                GiveNuggets(player, NuggetsPerFloor * record.Level);
        });
        room.On(ClientMessageID.ClientRoguelikeGetBattleSeasonPrize, Client_Roguelike_Get_Battle_Season_Prize.Parser, (player, _) =>
        {
            if (dungeons.TakeMonthlyReward(player))
                GiveNuggets(player, NuggetsPerMonth);
        });
        room.On(ClientMessageID.ClientInstanceGiveAlikeReq, Client_Instance_GiveALike_Req.Parser, Like, whileLoading: true);
    }

    public override void Enter(Player player)
    {
        ulong role = player.RoleId;
        finished.Remove(role);
        record.IsOver &= role != room.Owner; // The owner has returned to friends who are still playing.
        if (record.Won.TryAdd(role, []) && role != room.Owner)
        {
            // Guests get no rewards for floors that were finished before they came.
            foreach (var done in record.Floors.Values)
                done.Rewarded.Add(role);
        }
        itemsAtStart[role] = Subtract(Inventory.CountEverything(player.Role), record.Won[role]);
    }

    public override void Leave(Player player)
    {
        ulong role = player.RoleId;

        // Without a position, the owner's next visit starts a new run, even if they lost the connection after finishing this one.
        if (record.IsOver && role == room.Owner)
            player.Role.SetPosition(default);
        if (itemsAtStart.Remove(role, out var items))
            record.Won[role] = Subtract(Inventory.CountEverything(player.Role), items);
    }

    /// <summary>Guests who are still looking at their results don't return to the dungeon when the servers have restarted.</summary>
    public override void ShutDown()
    {
        foreach (var guest in finished.Select(room.Realm.Players.Find).OfType<RoleRecord>().Where(role => role.Room == room.Id))
            room.Realm.EndVisit(guest);
    }

    /// <summary>Includes players who are loading the next room or reconnecting. Those without a position have only just arrived.</summary>
    public bool IsPlaying(RoleRecord role) => role.Room == room.Id && role is not { X: 0, Z: 0 } && !finished.Contains(role.Card.RoleId);

    /// <summary>Called when a new run starts, before its players enter the first room.</summary>
    public void StartOver()
    {
        likes.Clear();
        itemsAtStart.Clear();
    }

    /// <summary>Everyone in the room gets the experience.</summary>
    public void CountKill(Player killer, bool isBoss)
    {
        ulong role = killer.RoleId;
        record.Fallen[role] = record.Fallen.GetValueOrDefault(role) + 1;
        int points = record.Scale(isBoss ? ExperiencePerEnemy * BossFactor : ExperiencePerEnemy);
        record.Experience += points;
        foreach (var player in room.Players)
            Experience.Gain(player, points);
    }

    /// <summary>The boss is dead.</summary>
    public void RewardBoss(DungeonRoom bossRoom)
    {
        var boss = contents.Boss;
        record.Bosses++;
        room.Broadcast(ServerMessageID.ServerInstanceTeamBossDeadNtf, new Server_Instance_Team_Boss_Dead_Ntf { Prefab = boss.Prefab });
        room.Broadcast(ServerMessageID.ServerInstanceTeamBossDrop, new Server_Instance_Team_Boss_Drop
        {
            ChanceLoot = { contents.PlaceReward(bossRoom, RewardReceivers).Select(item => Dungeons.Describe(item.Kind, item.Count)) },
            SetLoot = { boss.Drops.Select(item => Dungeons.Describe(item.Key, item.Value)) },
        });
        foreach (ulong role in RewardReceivers)
            dungeons.MarkPassed(role, record.Dungeon);
        foreach (var player in room.Players)
        {
            dungeons.SendDungeons(player);
            SendRun(player);
        }
    }

    void GiveNuggets(Player player, int nuggets)
    {
        inventory.GiveOrDrop(player, Shop.Money, nuggets);
        room.Save();
        SendRun(player);
    }

    void SendRun(Player player)
    {
        ulong role = player.RoleId;
        player.Send(ServerMessageID.ServerRoguelikeInfo, new Server_Roguelike_Info
        {
            CurFloor = record.Floor - FloorsAbove, IntoCamp = record.IsInCamp ? 1 : 0, BattleSeasonOpen = 1,
            BattleSeasonPrize = dungeons.HasMonthlyReward(player) ? Available : NoReward,
            FloorInfoList =
            {
                record.Floors.Select(floor => new roguelike_floor_info_t
                {
                    Floor = floor.Key - FloorsAbove, UseTime = floor.Value.Seconds,
                    PrizeFlag = floor.Value.Rewarded.Contains(role) ? Taken : Available,
                }),
            },
            TalentList = { record.Talents.GetValueOrDefault(role, []).Select(Buffs.RowOf) },
        });
    }

    /// <summary>Players can like each teammate once.</summary>
    void Like(Player player, Client_Instance_GiveALike_Req request)
    {
        ulong other = (ulong)request.TargetObjId;
        bool isNew = other != player.RoleId && record.Won.ContainsKey(other) && likes.Add((player.RoleId, other));
        player.Send(ServerMessageID.ServerInstanceGiveAlikeRes, new Server_Instance_GiveALike_Res { Ret = isNew ? Done : Rejected });
        foreach (var member in isNew ? room.ConnectedPlayers : [])
            member.Send(ServerMessageID.ServerIntanceGiveAlikeNft, new Server_Intance_GiveALike_Nft { TargetObjId = request.TargetObjId, GivenALike = 1 });
    }

    /// <summary>Sends the player the results of the run, including those of players who have already left.</summary>
    void SendResult(Player player)
    {
        contents.ShareLoot();
        record.IsOver |= player.RoleId == room.Owner;
        room.Save();
        player.Send(ServerMessageID.ServerDungeonEndInfo, new Server_Dungeon_End_Info
        {
            TeamInfo = { record.Won.Keys.Select(room.Realm.Players.Find).OfType<RoleRecord>().Select(Describe) },
            FinishTime = (int)(room.Now - record.Began),
        });
        var items = Subtract(Inventory.CountEverything(player.Role), itemsAtStart[player.RoleId]);
        player.Send(ServerMessageID.ServerRoguelikeTotalPrize, new Server_Roguelike_Total_Prize
        {
            Exp = record.Experience,
            List =
            {
                items.Where(static item => item.Value > 0 && ItemKind.OfSaved(item.Key).Id != 0)
                    .Select(static item => Dungeons.Describe(item.Key, item.Value)),
            },
        });
    }

    static Dictionary<string, int> Subtract(Dictionary<string, int> items, Dictionary<string, int> others) =>
        items.Keys.Union(others.Keys).ToDictionary(item => item, item => items.GetValueOrDefault(item) - others.GetValueOrDefault(item));

    Dungeon_Player_Info Describe(RoleRecord role) => new()
    {
        PlayerUUID = (long)role.Card.RoleId,
        Killed = record.Fallen.GetValueOrDefault(role.Card.RoleId),
        CurLevel = role.Card.Level,
        Score = Math.Min(record.Bosses, MaxStars),
    };
}
