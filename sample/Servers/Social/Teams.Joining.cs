/*
 * Brings players into teams along two paths that both end in Join. An invitation waits in the
 * realm's Invitations until AnswerInvitation takes it out; a request waits in the team's Wishes
 * until the leader answers it, or is skipped if the team is open. Much can change while either
 * waits, so the handlers check membership, free places and presence again when the answer comes.
 * The first entry of Members is the leader, who alone can answer requests, clear them or open the
 * team. Any member can invite, and so can a player without a team, whose team is created by the
 * first yes.
 */
using Tovrin;

namespace Servers;

// How players join a team: by invitation, or on request.
sealed partial class Teams
{
    /// <summary>
    /// Limits Wishes, the requests waiting for one team's leader: with 20 pending, the next one
    /// gets IsFull.
    /// </summary>
    const int MaxRequests = 20;

    void RegisterJoining()
    {
        room.On(ClientMessageID.ClientInstanceTeamInviteReq, Client_Instance_Team_Invite_Req.Parser, Invite);
        room.On(ClientMessageID.ClientInstanceTeamInviteConfirmReq, Client_Instance_Team_Invite_Confirm_Req.Parser, AnswerInvitation);
        room.On(ClientMessageID.ClientGetInstanceTeamList, Client_Get_Instance_Team_List.Parser, SendTeams);
        room.On(ClientMessageID.ClientInstanceTeamJoinApplyReq, Client_Instance_Team_Join_Apply_Req.Parser, RequestToJoin);
        room.On(ClientMessageID.ClientInstanceTeamBatchJoinApplyReq, Client_Instance_Team_Batch_Join_Apply_Req.Parser, RequestToJoinAny);
        room.On(ClientMessageID.ClientInstanceTeamJoinConfirmReq, Client_Instance_Team_Join_Confirm_Req.Parser, AnswerRequest);
        room.On(ClientMessageID.ClientInstanceTeamClearJoinApplyListReq, Client_Instance_Team_Clear_Join_Apply_List_Req.Parser, ClearRequests);
        room.On(ClientMessageID.ClientInstanceTeamJoinApplyAutoConsent, Client_Instance_Team_Join_Apply_Auto_Consent.Parser, SetOpen);
        room.On(ClientMessageID.ClientInstanceTeamRecruit, Client_Instance_Team_Recruit.Parser, (player, _) =>
        {
            // There is no response to this message. A leader sees the effect in the team that
            // SaveAndSend sends, and anyone else is ignored.
            if (TeamLedBy(player) is not { } team)
                return;
            team.IsRecruiting = true;
            SaveAndSend(team);
        });
    }

    /// <summary>
    /// The limit follows the chosen dungeon. Without one it is 4, so a team of three has room (3
    /// &lt; 4) and a team of four doesn't.
    /// </summary>
    static bool HasRoom(Team team) => team.Members.Count < MaxMembersIn(team.Dungeon);

    /// <summary>Whether one of the two characters has blocked the other.</summary>
    bool HaveBlocked(ulong role, ulong other) =>
        room.Realm.Friends.HasBlocked(role, other) || room.Realm.Friends.HasBlocked(other, role);

    /// <summary>
    /// The first check that applies decides the result. A block gives the same NotFound as a guest
    /// who is offline, so the host can't tell which it was.
    /// </summary>
    void Invite(Player player, Client_Instance_Team_Invite_Req request)
    {
        var (host, guest) = (player.RoleId, (ulong)request.Inviteeid);
        var team = store.TeamOf(host);
        // A host without a team would lead the new one, so the leader's block is then simply the
        // host's own.
        ulong leader = team?.Members[0] ?? host;
        var result = guest == host || !room.Realm.IsOnline(guest) || HaveBlocked(host, guest) || HaveBlocked(leader, guest) ? Result.NotFound
            : store.TeamOf(guest) != null ? Result.HasTeam
            : team != null && !HasRoom(team) ? Result.IsFull
            : Result.Done;
        string id = team?.Id ?? "";
        if (result == Result.Done)
        {
            // If the host has no team yet, it is created when the first guest accepts. Until then, the host's invitations share its id.
            id = team?.Id
                ?? room.Realm.Invitations.Find(invitation =>
                    invitation.Host == host && invitation.Team != null && FindTeam(invitation.Team.Teamid) == null)?.Team!.Teamid
                ?? NewId();
            // The id in this message is what ties the invitation to the team: AnswerInvitation,
            // WithdrawRequestsOf, RemoveMember and Disband pick out team invitations by the Team
            // part.
            room.Realm.Invitations.Add(new Invitation(host, guest)
            {
                Team = new Server_Instance_Team_Invite_Ntf
                {
                    Teamid = id, Inviterid = (int)host, Invitername = player.Role.Card.Name, Inviterlevel = player.Role.Card.Level,
                },
            });
        }
        player.Send(ServerMessageID.ServerInstanceTeamInviteRsp, new Server_Instance_Team_Invite_Rsp
        {
            Ret = (int)result, Teamid = id, Inviteeid = request.Inviteeid,
        });
    }

