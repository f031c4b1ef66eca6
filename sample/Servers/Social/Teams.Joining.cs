using Tovrin;

namespace Servers;

// How players come together: they are invited, or ask to join.
sealed partial class Teams
{
    const int MostWishes = 20;

    /// <summary>By team and role. A team begins when the first of them comes along; until then nobody hears of it.</summary>
    readonly Dictionary<(string Team, ulong Role), Team> invited = [];

    void ListenToWishes()
    {
        room.On(ClientMessageID.ClientInstanceTeamInviteReq, Client_Instance_Team_Invite_Req.Parser, Invite);
        room.On(ClientMessageID.ClientInstanceTeamInviteConfirmReq, Client_Instance_Team_Invite_Confirm_Req.Parser, Confirm);
        room.On(ClientMessageID.ClientGetInstanceTeamList, Client_Get_Instance_Team_List.Parser, TellTeams);
        room.On(ClientMessageID.ClientInstanceTeamJoinApplyReq, Client_Instance_Team_Join_Apply_Req.Parser, Ask);
        room.On(ClientMessageID.ClientInstanceTeamBatchJoinApplyReq, Client_Instance_Team_Batch_Join_Apply_Req.Parser, (player, _) =>
        {
            foreach (var team in teams.Where(HasRoom).ToArray())
                Ask(player, team);
        });
        room.On(ClientMessageID.ClientInstanceTeamJoinApplyList, Client_Instance_Team_Join_Apply_List.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerInstanceTeamJoinApplyList, new Server_Instance_Team_Join_Apply_List
            {
                Teamid = request.Teamid, Applylist = LedBy(player) is { } team ? WishesOf(team) : new TeamApplyList(),
            }));
        room.On(ClientMessageID.ClientInstanceTeamJoinConfirmReq, Client_Instance_Team_Join_Confirm_Req.Parser, Decide);
        room.On(ClientMessageID.ClientInstanceTeamClearJoinApplyListReq, Client_Instance_Team_Clear_Join_Apply_List_Req.Parser, Clear);
        room.On(ClientMessageID.ClientInstanceTeamJoinApplyAutoConsent, Client_Instance_Team_Join_Apply_Auto_Consent.Parser, Open);
        room.On(ClientMessageID.ClientInstanceTeamRecruit, Client_Instance_Team_Recruit.Parser, (player, _) =>
        {
            if (LedBy(player) is not { } team)
                return;
            team.IsRecruiting = true;
            Tell(team);
        });
    }

    static bool HasRoom(Team team) => team.Members.Count < Most;

    void Invite(Player player, Client_Instance_Team_Invite_Req request)
    {
        var team = Of(IdOf(player));
        var other = Find((ulong)request.Inviteeid);
        var result = other == null || other == player ? Result.NobodyThere
            : Of(IdOf(other)) != null ? Result.HasTeam
            : team != null && !HasRoom(team) ? Result.IsFull
            : Result.Done;
        if (result == Result.Done)
        {
            team ??= invited.Values.FirstOrDefault(begun => begun.Members[0] == IdOf(player))
                ?? new Team
                {
                    Id = Guid.NewGuid().ToString("N"), Began = (ulong)DateTimeOffset.UtcNow.ToUnixTimeMilliseconds(),
                    Members = { IdOf(player) },
                };
            invited[(team.Id, IdOf(other!))] = team;
            other!.Send(ServerMessageID.ServerInstanceTeamInviteNtf, new Server_Instance_Team_Invite_Ntf
            {
                Teamid = team.Id, Inviterid = (int)IdOf(player), Invitername = player.Role.Card.Name, Inviterlevel = player.Role.Card.Level,
            });
        }
        player.Send(ServerMessageID.ServerInstanceTeamInviteRsp, new Server_Instance_Team_Invite_Rsp
        {
            Ret = (int)result, Teamid = team?.Id ?? "", Inviteeid = request.Inviteeid,
        });
    }

    void Confirm(Player player, Client_Instance_Team_Invite_Confirm_Req request)
    {
        var result = !invited.Remove((request.Teamid, IdOf(player)), out var team) ? Result.NotAllowed
            : Of(IdOf(player)) != null ? Result.HasTeam
            : !HasRoom(team) ? Result.IsFull
            : !teams.Contains(team) && Of(team.Members[0]) != null ? Result.NobodyThere
            : Result.Done;
        player.Send(ServerMessageID.ServerInstanceTeamInviteConfirmRsp, new Server_Instance_Team_Invite_Confirm_Rsp
        {
            Ret = (int)result, Teamid = request.Teamid, Confirm = request.Confirm,
        });
        if (result != Result.Done)
            return;
        Find(team!.Members[0])?.Send(ServerMessageID.ServerInstanceTeamInviteConfirmNtf, new Server_Instance_Team_Invite_Confirm_Ntf
        {
            Teamid = team.Id, Confirm = request.Confirm, Inviteename = player.Role.Card.Name,
        });
        if (request.Confirm != Yes)
            return;
        if (!teams.Contains(team))
        {
            teams.Add(team);
            TellLines(team.Members[0], team, isIn: true);
        }
        Join(team, IdOf(player));
    }

    void Join(Team team, ulong role)
    {
        foreach (var asked in teams)
            asked.Wishes.Remove(role);
        team.Members.Add(role);
        team.IsRecruiting &= HasRoom(team);
        Tell(team);
        TellLines(role, team, isIn: true);
    }

    /// <summary>Those in which there is room for one more.</summary>
    void TellTeams(Player player, Client_Get_Instance_Team_List request) =>
        player.Send(ServerMessageID.ServerGetInstanceTeamList, new Server_Get_Instance_Team_List
        {
            Type = request.Type,
            PeoplePattern = request.PeoplePattern,
            TeamList = { teams.Where(team => HasRoom(team) && There(team).Length > 0).Select(Describe) },
        });

    void Ask(Player player, Client_Instance_Team_Join_Apply_Req request)
    {
        var team = teams.Find(team => team.Id == request.Teamid);
        player.Send(ServerMessageID.ServerInstanceTeamJoinApplyRsp, new Server_Instance_Team_Join_Apply_Rsp
        {
            Ret = (int)(team == null ? Result.NobodyThere : Ask(player, team)), Teamid = request.Teamid,
        });
    }

    Result Ask(Player player, Team team)
    {
        if (Of(IdOf(player)) != null)
            return Result.HasTeam;
        if (!HasRoom(team) || team.Wishes.Count >= MostWishes)
            return Result.IsFull;
        if (team.IsOpen)
        {
            Join(team, IdOf(player));
        }
        else if (team.Wishes.TryAdd(IdOf(player), DateTimeOffset.UtcNow.ToUnixTimeSeconds()))
        {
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

    Team? LedBy(Player player) => teams.Find(team => team.Members[0] == IdOf(player));

    void Decide(Player player, Client_Instance_Team_Join_Confirm_Req request)
    {
        ulong role = (ulong)request.Applicantid;
        var team = LedBy(player);
        var result = team == null ? Result.NotAllowed
            : !team.Wishes.Remove(role) || Find(role) == null ? Result.NobodyThere
            : request.Confirm == Yes && !HasRoom(team) ? Result.IsFull
            : Result.Done;
        player.Send(ServerMessageID.ServerInstanceTeamJoinConfirmRsp, new Server_Instance_Team_Join_Confirm_Rsp
        {
            Ret = (int)result, Teamid = request.Teamid, Applicantid = request.Applicantid, Confirm = request.Confirm,
        });
        if (result != Result.Done)
            return;
        Find(role)!.Send(ServerMessageID.ServerInstanceTeamJoinConfirmNtf,
            new Server_Instance_Team_Join_Confirm_Ntf { Teamid = team!.Id, Confirm = request.Confirm });
        if (request.Confirm == Yes)
            Join(team, role);
        TellWishes(team);
    }

    void Clear(Player player, Client_Instance_Team_Clear_Join_Apply_List_Req request)
    {
        var team = LedBy(player);
        team?.Wishes.Clear();
        player.Send(ServerMessageID.ServerInstanceTeamClearJoinApplyListRsp,
            new Server_Instance_Team_Clear_Join_Apply_List_Rsp { Ret = ResultOf(team != null), Teamid = request.Teamid });
    }

    /// <summary>From now on anybody may join, or must ask. Those who wait come along.</summary>
    void Open(Player player, Client_Instance_Team_Join_Apply_Auto_Consent request)
    {
        var team = LedBy(player);
        player.Send(ServerMessageID.ServerInstanceTeamJoinApplyAutoConsent, new Server_Instance_Team_Join_Apply_Auto_Consent
        {
            Ret = ResultOf(team != null), Teamid = request.Teamid, Isyes = request.Isyes,
        });
        if (team == null)
            return;
        team.IsOpen = request.Isyes;
        foreach (var member in There(team))
        {
            member.Send(ServerMessageID.ServerInstanceTeamJoinApplyAutoConsentNtf,
                new Server_Instance_Team_Join_Apply_Auto_Consent_Ntf { Teamid = team.Id, Isyes = team.IsOpen });
        }
        Tell(team);
        foreach (ulong role in team.Wishes.Keys.Where(role => team.IsOpen && Find(role) != null).ToArray())
        {
            if (HasRoom(team))
                Join(team, role);
        }
    }
}
