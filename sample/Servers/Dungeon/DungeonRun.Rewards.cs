using Tovrin;

namespace Servers;

// What players can request during a run, and the rewards that they get.
sealed partial class DungeonRun
{
    /// <summary>Clients rate the run with up to three stars.</summary>
    const int MaxStars = 3;

    // The client's codes for the status of a reward, for a floor or for the month.
    const int NoReward = 0;
    const int Available = 1;
    const int Taken = 2;

    // Gold nuggets for a floor, multiplied by the difficulty, and for the first boss of a month.
    const int NuggetsPerFloor = 2;
    const int NuggetsPerMonth = 5;

    /// <summary>Which players have liked whom during this run.</summary>
    readonly HashSet<(ulong Role, ulong Other)> likes = [];

    /// <summary>By character: their items before the run, including changes outside the dungeon since then.</summary>
    readonly Dictionary<ulong, Dictionary<string, int>> itemsAtStart = [];

    void RegisterRequests()
    {
        Room.On(ClientMessageID.ClientRoguelikeInfoReq, Client_Roguelike_Info_Req.Parser, (player, _) => SendRun(player));
        Room.On(ClientMessageID.ClientRoguelikeExit, Client_Roguelike_Exit.Parser, (player, _) =>
        {
            SendResult(player);
            finished.Add(player.RoleId);
            record.Fighters.Remove(player.RoleId); // "finished" is forgotten when the room closes
            Room.Leave(player); // The result covers the player's screen, so nothing must happen to them any more.
        });
        Room.On(ClientMessageID.ClientRoguelikeResetFloor, Client_Roguelike_Reset_Floor.Parser, (player, _) =>
        {
            if (player.RoleId == Room.Owner && !IsInCamp)
                ResetFloor();
        });
        Room.On(ClientMessageID.ClientGetRoguelikeTravelPrize, Client_Get_Roguelike_Travel_Prize.Parser, (player, request) =>
        {
            if (record.Floors.TryGetValue(request.Floor + FloorsAbove, out var done) && done.Rewarded.Add(player.RoleId))
                GiveNuggets(player, NuggetsPerFloor * record.Level);
        });
        Room.On(ClientMessageID.ClientRoguelikeGetBattleSeasonPrize, Client_Roguelike_Get_Battle_Season_Prize.Parser, (player, _) =>
        {
            if (dungeons.TakeMonthlyReward(player))
                GiveNuggets(player, NuggetsPerMonth);
        });
        Room.On(ClientMessageID.ClientInstanceGiveAlikeReq, Client_Instance_GiveALike_Req.Parser, Like, whileLoading: true);
    }

    /// <summary>Deeper dungeons begin on a lower floor, with more enemies. Players count from the entrance.</summary>
    int FloorsAbove => Dungeons.Find(record.Dungeon).Floor - 1;

    void GiveNuggets(Player player, int nuggets)
    {
        inventory.GiveOrDrop(player, Shop.Money, nuggets);
        Room.Save();
        SendRun(player);
    }

    void SendRun(Player player)
    {
        ulong role = player.RoleId;
        player.Send(ServerMessageID.ServerRoguelikeInfo, new Server_Roguelike_Info
        {
            CurFloor = record.Floor - FloorsAbove, IntoCamp = IsInCamp ? 1 : 0, BattleSeasonOpen = 1,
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
        foreach (var member in isNew ? Room.ConnectedPlayers : [])
            member.Send(ServerMessageID.ServerIntanceGiveAlikeNft, new Server_Intance_GiveALike_Nft { TargetObjId = request.TargetObjId, GivenALike = 1 });
    }

    /// <summary>Sends the player the results of the run, including those of players who have already left.</summary>
    void SendResult(Player player)
    {
        ShareLoot();
        record.IsOver |= player.RoleId == Room.Owner;
        Room.Save();
        player.Send(ServerMessageID.ServerDungeonEndInfo, new Server_Dungeon_End_Info
        {
            TeamInfo = { record.Won.Keys.Select(Room.Realm.Players.Find).OfType<RoleRecord>().Select(Describe) },
            FinishTime = (int)(Room.Now - record.Began),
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
