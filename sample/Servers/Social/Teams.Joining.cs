using Tovrin;

namespace Servers;

// How players come together: they are invited, or ask to join.
sealed partial class Teams
{
    const int MostWishes = 20;

    void ListenToWishes()
    {
        On(ClientMessageID.ClientInstanceTeamInviteReq, Client_Instance_Team_Invite_Req.Parser, Invite);
        On(ClientMessageID.ClientInstanceTeamInviteConfirmReq, Client_Instance_Team_Invite_Confirm_Req.Parser, Confirm);
        On(ClientMessageID.ClientGetInstanceTeamList, Client_Get_Instance_Team_List.Parser, TellTeams);
        On(ClientMessageID.ClientInstanceTeamJoinApplyReq, Client_Instance_Team_Join_Apply_Req.Parser, Ask);
        On(ClientMessageID.ClientInstanceTeamBatchJoinApplyReq, Client_Instance_Team_Batch_Join_Apply_Req.Parser, AskAll);
        On(ClientMessageID.ClientInstanceTeamJoinApplyList, Client_Instance_Team_Join_Apply_List.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerInstanceTeamJoinApplyList, new Server_Instance_Team_Join_Apply_List
            {
                Teamid = request.Teamid, Applylist = LedBy(player) is { } team ? WishesOf(team) : new TeamApplyList(),
            }));
        On(ClientMessageID.ClientInstanceTeamJoinConfirmReq, Client_Instance_Team_Join_Confirm_Req.Parser, Decide);
        On(ClientMessageID.ClientInstanceTeamClearJoinApplyListReq, Client_Instance_Team_Clear_Join_Apply_List_Req.Parser, Clear);
        On(ClientMessageID.ClientInstanceTeamJoinApplyAutoConsent, Client_Instance_Team_Join_Apply_Auto_Consent.Parser, Open);
        On(ClientMessageID.ClientInstanceTeamRecruit, Client_Instance_Team_Recruit.Parser, (player, _) =>
        {
            if (LedBy(player) is not { } team)
                return;
            team.IsRecruiting = true;
            Changed(team);
        });
    }

    static bool HasRoom(Team team) => team.Members.Count < MostIn(team.Dungeon);

    /// <summary>One of them has blocked the other, maybe since he was invited.</summary>
    bool AvoidEachOther(Player player, ulong other) =>
        room.Realm.Chat.IsBlocked(IdOf(player), other) || room.Realm.Chat.IsBlocked(other, IdOf(player));

    void Invite(Player player, Client_Instance_Team_Invite_Req request)
    {
        var (host, guest) = (IdOf(player), (ulong)request.Inviteeid);
        var team = book.Of(host);
        var result = guest == host || !room.Realm.IsAround(guest) || AvoidEachOther(player, guest) ? Result.NobodyThere
            : book.Of(guest) != null ? Result.HasTeam
            : team != null && !HasRoom(team) ? Result.IsFull
            : Result.Done;
        string id = team?.Id ?? "";
        if (result == Result.Done)
        {
            // A team may begin when the first of those whom he invites comes along; until then nobody hears of it.
            id = team?.Id ?? room.Realm.Invitations.Find(one => one.Host == host && one.Team != null && FindTeam(one.Team.Teamid) == null)?.Team!.Teamid
                ?? NewId();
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

    /// <summary>All who have invited him there hear whether he comes.</summary>
    void Confirm(Player player, Client_Instance_Team_Invite_Confirm_Req request)
    {
        var invitations = room.Realm.Invitations.Take(one => one.Guest == IdOf(player) && one.Team?.Teamid == request.Teamid);
        var team = invitations.Count == 0 ? null
            : FindTeam(request.Teamid) ?? new Team { Id = request.Teamid, Began = Now, Members = { invitations[0].Host } };
        var result = team == null ? Result.NobodyThere
            : book.Of(IdOf(player)) != null ? Result.HasTeam
            : !HasRoom(team) ? Result.IsFull
            : !book.Teams.Contains(team) && book.Of(team.Members[0]) != null || AvoidEachOther(player, team.Members[0]) ? Result.NobodyThere
            : Result.Done;
        int answer = result == Result.Done ? request.Confirm : 0;
        if (answer == Yes)
        {
            if (!book.Teams.Contains(team!))
                Begin(team!);
            Join(team!, IdOf(player));
        }
        foreach (var one in invitations)
        {
            Answer(one.Host, ServerMessageID.ServerInstanceTeamInviteConfirmNtf, new Server_Instance_Team_Invite_Confirm_Ntf
            {
                Teamid = request.Teamid, Confirm = answer, Inviteename = player.Role.Card.Name,
            });
        }
        player.Send(ServerMessageID.ServerInstanceTeamInviteConfirmRsp, new Server_Instance_Team_Invite_Confirm_Rsp
        {
            Ret = (int)result, Teamid = request.Teamid, Confirm = request.Confirm,
        });
    }

    Team? FindTeam(string id) => book.Teams.Find(team => team.Id == id);

    /// <summary>Who has a team can't come along with another one.</summary>
    void ForgetWishesOf(ulong role)
    {
        foreach (var asked in book.Teams)
            asked.Wishes.Remove(role);
    }

    void Join(Team team, ulong role)
    {
        ForgetWishesOf(role);
        team.Members.Add(role);
        team.IsRecruiting &= HasRoom(team);
        Changed(team);
        TellLines(role, team, isIn: true);
    }

    /// <summary>Those in which there is room for one more.</summary>
    void TellTeams(Player player, Client_Get_Instance_Team_List request) =>
        player.Send(ServerMessageID.ServerGetInstanceTeamList, new Server_Get_Instance_Team_List
        {
            Type = request.Type,
            PeoplePattern = request.PeoplePattern,
            TeamList =
            {
                Peer.WhatFits(book.Teams.Where(team => HasRoom(team) && (request.Type == 0 || request.Type == team.Dungeon)
                    && team.Members.Any(book.There.ContainsKey)).Select(Describe)),
            },
        });

    void Ask(Player player, Client_Instance_Team_Join_Apply_Req request)
    {
        var team = FindTeam(request.Teamid);
        Answer(player, team == null ? Result.NobodyThere : Ask(player, team), request.Teamid);
    }

    /// <summary>One answer stands for all: one team that has heard the wish is enough.</summary>
    void AskAll(Player player, Client_Instance_Team_Batch_Join_Apply_Req request)
    {
        var asked = book.Teams.Where(team => request.Type == 0 || request.Type == team.Dungeon).ToArray();
        var result = asked.Select(team => Ask(player, team)).DefaultIfEmpty(Result.NobodyThere).Min();
        Answer(player, result, book.Of(IdOf(player))?.Id ?? "");
    }

    static void Answer(Player player, Result result, string team) => player.Send(
        ServerMessageID.ServerInstanceTeamJoinApplyRsp, new Server_Instance_Team_Join_Apply_Rsp { Ret = (int)result, Teamid = team });

    Result Ask(Player player, Team team)
    {
        if (book.Of(IdOf(player)) != null)
            return Result.HasTeam;
        if (room.Realm.Chat.IsBlocked(team.Members[0], IdOf(player)))
            return Result.NobodyThere;
        if (!HasRoom(team) || team.Wishes.Count >= MostWishes || room.Realm.AskTooMany(player.Role, team.Wishes.Keys))
            return Result.IsFull;
        if (team.IsOpen && room.Realm.MayJoin(player.Role, team.Members, most: 1))
        {
            Join(team, IdOf(player));
        }
        else if (team.Wishes.TryAdd(IdOf(player), (long)room.Clock))
        {
            book.Save();
            TellWishes(team);
        }
        return Result.Done;
    }

    TeamApplyList WishesOf(Team team) => new()
    {
        ApplyMemberList =
        {
            from wish in team.Wishes
            let role = room.Realm.Players.Find(wish.Key)
            where role != null
            select new TeamApplicantInfo { RoleBaseInfo = role.Card, ApplyTime = (ulong)wish.Value },
        },
    };

    /// <summary>Who leads the team hears who wants to join, until nobody waits any more.</summary>
    void TellWishes(Team team)
    {
        if (team.Wishes.Count > 0)
        {
            Find(team.Members[0])?.Send(ServerMessageID.ServerInstanceTeamJoinApplyNtf,
                new Server_Instance_Team_Join_Apply_Ntf { Teamid = team.Id, Applylist = WishesOf(team) });
        }
    }

    Team? LedBy(Player player) => book.Teams.Find(team => team.Members[0] == IdOf(player));

    void Decide(Player player, Client_Instance_Team_Join_Confirm_Req request)
    {
        ulong role = (ulong)request.Applicantid;
        var team = LedBy(player);
        var result = team == null ? Result.NotAllowed
            : !team.Wishes.Remove(role) || !room.Realm.IsAround(role) ? Result.NobodyThere
            : request.Confirm == Yes && !HasRoom(team) ? Result.IsFull
            : Result.Done;
        if (result == Result.Done)
        {
            if (request.Confirm == Yes)
                Join(team!, role);
            else
                book.Save();
            Answer(role, ServerMessageID.ServerInstanceTeamJoinConfirmNtf,
                new Server_Instance_Team_Join_Confirm_Ntf { Teamid = team!.Id, Confirm = request.Confirm });
        }
        player.Send(ServerMessageID.ServerInstanceTeamJoinConfirmRsp, new Server_Instance_Team_Join_Confirm_Rsp
        {
            Ret = (int)result, Teamid = request.Teamid, Applicantid = request.Applicantid, Confirm = request.Confirm,
        });
        if (team != null)
            TellWishes(team);
    }

    void Clear(Player player, Client_Instance_Team_Clear_Join_Apply_List_Req request)
    {
        var team = LedBy(player);
        if (team != null)
        {
            team.Wishes.Clear();
            book.Save();
            Tell(team, ServerMessageID.ServerInstanceTeamClearJoinApplyListNtf,
                new Server_Instance_Team_Clear_Join_Apply_List_Ntf { Teamid = team.Id, Applylist = new TeamApplyList() });
        }
        player.Send(ServerMessageID.ServerInstanceTeamClearJoinApplyListRsp,
            new Server_Instance_Team_Clear_Join_Apply_List_Rsp { Ret = ResultOf(team != null), Teamid = request.Teamid });
    }

    /// <summary>From now on anybody may join, or must ask. Those who wait come along.</summary>
    void Open(Player player, Client_Instance_Team_Join_Apply_Auto_Consent request)
    {
        var team = LedBy(player);
        if (team != null)
        {
            team.IsOpen = request.Isyes;
            Changed(team);
            Tell(team, ServerMessageID.ServerInstanceTeamJoinApplyAutoConsentNtf,
                new Server_Instance_Team_Join_Apply_Auto_Consent_Ntf { Teamid = team.Id, Isyes = team.IsOpen });
        }
        player.Send(ServerMessageID.ServerInstanceTeamJoinApplyAutoConsent, new Server_Instance_Team_Join_Apply_Auto_Consent
        {
            Ret = ResultOf(team != null), Teamid = request.Teamid, Isyes = request.Isyes,
        });
        if (team == null)
            return;
        foreach (ulong role in team.Wishes.Keys.Where(role => team.IsOpen && room.Realm.IsAround(role)).ToArray())
        {
            if (HasRoom(team))
                Join(team, role);
        }
    }
}