    /// <summary>Sends the answer to everyone who has invited the player to this team.</summary>
    void AnswerInvitation(Player player, Client_Instance_Team_Invite_Confirm_Req request)
    {
        // Taking the invitations uses them up, whether the answer is yes or no and even if joining
        // then fails. Nobody can join just by naming a team's id, because without an invitation
        // the team stays null.
        var invitations = room.Realm.Invitations.Take(invitation => invitation.Guest == player.RoleId && invitation.Team?.Teamid == request.Teamid);
        // If no team has this id yet, the first host becomes leader of a new one. It isn't in the
        // store at this point, so a no leaves nothing behind.
        var team = invitations.Count == 0 ? null
            : FindTeam(request.Teamid) ?? new Team { Id = request.Teamid, Began = Now, Members = { invitations[0].Host } };

        // Since the invitation, the host may have joined another team, or one of the players may have blocked the other.
        var result = team == null ? Result.NotFound
            : store.TeamOf(player.RoleId) != null ? Result.HasTeam
            : !HasRoom(team) ? Result.IsFull
            : !store.Teams.Contains(team) && store.TeamOf(team.Members[0]) != null || HaveBlocked(player.RoleId, team.Members[0]) ? Result.NotFound
            : Result.Done;

        // If the player can't join, this counts as a no.
        int answer = result == Result.Done ? request.Confirm : 0;
        if (answer == Yes)
        {
            // The first yes puts the new team in the store with its host. The next guest with the
            // same id then finds it through FindTeam and joins it instead of starting another.
            if (!store.Teams.Contains(team!))
                AddTeam(team!);
            Join(team!, player.RoleId);
        }
        // Several members may have invited the same guest, and each of them hears the answer.
        var hosts = invitations.Select(static invitation => invitation.Host).ToList();

        // In the same way, members decline the leader's call to get ready.
        if (request.Confirm != Yes && store.TeamOf(player.RoleId) is { } ownTeam && ownTeam.Id == request.Teamid)
            hosts.Add(ownTeam.Members[0]);
        // For a member who declines to get ready, answer is 0: the result is NotFound without an
        // invitation and HasTeam with one.
        foreach (ulong host in hosts)
        {
            Answer(host, ServerMessageID.ServerInstanceTeamInviteConfirmNtf, new Server_Instance_Team_Invite_Confirm_Ntf
            {
                Teamid = request.Teamid, Confirm = answer, Inviteename = player.Role.Card.Name,
            });
        }
        // Confirm repeats what the player chose, not what came of it. A yes that failed shows only
        // in Ret.
        player.Send(ServerMessageID.ServerInstanceTeamInviteConfirmRsp, new Server_Instance_Team_Invite_Confirm_Rsp
        {
            Ret = (int)result, Teamid = request.Teamid, Confirm = request.Confirm,
        });
    }

    Team? FindTeam(string id) => store.Teams.Find(team => team.Id == id);

    /// <summary>Players can only be in one team, so their other requests are withdrawn, and so are invitations to them.</summary>
    void WithdrawRequestsOf(ulong role)
    {
        // Nothing is saved or sent here. The callers do both right afterwards through SaveAndSend.
        foreach (var team in store.Teams)
            team.Wishes.Remove(role);
        // Invitations without a Team part are of another kind and stay.
        room.Realm.Invitations.Take(invitation => invitation.Guest == role && invitation.Team != null);
    }

