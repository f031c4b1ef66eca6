using Tovrin;

namespace Servers;

// A team goes underground together: where to, what each of them takes along, and when.
sealed partial class Teams
{
    /// <summary>As members' states are numbered.</summary>
    const int Ready = 1;

    const int MostSupplies = 3;

    void PrepareJourneys()
    {
        On(ClientMessageID.ClientInstanceTeamOpenInviteReq, Client_Instance_Team_Open_Invite_Req.Parser, TellCandidates);
        On(ClientMessageID.ClientInstanceTeamChangeInstanceReq, Client_Instance_Team_Change_Instance_Req.Parser, ChangeWay);
        On(ClientMessageID.ClientInstanceTeamSelectItemReq, Client_Instance_Team_Select_Item_Req.Parser, (player, request) =>
            Pack(player, request.SupplyId));
        On(ClientMessageID.ClientOpSupplyReq, Client_OpSupply_Req.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerOpSupplyRsp, new Server_OpSupply_Rsp
            {
                Ret = Pack(player, request.SupplyList.Select(supply => (int)supply.SupplyId)) ? 0u : 1,
            }));
        On(ClientMessageID.ClientInstanceTeamNotifyMemberPrepareReq, Client_Instance_Team_Notify_Member_Prepare_Req.Parser, Call);
    }

    /// <summary>0 is no way down, and always allowed.</summary>
    static bool MayGo(Player player, int dungeon, int difficulty) =>
        dungeon == 0 || Dungeons.IsOpenTo(player.Role, dungeon, LevelOf(difficulty));

    /// <summary>So many can go there; without a way down, as many as there can be in a team.</summary>
    static int MostIn(int dungeon) => Dungeons.Exists(dungeon) ? Dungeons.Find(dungeon).People : Most;

    /// <summary>Who says nothing about it wants the easiest.</summary>
    static int LevelOf(int difficulty) => Math.Max(1, difficulty);

    /// <summary>Who could be invited: friends come first.</summary>
    void TellCandidates(Player player, Client_Instance_Team_Open_Invite_Req request)
    {
        var candidates = book.There.Values.Where(other => other != player && book.Of(IdOf(other)) == null).Select(other => new TeamMemberCandidate
        {
            Roleid = (int)IdOf(other), Name = other.Role.Card.Name, Level = other.Role.Card.Level, Icon = other.Role.Card.IconMd5, State = Yes,
            IsFriend = room.Realm.Friends.AreFriends(IdOf(player), IdOf(other)),
        });
        player.Send(ServerMessageID.ServerInstanceTeamOpenInviteRsp, new Server_Instance_Team_Open_Invite_Rsp
        {
            Candidate = { Peer.WhatFits(candidates.OrderByDescending(candidate => candidate.IsFriend).ThenBy(candidate => candidate.Name)) },
        });
    }

    /// <summary>Who was ready for another way is no longer.</summary>
    void ChangeWay(Player player, Client_Instance_Team_Change_Instance_Req request)
    {
        var team = LedBy(player);
        var result = team == null || !MayGo(player, request.InstanceType, request.Difficulty) ? Result.NotAllowed
            : team.Members.Count > MostIn(request.InstanceType) ? Result.TooMany
            : Result.Done;
        if (result == Result.Done)
        {
            (team!.Dungeon, team.Difficulty) = (request.InstanceType, request.Difficulty);
            team.Supplies.Clear();
            Changed(team);
            Tell(team, ServerMessageID.ServerInstanceTeamChangeInstanceNtf, new Server_Instance_Team_Change_Instance_Ntf
            {
                Teamid = team.Id, InstanceType = team.Dungeon, Difficulty = team.Difficulty,
            });
        }
        player.Send(ServerMessageID.ServerInstanceTeamChangeInstanceRsp, new Server_Instance_Team_Change_Instance_Rsp
        {
            Ret = (int)result, Teamid = request.Teamid, InstanceType = request.InstanceType, Difficulty = request.Difficulty,
        });
    }

    /// <summary>Who has chosen what he takes along is ready. He can only show what he has.</summary>
    /// <returns>False: he is in no team.</returns>
    bool Pack(Player player, IEnumerable<int> supplies)
    {
        if (book.Of(IdOf(player)) is not { } team)
            return false;
        var carried = belongings.CountAll(player).Keys.Select(good => (int)Good.InRecord(good).Id).ToHashSet();
        int[] chosen = [.. supplies.Where(carried.Contains).Distinct().Take(MostSupplies)];
        team.Supplies[IdOf(player)] = chosen;
        room.Realm.Invitations.Take(one => one.Start != null && one.Guest == IdOf(player));
        Tell(team, ServerMessageID.ServerInstanceTeamSelectItemNtf,
            new Server_Instance_Team_Select_Item_Ntf { Teamid = team.Id, Memberid = (int)IdOf(player), SupplyId = { chosen } });
        Tell(team, ServerMessageID.ServerInstanceTeamMemberStateNtf,
            new Server_Instance_Team_Member_State_Ntf { Teamid = team.Id, Memberid = (int)IdOf(player), Status = Ready });
        Changed(team);
        return true;
    }

    /// <summary>A member, or all, are asked to get ready. Who is needn't hear it.</summary>
    void Call(Player player, Client_Instance_Team_Notify_Member_Prepare_Req request)
    {
        if (LedBy(player) is not { } team)
            return;
        foreach (ulong role in team.Members.Where(role => role != IdOf(player) && !team.Supplies.ContainsKey(role)
            && (request.Memberid == 0 || (int)role == request.Memberid)))
        {
            room.Realm.Invitations.Add(
                new Invitation(IdOf(player), role) { Start = new Server_Instance_Team_Notify_Member_Prepare_Ntf { Teamid = team.Id } });
        }
    }

    /// <summary>
    /// All go where their leader goes; their clients ask for it. Who is on the way to another room comes after them from there, if they
    /// are still gone. The next time they must get ready anew.
    /// </summary>
    void SetOut(Player leader, Team team)
    {
        Dungeons.Choose(leader.Role, team.Dungeon, LevelOf(team.Difficulty));
        team.Supplies.Clear();
        room.Realm.Invitations.Take(one => one.Start?.Teamid == team.Id);
        Changed(team);
        Tell(team, ServerMessageID.ServerInstanceTeamNotifyPreload, new Server_Instance_Team_Notify_Preload());
        var way = new Server_Instance_Team_Notify_Enter { Roomid = (int)IdOf(leader), Roomtype = (int)WorldType.WorldRoguelikeServer };
        foreach (ulong role in team.Members)
        {
            room.Realm.Invitations.Answer(role, () =>
            {
                lock (book.Gate)
                {
                    if (book.Of(role) == team && LedBy(leader) == team
                        && (Find(IdOf(leader)) == leader || leader.Role.Room == Realm.CellarOf(IdOf(leader))))
                        Find(role)?.Send(ServerMessageID.ServerInstanceTeamNotifyEnter, way);
                }
            });
        }
    }
}
