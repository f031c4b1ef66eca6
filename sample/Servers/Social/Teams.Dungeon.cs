using Tovrin;

namespace Servers;

// How a team enters a dungeon together: which one, with what supplies, and when.
sealed partial class Teams
{
    // The client's codes for members who are ready for the dungeon, and for those who are already playing there.
    const int Ready = 1;
    const int Playing = 2;

    const int MaxSupplies = 3;

    void RegisterDungeon()
    {
        room.On(ClientMessageID.ClientInstanceTeamOpenInviteReq, Client_Instance_Team_Open_Invite_Req.Parser, SendCandidates);
        room.On(ClientMessageID.ClientInstanceTeamChangeInstanceReq, Client_Instance_Team_Change_Instance_Req.Parser, ChangeDungeon);
        room.On(ClientMessageID.ClientInstanceTeamSelectItemReq, Client_Instance_Team_Select_Item_Req.Parser, ChooseSupplies);
        room.On(ClientMessageID.ClientInstanceTeamNotifyMemberPrepareReq, Client_Instance_Team_Notify_Member_Prepare_Req.Parser, AskToGetReady);
    }

    /// <summary>0 means no dungeon, and is always allowed.</summary>
    static bool CanEnter(Player player, int dungeon, int difficulty) =>
        dungeon == 0 || Dungeons.IsOpenTo(player.Role, dungeon, DifficultyOf(difficulty));

    /// <summary>The maximum for the dungeon, or for any team if none is chosen.</summary>
    static int MaxMembersIn(int dungeon) => Dungeons.Exists(dungeon) ? Dungeons.Find(dungeon).People : MaxMembers;

    /// <summary>The easiest difficulty, if the client doesn't name one.</summary>
    static int DifficultyOf(int difficulty) => Math.Max(1, difficulty);

    /// <summary>Lists players who can be invited, friends first.</summary>
    void SendCandidates(Player player, Client_Instance_Team_Open_Invite_Req request)
    {
        var playersWithoutTeam = store.PlayersInRooms.Values.Where(other => other != player && store.TeamOf(other.RoleId) == null);
        var candidates = playersWithoutTeam.Select(other => new TeamMemberCandidate
        {
            Roleid = (int)other.RoleId, Name = other.Role.Card.Name, Level = other.Role.Card.Level, Icon = other.Role.Card.IconMd5, State = Yes,
            IsFriend = room.Realm.Friends.AreFriends(player.RoleId, other.RoleId),
        });
        player.Send(ServerMessageID.ServerInstanceTeamOpenInviteRsp, new Server_Instance_Team_Open_Invite_Rsp
        {
            Candidate = { candidates.OrderByDescending(candidate => candidate.IsFriend).ThenBy(candidate => candidate.Name) },
        });
    }

    /// <summary>Changes the dungeon. All members have to get ready again.</summary>
    void ChangeDungeon(Player player, Client_Instance_Team_Change_Instance_Req request)
    {
        var team = TeamLedBy(player);
        var result = team == null || !CanEnter(player, request.InstanceType, request.Difficulty) ? Result.NotAllowed
            : team.Members.Count > MaxMembersIn(request.InstanceType) ? Result.TooMany
            : Result.Done;
        if (result == Result.Done)
        {
            (team!.Dungeon, team.Difficulty) = (request.InstanceType, DifficultyOf(request.Difficulty));
            team.Supplies.Clear();
            SaveAndSend(team);
            Send(team, ServerMessageID.ServerInstanceTeamChangeInstanceNtf, new Server_Instance_Team_Change_Instance_Ntf
            {
                Teamid = team.Id, InstanceType = team.Dungeon, Difficulty = team.Difficulty,
            });
        }
        player.Send(ServerMessageID.ServerInstanceTeamChangeInstanceRsp, new Server_Instance_Team_Change_Instance_Rsp
        {
            Ret = (int)result, Teamid = request.Teamid, InstanceType = request.InstanceType, Difficulty = request.Difficulty,
        });
    }

    /// <summary>Members who choose their supplies are ready. Only items that they carry are accepted.</summary>
    void ChooseSupplies(Player player, Client_Instance_Team_Select_Item_Req request)
    {
        if (store.TeamOf(player.RoleId) is not { } team)
            return;
        var carried = inventory.CountAll(player).Keys.Select(item => (int)ItemKind.OfSaved(item).Id).ToHashSet();
        team.Supplies[player.RoleId] = [.. request.SupplyId.Where(carried.Contains).Distinct().Take(MaxSupplies)];
        SaveAndSend(team);
    }

    /// <summary>
    /// Asks one member, or all who aren't ready yet, to get ready. The request isn't repeated, because the leader may change their mind.
    /// </summary>
    void AskToGetReady(Player player, Client_Instance_Team_Notify_Member_Prepare_Req request)
    {
        if (TeamLedBy(player) is not { } team)
            return;
        foreach (ulong role in team.Members.Where(role => role != player.RoleId && !IsReady(team, role)
            && (request.Memberid == 0 || (int)role == request.Memberid)))
        {
            room.Realm.Invitations.AddAnswer(role, () =>
            {
                if (store.TeamOf(role) == team && !IsReady(team, role))
                    store.Send(role, ServerMessageID.ServerInstanceTeamNotifyMemberPrepareNtf,
                        new Server_Instance_Team_Notify_Member_Prepare_Ntf { Teamid = team.Id });
            });
        }
    }

    /// <summary>Members who have chosen supplies are ready, and so are those who are already there.</summary>
    bool IsReady(Team team, ulong role) => StatusOf(team, role) != 0;

    int StatusOf(Team team, ulong role) => IsInChosenDungeon(team, role) ? Playing : team.Supplies.ContainsKey(role) ? Ready : 0;

    /// <summary>
    /// Whether a member is playing in the leader's dungeon, and the team wants to enter the same one. Those who are looking at their results
    /// have left it.
    /// </summary>
    bool IsInChosenDungeon(Team team, ulong role) =>
        PlayerOf(role)?.Role.Room == Realm.DungeonOf(team.Members[0]) && room.Realm.Players.Find(team.Members[0]) is { } leader
        && Dungeons.ChosenBy(leader) == (team.Dungeon, DifficultyOf(team.Difficulty));

    /// <summary>
    /// Sends everybody online who isn't there yet to the leader's dungeon: each client then requests to go there. Members who are just
    /// changing rooms follow later, if the leader is still there. Next time, everybody has to get ready again.
    /// </summary>
    void EnterDungeon(Player leader, Team team)
    {
        ulong[] travellers = [.. team.Members.Where(role => room.Realm.IsOnline(role) && !IsInChosenDungeon(team, role))];
        Dungeons.Choose(leader.Role, team.Dungeon, DifficultyOf(team.Difficulty));
        team.Supplies.Clear();
        SaveAndSend(team);
        var entry = new Server_Instance_Team_Notify_Enter { Roomid = (int)leader.RoleId, Roomtype = (int)WorldType.WorldRoguelikeServer };
        foreach (ulong role in travellers)
        {
            room.Realm.Invitations.AddAnswer(role, () =>
            {
                if (store.TeamOf(role) == team && TeamLedBy(leader) == team
                    && (PlayerOf(leader.RoleId) == leader || leader.Role.Room == Realm.DungeonOf(leader.RoleId)))
                    PlayerOf(role)?.Send(ServerMessageID.ServerInstanceTeamNotifyEnter, entry);
            });
        }
    }
}