    /// <summary>
    /// Callers must check HasRoom and that the player has no team, because this method checks
    /// neither.
    /// </summary>
    void Join(Team team, ulong role)
    {
        WithdrawRequestsOf(role);
        // New members go to the end, since the first place belongs to the leader.
        team.Members.Add(role);
        // This can only switch recruiting off. When the fourth of four joins, HasRoom is false and
        // recruiting ends; if someone leaves later, it stays off until the leader recruits again.
        team.IsRecruiting &= HasRoom(team);
        SaveAndSend(team);
        UpdateChannels(role, team, isMember: true);
    }

    /// <summary>Lists teams with a free place.</summary>
    void SendTeams(Player player, Client_Get_Instance_Team_List request) =>
        player.Send(ServerMessageID.ServerGetInstanceTeamList, new Server_Get_Instance_Team_List
        {
            Type = request.Type,
            PeoplePattern = request.PeoplePattern,
            TeamList =
            {
                store.Teams.Where(team => HasRoom(team) && (request.Type == 0 || request.Type == team.Dungeon)
                    && team.Members.Any(store.PlayersInRooms.ContainsKey)).Select(Describe),
            },
        });

    void RequestToJoin(Player player, Client_Instance_Team_Join_Apply_Req request)
    {
        var team = FindTeam(request.Teamid);
        Answer(player, team == null ? Result.NotFound : RequestToJoin(player, team), request.Teamid);
    }

    /// <summary>Sends a single response. It is a success if at least one team has received the request.</summary>
    void RequestToJoinAny(Player player, Client_Instance_Team_Batch_Join_Apply_Req request)
    {
        var teams = store.Teams.Where(team => request.Type == 0 || request.Type == team.Dungeon).ToArray();
        // Min picks the result with the lowest number, and Done is 0: IsFull (3) and Done (0) give
        // Done. Every matching team is tried. Once an open team has taken the player in, Join
        // withdraws the requests made before it, and the remaining teams return HasTeam.
        var result = teams.Select(team => RequestToJoin(player, team)).DefaultIfEmpty(Result.NotFound).Min();
        // The id is that of the team the player is in now, perhaps since a moment ago. It is empty
        // if the requests are only pending.
        Answer(player, result, store.TeamOf(player.RoleId)?.Id ?? "");
    }

    static void Answer(Player player, Result result, string team) => player.Send(
        ServerMessageID.ServerInstanceTeamJoinApplyRsp, new Server_Instance_Team_Join_Apply_Rsp { Ret = (int)result, Teamid = team });

    Result RequestToJoin(Player player, Team team)
    {
        if (store.TeamOf(player.RoleId) != null)
            return Result.HasTeam;
        // Only a block by the leader counts here, unlike in Invite, where a block in either
        // direction does.
        if (room.Realm.Friends.HasBlocked(team.Members[0], player.RoleId))
            return Result.NotFound;
        // A full waiting list is reported like a full team, and this holds for open teams too.
        if (!HasRoom(team) || team.Wishes.Count >= MaxRequests)
            return Result.IsFull;
        if (team.IsOpen)
        {
            Join(team, player.RoleId);
        }
        else if (team.Wishes.TryAdd(player.RoleId, (long)room.UnixTime))
        {
            store.Save();
            SendRequests(team);
        }
        // Asking again while a request is pending is also a success: TryAdd keeps the first time,
        // and the leader isn't notified twice.
        return Result.Done;
    }

    /// <summary>Sends the pending requests to the leader.</summary>
    void SendRequests(Team team)
    {
        if (team.Wishes.Count == 0)
            return;
        // Characters that no longer exist are left out of the list.
        var requests =
            from wish in team.Wishes
            let role = room.Realm.Players.Find(wish.Key)
            where role != null
            select new TeamApplicantInfo { RoleBaseInfo = role.Card, ApplyTime = (ulong)wish.Value };
        // A leader who is in no room misses this, but SendTeam calls the method again when they
        // enter one.
        PlayerOf(team.Members[0])?.Send(ServerMessageID.ServerInstanceTeamJoinApplyNtf,
            new Server_Instance_Team_Join_Apply_Ntf { Teamid = team.Id, Applylist = new TeamApplyList { ApplyMemberList = { requests } } });
    }

