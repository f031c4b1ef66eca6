using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>
/// What players are asked by others, and haven't answered yet. Whoever has lost his line, goes to another room or comes back to servers
/// that began anew is asked there again: his client knows what it asks already. Who has invited somebody that goes away hears it.
/// The answers wait for whoever has asked, too.
/// </summary>
sealed class Invitations
{
    const string File = "all";

    /// <summary>So long clients need at most to come back when the servers begin anew.</summary>
    static readonly TimeSpan patience = TimeSpan.FromMinutes(1);

    readonly Realm realm;
    readonly TimeProvider clock;
    readonly RecordFolder<List<Invitation>> files;
    readonly List<Invitation> open;
    bool isKept = true;

    /// <summary>By who has asked: what he couldn't hear yet, and since which timestamp.</summary>
    readonly List<(ulong Role, long Since, Action Tell)> answers = [];

    /// <summary>Lobby and rooms invite. Nobody else is asked or told anything while it is held.</summary>
    readonly Lock gate = new();

    public Invitations(Realm realm, string folder, TimeProvider clock)
    {
        (this.realm, this.clock) = (realm, clock);
        files = new RecordFolder<List<Invitation>>(folder);
        open = files.Load(File) ?? [];
        long began = clock.GetTimestamp();
        realm.Lobby.Moved += (role, isThere) =>
        {
            if (isThere)
                Repeat(role.Card.RoleId);
        };
        realm.Lobby.Keeping += Keep;
        realm.Lobby.Repeat(TimeSpan.FromSeconds(1), () =>
        {
            if (clock.GetElapsedTime(began) > patience)
                GiveUp();
        });
    }

    /// <summary>Who asks again before he has an answer waits for one all the same, in whatever words he has asked.</summary>
    public void Add(Invitation invitation)
    {
        lock (gate)
        {
            bool isNew = open.RemoveAll(invitation.IsLike) == 0;
            open.Add(invitation);
            if (isNew)
                Save();
        }
        Ask(invitation);
    }

    public Invitation? Find(Predicate<Invitation> which)
    {
        lock (gate)
            return open.Find(which);
    }

    /// <summary>They are answered, or no longer hold.</summary>
    public IReadOnlyList<Invitation> Take(Predicate<Invitation> which)
    {
        lock (gate)
        {
            var taken = open.FindAll(which);
            if (taken.Count > 0)
            {
                open.RemoveAll(taken.Contains);
                Save();
            }
            return taken;
        }
    }

    /// <summary>Tells a role something that nobody will say again: as soon as its client has made the room in which it is.</summary>
    public void Answer(ulong role, Action tell)
    {
        lock (gate)
            answers.Add((role, clock.GetTimestamp(), tell));
        if (realm.Teams.IsThere(role))
            TellAnswers(role);
    }

    /// <summary>Somebody is back.</summary>
    public void Repeat(ulong guest)
    {
        Invitation[] his;
        lock (gate)
            his = [.. open.Where(one => one.Guest == guest)];
        foreach (var one in his)
            Ask(one);
    }

    /// <summary>Somebody sees his room now.</summary>
    public void TellAnswers(ulong role)
    {
        (ulong Role, long Since, Action Tell)[] his;
        lock (gate)
        {
            answers.RemoveAll(one => clock.GetElapsedTime(one.Since) > EntryTokens<ulong>.TimeToReturn);
            his = [.. answers.Where(one => one.Role == role)];
            answers.RemoveAll(his.Contains);
        }
        foreach (var one in his)
            one.Tell();
    }

    void Ask(Invitation one)
    {
        if (realm.Chat.IsBlocked(one.Guest, one.Host))
            return;
        if (one.Guild != null)
            realm.Lobby.Tell(one.Guest, ServerMessageID.ServerGuildInviteRsp, one.Guild);
        if (one.Home != null)
            realm.Lobby.Tell(one.Guest, ServerMessageID.ServerInviteNotify, one.Home);
        if (one.Team != null)
            realm.Teams.Tell(one.Guest, ServerMessageID.ServerInstanceTeamInviteNtf, one.Team);
        if (one.Start != null)
            realm.Teams.Tell(one.Guest, ServerMessageID.ServerInstanceTeamNotifyMemberPrepareNtf, one.Start);
    }

    void GiveUp()
    {
        Invitation[] vain;
        lock (gate)
            vain = [.. open];
        vain = [.. vain.Where(one => !realm.IsAround(one.Guest))];
        foreach (var one in vain.Length == 0 ? [] : Take(vain.Contains))
        {
            string name = realm.Players.Find(one.Guest)?.Card.Name ?? "";
            if (one.Guild != null)
            {
                Answer(one.Host, () => realm.Lobby.Tell(one.Host, ServerMessageID.ServerGuildReinviteRsp,
                    new Server_Guild_Reinvite_Rsp { Errcode = ReinviteErrorCode.ReinviteOnline, Player = name }));
            }
            if (one.Home != null)
            {
                realm.Lobby.Tell(one.Host, ServerMessageID.ServerInviteAckNotify,
                    new Server_InviteAckNotify { Uid = $"{one.Host}", Inviteuid = $"{one.Guest}", Seq = one.Home.Seq });
            }
            if (one.TeamId != null)
            {
                Answer(one.Host, () => realm.Teams.Tell(one.Host, ServerMessageID.ServerInstanceTeamInviteConfirmNtf,
                    new Server_Instance_Team_Invite_Confirm_Ntf { Teamid = one.TeamId, Inviteename = name }));
            }
        }
    }

    void Save()
    {
        isKept = false;
        Keep();
    }

    /// <summary>What can't be written now is tried again.</summary>
    void Keep()
    {
        lock (gate)
        {
            isKept = isKept || AtomicFiles.Try("Who is invited", () => files.Save(File, open));
        }
    }
}

/// <summary>One of the messages says what to, as the guest's client hears it.</summary>
/// <param name="Host">The role that asks.</param>
sealed record Invitation(ulong Host, ulong Guest)
{
    public Server_Guild_Invite_Rsp? Guild { get; init; }

    public Server_InviteNotify? Home { get; init; }

    public Server_Instance_Team_Invite_Ntf? Team { get; init; }

    /// <summary>He is in the team, and is to get ready.</summary>
    public Server_Instance_Team_Notify_Member_Prepare_Ntf? Start { get; init; }

    /// <summary>Whether the same host asks the same guest for the same kind of thing.</summary>
    public bool IsLike(Invitation other) => (Host, Guest, Guild == null, Home == null, Team == null)
        == (other.Host, other.Guest, other.Guild == null, other.Home == null, other.Team == null);

    [JsonIgnore]
    public string? TeamId => Team?.Teamid ?? Start?.Teamid;
}
