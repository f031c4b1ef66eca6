using Tovrin;

namespace Servers;

/// <summary>
/// Invitations that haven't been answered yet. They are sent again after a lost connection or a room change; clients recognize the
/// repeated ones. If the guest goes offline, the host is notified. Answers also wait until the host is online.
/// </summary>
sealed class Invitations
{
    readonly Realm realm;
    readonly TimeProvider clock;
    readonly List<Invitation> pending = [];

    /// <summary>Answers that the host couldn't receive yet, and since when they have been waiting.</summary>
    readonly List<(ulong Role, long Since, Action Send)> answers = [];

    public Invitations(Realm realm, TimeProvider clock)
    {
        (this.realm, this.clock) = (realm, clock);
        realm.Lobby.PresenceChanged += (role, isOnline) =>
        {
            if (isOnline)
                Resend(role.Card.RoleId);
        };
        realm.Lobby.Repeat(TimeSpan.FromSeconds(1), CancelUnreachable);
    }

    /// <summary>Asking again replaces the pending invitation instead of adding a second one.</summary>
    public void Add(Invitation invitation)
    {
        pending.RemoveAll(invitation.IsSameKind);
        pending.Add(invitation);
        Send(invitation);
    }

    public Invitation? Find(Predicate<Invitation> match) => pending.Find(match);

    /// <summary>Removes invitations that are answered or no longer valid.</summary>
    public IReadOnlyList<Invitation> Take(Predicate<Invitation> match)
    {
        var taken = pending.FindAll(match);
        pending.RemoveAll(taken.Contains);
        return taken;
    }

    /// <summary>Sends an answer when the character's client has loaded its room. Unlike invitations, answers aren't repeated.</summary>
    public void AddAnswer(ulong role, Action send)
    {
        answers.Add((role, clock.GetTimestamp(), send));
        if (realm.Teams.IsInRoom(role))
            SendAnswers(role);
    }

    /// <summary>Sends pending invitations again to a player who is online again, or has changed rooms.</summary>
    public void Resend(ulong guest)
    {
        foreach (var invitation in pending.Where(invitation => invitation.Guest == guest))
            Send(invitation);
    }

    /// <summary>Sends the waiting answers to a player whose client has loaded its room.</summary>
    public void SendAnswers(ulong role)
    {
        answers.RemoveAll(answer => clock.GetElapsedTime(answer.Since) > EntryTokens<ulong>.TimeToReconnect);
        var due = answers.FindAll(answer => answer.Role == role);
        answers.RemoveAll(due.Contains);
        foreach (var answer in due)
            answer.Send();
    }

    void Send(Invitation invitation)
    {
        if (realm.Friends.HasBlocked(invitation.Guest, invitation.Host))
            return;
        if (invitation.Guild != null)
            realm.Lobby.Send(invitation.Guest, ServerMessageID.ServerGuildInviteRsp, invitation.Guild);
        if (invitation.Home != null)
            realm.Lobby.Send(invitation.Guest, ServerMessageID.ServerInviteNotify, invitation.Home);
        if (invitation.Team != null)
            realm.Teams.Send(invitation.Guest, ServerMessageID.ServerInstanceTeamInviteNtf, invitation.Team);
    }

    void CancelUnreachable()
    {
        foreach (var invitation in Take(invitation => !realm.IsOnline(invitation.Guest)))
        {
            string name = realm.Players.Find(invitation.Guest)?.Card.Name ?? "";
            if (invitation.Guild != null)
            {
                AddAnswer(invitation.Host, () => realm.Lobby.Send(invitation.Host, ServerMessageID.ServerGuildReinviteRsp,
                    new Server_Guild_Reinvite_Rsp { Errcode = ReinviteErrorCode.ReinviteOnline, Player = name }));
            }
            if (invitation.Home != null)
            {
                AddAnswer(invitation.Host, () => realm.Lobby.Send(invitation.Host, ServerMessageID.ServerInviteAckNotify,
                    new Server_InviteAckNotify { Uid = $"{invitation.Host}", Inviteuid = $"{invitation.Guest}", Seq = invitation.Home.Seq }));
            }
            if (invitation.Team != null)
            {
                AddAnswer(invitation.Host, () => realm.Teams.Send(invitation.Host, ServerMessageID.ServerInstanceTeamInviteConfirmNtf,
                    new Server_Instance_Team_Invite_Confirm_Ntf { Teamid = invitation.Team.Teamid, Inviteename = name }));
            }
        }
    }
}

/// <summary>Exactly one of the messages is set: the one that the guest's client receives.</summary>
/// <param name="Host">The character that has sent the invitation.</param>
sealed record Invitation(ulong Host, ulong Guest)
{
    public Server_Guild_Invite_Rsp? Guild { get; init; }

    public Server_InviteNotify? Home { get; init; }

    public Server_Instance_Team_Invite_Ntf? Team { get; init; }

    /// <summary>Whether both are the same kind of invitation from the same host to the same guest.</summary>
    public bool IsSameKind(Invitation other) => (Host, Guest, Guild == null, Home == null, Team == null)
        == (other.Host, other.Guest, other.Guild == null, other.Home == null, other.Team == null);
}