    /// <summary>
    /// Members[0] exists for every stored team, because RemoveMember disbands a team that has
    /// become empty.
    /// </summary>
    Team? TeamLedBy(Player player) => store.Teams.Find(team => team.Members[0] == player.RoleId);

    void AnswerRequest(Player player, Client_Instance_Team_Join_Confirm_Req request)
    {
        ulong role = (ulong)request.Applicantid;
        var team = TeamLedBy(player);
        // Remove is both check and action, so the request is gone whatever the leader answers,
        // even if the applicant is offline. An applicant who has joined another team meanwhile is
        // NotFound, since Join has withdrawn the request.
        var result = team == null ? Result.NotAllowed
            : !team.Wishes.Remove(role) || !room.Realm.IsOnline(role) ? Result.NotFound
            : request.Confirm == Yes && !HasRoom(team) ? Result.IsFull
            : Result.Done;

        // If the team is full, this counts as a no.
        int answer = result == Result.Done ? request.Confirm : 0;
        if (result is Result.Done or Result.IsFull)
        {
            // Join saves the team itself. After a no, the removed request still has to be saved.
            if (answer == Yes)
                Join(team!, role);
            else
                store.Save();
            Answer(role, ServerMessageID.ServerInstanceTeamJoinConfirmNtf,
                new Server_Instance_Team_Join_Confirm_Ntf { Teamid = team!.Id, Confirm = answer });
        }
        player.Send(ServerMessageID.ServerInstanceTeamJoinConfirmRsp, new Server_Instance_Team_Join_Confirm_Rsp
        {
            Ret = (int)result, Teamid = request.Teamid, Applicantid = request.Applicantid, Confirm = request.Confirm,
        });
        // The leader gets the remaining requests even if this one wasn't found.
        if (team != null)
            SendRequests(team);
    }

    void ClearRequests(Player player, Client_Instance_Team_Clear_Join_Apply_List_Req request)
    {
        var team = TeamLedBy(player);
        if (team != null)
        {
            team.Wishes.Clear();
            store.Save();
            // SendRequests sends nothing when no requests are left, so the empty list is sent
            // here. The applicants aren't told.
            Send(team, ServerMessageID.ServerInstanceTeamClearJoinApplyListNtf,
                new Server_Instance_Team_Clear_Join_Apply_List_Ntf { Teamid = team.Id, Applylist = new TeamApplyList() });
        }
        player.Send(ServerMessageID.ServerInstanceTeamClearJoinApplyListRsp,
            new Server_Instance_Team_Clear_Join_Apply_List_Rsp { Ret = ResultOf(team != null), Teamid = request.Teamid });
    }

    /// <summary>Sets whether players can join without approval. If so, pending requests are accepted at once.</summary>
    void SetOpen(Player player, Client_Instance_Team_Join_Apply_Auto_Consent request)
    {
        var team = TeamLedBy(player);
        if (team != null)
        {
            team.IsOpen = request.Isyes;
            SaveAndSend(team);
        }
        player.Send(ServerMessageID.ServerInstanceTeamJoinApplyAutoConsent, new Server_Instance_Team_Join_Apply_Auto_Consent
        {
            Ret = ResultOf(team != null), Teamid = request.Teamid, Isyes = request.Isyes,
        });
        if (team == null)
            return;
        // The keys are copied because Join removes them from Wishes. Nobody is accepted if the
        // team was just closed, and those who are offline stay pending.
        foreach (ulong role in team.Wishes.Keys.Where(role => team.IsOpen && room.Realm.IsOnline(role)).ToArray())
        {
            // Each Join takes a place, so this is checked every time: with three of four places
            // taken and two waiting, one joins and the other stays pending.
            if (HasRoom(team))
                Join(team, role);
        }
    }
}
