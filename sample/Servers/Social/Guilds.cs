/*
 * Keeps a realm's guilds in memory, loaded once from the database, and answers the lobby messages
 * with which players found, join, run and leave them. The constructor loads the records and then
 * registers the handlers; most requests pass through HandleRequest to Execute, which picks the
 * operation and returns an error code. Operations change a GuildRecord first and then call
 * SaveAndSend, which writes the record and sends the new state to its members. Join is the one
 * place that adds members, and it keeps each character in at most one guild, which GuildOf relies
 * on. A guild whose last member is gone is deleted, so stored guilds have at least one member.
 */
using Tovrin;

namespace Servers;

/// <summary>The guilds of a realm, and what their members can do.</summary>
public sealed class Guilds
{
    const int MaxNameLength = 24;
    /// <summary>
    /// Limits notices and slogans, and also the serialized size of an icon in bytes.
    /// </summary>
    const int MaxTextLength = 200;
    /// <summary>
    /// How many requests to join can wait in one guild. Clients receive it as the maximum in
    /// Describe.
    /// </summary>
    const int MaxRequests = 30;

    /// <summary>The id of the notice that a member has left, see <see cref="Server_Guild_Remind"/>.</summary>
    const int MemberHasLeft = 1;

    /// <summary>The type of guild channels in the chat.</summary>
    const uint GuildChannel = 5;

    /// <summary>
    /// The entry at index 0 is level 1. An entry's Honour is the price of leaving that level for
    /// the next one.
    /// </summary>
    static readonly GuildLevel[] levels = Json.Table<GuildLevel[]>("guilds");

    readonly Realm realm;
    readonly TimeProvider clock;
    readonly Records<GuildRecord> records;
    /// <summary>
    /// By guild id. Removing a guild from here is what makes GuildOf report its former members as
    /// having no guild.
    /// </summary>
    readonly Dictionary<long, GuildRecord> guilds = [];

    /// <summary>The latest id. Ids are never used again.</summary>
    long lastId;

    public Guilds(Realm realm, string kind, TimeProvider clock)
    {
        (this.realm, this.clock) = (realm, clock);
        records = new Records<GuildRecord>(realm.Database, kind);
        // Deleted guilds count too, so that their ids stay retired. Keys that aren't numbers count
        // as 0, and the appended 0 keeps Max from throwing when there are no keys. With the keys
        // "3" and "7", lastId is 7 and the next guild gets 8.
        lastId = records.KeysEverUsed.Select(key => long.TryParse(key, out long id) ? id : 0).Append(0).Max();
        foreach (var (_, guild) in records.All)
            guilds[guild.Id] = guild;
        var lobby = realm.Lobby;
        // Runs when a character comes online and also when it goes offline, because the member
        // list that SendGuild sends contains each member's status and last time online.
        lobby.PresenceChanged += (role, _) =>
        {
            if (GuildOf(role.Card.RoleId) is not { } guild)
                return;
            foreach (ulong member in guild.Members.Keys)
                SendGuild(member);
        };
        lobby.On(ClientMessageID.ClientGuildRegister, Client_Guild_Register.Parser, ServerMessageID.ServerBanText,
            (role, _) => Register(role.Card.RoleId));
        lobby.On(ClientMessageID.ClientGuildReq, Client_Guild_Req.Parser, ServerMessageID.ServerGuildRsp, HandleRequest);
        // Searching shows the guild as outsiders see it, even to its own members. Without a match,
        // the response is left at its defaults.
        lobby.On(ClientMessageID.ClientSearchGuildReq, Client_Search_Guild_Req.Parser, ServerMessageID.ServerSearchGuildRsp,
            (_, request) => Find(request.Name) is { } guild
                ? new Server_Search_Guild_Rsp { Issearch = true, Guildinfo = Describe(guild, forMembers: false) }
                : new Server_Search_Guild_Rsp());
        // The response has one entry for each requested id, in the same order, including players
        // without a guild.
        lobby.On(ClientMessageID.ClientGetGuildnameReq, Client_Get_Guildname_Req.Parser, ServerMessageID.ServerGetGuildnameRsp,
            (_, request) => new Server_Get_Guildname_Rsp { Guildlist = { request.RoleidList.Select(NameOf) } });
        lobby.On(ClientMessageID.ClientGuildInviteReq, Client_Guild_Invite_Req.Parser, ServerMessageID.ServerGuildReinviteRsp, Invite);
        lobby.On(ClientMessageID.ClientGuildReinviteReq, Client_Guild_Reinvite_Req.Parser, ServerMessageID.ServerGuildRsp, AnswerInvitation);
        lobby.On(ClientMessageID.ClientUpgradeGuildlevelReq, Client_Upgrade_Guildlevel_Req.Parser,
            ServerMessageID.ServerUpgradeGuildlevelReq, LevelUp);
    }

    /// <summary>Adds honour that a player has earned for their guild. Does nothing if they have no guild.</summary>
    public void AddHonour(ulong role, int amount)
    {
        if (GuildOf(role) is not { } guild)
            return;
        // The two amounts part ways later: LevelUp spends the guild's honour, while a member's
        // contribution stays and decides the guild's activity and who succeeds a president.
        guild.Honour += amount;
        guild.Members[role].Contribution += amount;
        SaveAndSend(guild);
    }

    /// <summary>Call this before a character is deleted.</summary>
    internal void RemoveCharacter(ulong role)
    {
        // Leaving the guild comes while the character still exists, because RemoveMember looks up
        // its name for the notice to the other members.
        if (GuildOf(role) is { } guild)
            RemoveMember(guild, role);
        // The filter does the work: Remove withdraws the request and returns true only where there
        // was one, so just the changed guilds are saved. The list is complete before SaveAndSend
        // starts.
        SaveAndSend([.. guilds.Values.Where(other => other.Wishes.Remove(role))]);
    }

    /// <summary>
    /// A level outside the table uses the nearest entry instead of throwing. With 5 entries, level
    /// 1 reads index 0, and level 7 reads index 4.
    /// </summary>
    static GuildLevel LevelOf(GuildRecord guild) => levels[Math.Clamp(guild.Level, 1, levels.Length) - 1];

    /// <summary>
    /// A line feed is the one control character allowed, so text with tabs or carriage returns is
    /// refused.
    /// </summary>
    static bool IsValid(string text, int longest) => NameRules.FitsLength(text, longest)
        && !text.Any(letter => char.IsControl(letter) && letter != '\n');

    /// <summary>Sends the state of the guild to a player who has entered a room.</summary>
    /// <returns>Whether the player may write in the chat.</returns>
    Server_Ban_Text Register(ulong role)
    {
        // A player without a guild skips the channel but still gets SendGuild, which then tells
        // the client that there is no guild.
        if (GuildOf(role) is { } guild)
            UpdateChannel(role, guild, isMember: true);
        SendGuild(role);
        // The sample servers ban nobody from social features.
        realm.Lobby.Send(role, ServerMessageID.ServerBanSocial, new Server_Ban_Social());
        return realm.Chat.BanOf(role);
    }

    /// <summary>
    /// Execute runs before the lists are filled, so they show the result of the request: a new
    /// application is already listed, and a player who has just joined has none left.
    /// </summary>
    Server_Guild_Rsp HandleRequest(RoleRecord role, Client_Guild_Req request)
    {
        ulong id = role.Card.RoleId;
        var response = new Server_Guild_Rsp { Opcode = request.Opcode, Errcode = Execute(id, request) };
        // The list leaves out the player's own guild and starts with the most active one. After a
        // successful creation, GuildOf can't be null, because Join has just added the founder.
        if (request.Opcode == GuildCode.CodeGuildList)
        {
            response.Guild.Add(guilds.Values.Where(guild => !guild.Members.ContainsKey(id)).OrderByDescending(ActivityOf)
                .Select(guild => Describe(guild, forMembers: false)));
        }
        else if (request.Opcode == GuildCode.CodeGuildCreate && response.Errcode == GuildErrorCode.ErrGuildOk)
            response.Guild.Add(Describe(GuildOf(id)!, forMembers: true));
        // Sent with every response, including failures, so that the client always knows which
        // guilds the player is waiting for.
        response.Applylist.Add(guilds.Values.Where(guild => guild.Wishes.ContainsKey(id)).Select(guild => guild.Id));
        return response;
    }

    /// <summary>
    /// The first switch handles what players without a guild can do. Everything after it needs a
    /// guild and, for most operations, a rank.
    /// </summary>
    GuildErrorCode Execute(ulong role, Client_Guild_Req request)
    {
        switch (request.Opcode)
        {
            case GuildCode.CodeGuildList:
                return GuildErrorCode.ErrGuildOk;
            case GuildCode.CodeGuildCreate:
                return Create(role, request);
            case GuildCode.CodeGuildApply:
                return RequestToJoin(role, request.Guildid);
        }
        if (GuildOf(role) is not { } guild)
            return GuildErrorCode.ErrGuildHaveexit;
        // This may be nobody in the guild; otherRank is null then.
        ulong other = (ulong)request.Targetroleid;

        // A lower number is a higher rank.
        var (rank, otherRank) = (guild.Members[role].Post, guild.Members.GetValueOrDefault(other)?.Post);
        bool leads = rank <= GuildPost.PostVicepresident;
        // Both texts are checked for every operation that gets here, even if it uses neither of
        // them.
        if (!IsValid(request.Notice, MaxTextLength) || !IsValid(request.Slogan, MaxTextLength))
            return GuildErrorCode.ErrGuildFail;
        if (WordFilter.HasOffensiveWords(request.Notice) || WordFilter.HasOffensiveWords(request.Slogan))
            return GuildErrorCode.ErrGuildMaskword;
        // The null check applies to both operations. Appoint indexes the member list with this id
        // and would throw for somebody who isn't in it.
        if (request.Opcode is GuildCode.CodeGuildRemove or GuildCode.CodeGuildAppoint && otherRank == null)
            return GuildErrorCode.ErrGuildNomember;
        // Cases that return have already saved through the method they call. Cases that break
        // share the SaveAndSend after the switch.
        switch (request.Opcode)
        {
            case GuildCode.CodeGuildExit:
                RemoveMember(guild, role);
                return GuildErrorCode.ErrGuildOk;
            case GuildCode.CodeGuildDisband when rank == GuildPost.PostPresident:
                Disband(guild);
                return GuildErrorCode.ErrGuildOk;
            // The rank must be strictly higher, so a vice president can remove ordinary members,
            // but not another vice president, the president or themselves.
            case GuildCode.CodeGuildRemove when rank < otherRank:
                RemoveMember(guild, other);
                return GuildErrorCode.ErrGuildOk;
            // Presidents can't change their own post, which could leave the guild without a
            // president. They hand it over by appointing somebody else.
            case GuildCode.CodeGuildAppoint when rank == GuildPost.PostPresident && role != other:
                return Appoint(guild, other, request.Post);
            // Only somebody who has asked can be accepted. If the guild is full, Join fails before
            // it touches the requests, so this one keeps waiting.
            case GuildCode.CodeGuildApplyAgree when leads:
                return guild.Wishes.ContainsKey(other) ? Join(guild, other) : GuildErrorCode.ErrGuildNomember;
            case GuildCode.CodeGuildApplyRefuse when leads:
                guild.Wishes.Remove(other);
                break;
            // Opening the guild doesn't admit those who are already waiting; it affects later
            // requests only.
            case GuildCode.CodeGuildAlterAutojoin when leads:
                guild.IsOpen = request.Autoapproval;
                break;
            case GuildCode.CodeGuildAlterNotice when leads:
                guild.Notice = request.Notice;
                break;
            case GuildCode.CodeGuildAlterSlogan when leads:
                guild.Slogan = request.Slogan;
                break;
            // Without an icon the size is null and the comparison is false, so the request ends in
            // the default case.
            case GuildCode.CodeGuildAlterIcon when leads && request.Icon?.CalculateSize() <= MaxTextLength:
                guild.Icon = request.Icon;
                break;
            // Reached by unknown operations and by known ones whose condition isn't met.
            default:
                return GuildErrorCode.ErrGuildPermission;
        }
        SaveAndSend(guild);
        return GuildErrorCode.ErrGuildOk;
    }

    GuildErrorCode Create(ulong role, Client_Guild_Req request)
    {
        // The name is tidied first, so that the checks and the stored record use the same form.
        string name = NameRules.Tidy(request.Guildname);
        if (!NameRules.FitsLength(name, MaxNameLength) || !IsValid(request.Slogan, MaxTextLength))
            return GuildErrorCode.ErrGuildFail;
        if (WordFilter.HasOffensiveWords(name) || WordFilter.HasOffensiveWords(request.Slogan))
            return GuildErrorCode.ErrGuildMaskword;
        if (GuildOf(role) != null)
            return GuildErrorCode.ErrGuildHavejoinguild;
        // Unlike when changing an icon, a missing one passes here, because null isn't greater than
        // the limit. The guild then gets an empty icon.
        if (!WordFilter.IsValidName(name, MaxNameLength) || NameRules.IsMixed(name) || request.Icon?.CalculateSize() > MaxTextLength)
            return GuildErrorCode.ErrGuildFail;
        // Similar names are refused, not just equal ones. Invitations also tell guilds apart by
        // name.
        if (guilds.Values.Any(guild => NameRules.AreSimilar(name, guild.Name)))
            return GuildErrorCode.ErrGuildRename;
        // The id is taken only after all checks, so refused requests don't use any up.
        var guild = new GuildRecord
        {
            Id = ++lastId, Name = name, Slogan = request.Slogan, IsOpen = request.Autoapproval, Icon = request.Icon ?? new GuildIcon(),
        };
        // The guild must be listed before Join, whose updates find it through GuildOf. Don't save
        // or describe it in between: without members, SaveAndSend would delete it, and President
        // would throw.
        guilds[guild.Id] = guild;
        return Join(guild, role, GuildPost.PostPresident);
    }

    /// <summary>
    /// A player can wait for several guilds at once. Join withdraws all those requests as soon as
    /// one guild takes them.
    /// </summary>
    GuildErrorCode RequestToJoin(ulong role, long id)
    {
        if (GuildOf(role) != null)
            return GuildErrorCode.ErrGuildHavejoinguild;
        if (!guilds.TryGetValue(id, out var guild))
            return GuildErrorCode.ErrGuildFail;
        if (guild.IsOpen)
            return Join(guild, role);
        // Checked before duplicates, so with 30 requests waiting, even a player who is among them
        // is told that the list is full.
        if (guild.Wishes.Count >= MaxRequests)
            return GuildErrorCode.ErrGuildGuildapplymax;
        // TryAdd keeps the time of the first request when a player asks again.
        if (!guild.Wishes.TryAdd(role, clock.GetUtcNow().ToUnixTimeSeconds()))
            return GuildErrorCode.ErrGuildAlApply;
        SaveAndSend(guild);
        return GuildErrorCode.ErrGuildOk;
    }

    /// <summary>
    /// Used by founders, open guilds, accepted requests and accepted invitations, so the checks for
    /// a second guild and for free places belong here.
    /// </summary>
    GuildErrorCode Join(GuildRecord guild, ulong role, GuildPost post = GuildPost.PostMember)
    {
        if (GuildOf(role) != null)
            return GuildErrorCode.ErrGuildHavejoinguild;
        if (guild.Members.Count >= LevelOf(guild).MaxMembers)
            return GuildErrorCode.ErrGuildFull;
        guild.Members[role] = new GuildMember { Post = post };
        // Remove must come first in the condition, so that it also withdraws the request to the
        // joined guild, which is then left out because it is already in the list. A player who
        // joins A while waiting for A, B and C leaves no requests, and each of the three is saved
        // once.
        SaveAndSend([guild, .. guilds.Values.Where(other => other.Wishes.Remove(role) && other != guild)]);
        UpdateChannel(role, guild, isMember: true);
        return GuildErrorCode.ErrGuildOk;
    }

    /// <summary>There is only one president. The previous one becomes vice president.</summary>
    GuildErrorCode Appoint(GuildRecord guild, ulong role, GuildPost post)
    {
        if (post is not (GuildPost.PostPresident or GuildPost.PostVicepresident or GuildPost.PostMember))
            return GuildErrorCode.ErrGuildFail;
        // The old president must be demoted before the new post is set, or the loop would demote
        // the new one as well. When RemoveMember calls this, the old president is already gone and
        // the loop finds nobody.
        if (post == GuildPost.PostPresident)
        {
            foreach (var member in guild.Members.Values.Where(member => member.Post == post))
                member.Post = GuildPost.PostVicepresident;
        }
        guild.Members[role].Post = post;
        SaveAndSend(guild);
        return GuildErrorCode.ErrGuildOk;
    }

    /// <summary>If the president leaves, the member with the next highest rank takes over. A guild without members is deleted.</summary>
    void RemoveMember(GuildRecord guild, ulong role)
    {
        // The role must be a member, which all callers check. The removed entry is kept because
        // its post decides below whether a successor is needed.
        guild.Members.Remove(role, out var formerMember);

        // Invitations to the former member, and from them, must not count any more.
        realm.Invitations.Take(invitation => invitation.Guild?.Guildname == guild.Name && (invitation.Guest == role || invitation.Host == role));
        // The empty guild comes first, because there would be nobody to pick as successor.
        // Otherwise the lowest post wins, then the highest contribution, which is negated for
        // MinBy: of two vice presidents with 50 and 80, the one with 80 takes over, even if an
        // ordinary member has 500. Each branch saves the guild.
        if (guild.Members.Count == 0)
            Disband(guild);
        else if (formerMember!.Post == GuildPost.PostPresident)
            Appoint(guild, guild.Members.MinBy(static member => (member.Value.Post, -member.Value.Contribution)).Key, formerMember.Post);
        else
            SaveAndSend(guild);
        // GuildOf no longer finds the player by now, so SendGuild tells their client that they
        // have no guild.
        UpdateChannel(role, guild, isMember: false);
        SendGuild(role);
        foreach (ulong member in guild.Members.Keys)
        {
            realm.Lobby.Send(member, ServerMessageID.ServerGuildRemind,
                new Server_Guild_Remind { Id = MemberHasLeft, Member1 = realm.Players.Find(role)?.Card.Name ?? "" });
        }
    }

    /// <summary>
    /// Also called by RemoveMember once the last member is gone; the loop at the end then has
    /// nobody to notify.
    /// </summary>
    void Disband(GuildRecord guild)
    {
        // Copied because the list is cleared next, but the members still have to be told. Clearing
        // it makes SaveAndSend delete the record instead of saving it.
        ulong[] members = [.. guild.Members.Keys];
        guild.Members.Clear();
        guilds.Remove(guild.Id);
        realm.Invitations.Take(invitation => invitation.Guild?.Guildname == guild.Name);
        SaveAndSend(guild);
        foreach (ulong member in members)
        {
            UpdateChannel(member, guild, isMember: false);
            SendGuild(member);
        }
    }

    /// <summary>The inviter gets a response only if the invitation fails.</summary>
    Server_Guild_Reinvite_Rsp? Invite(RoleRecord role, Client_Guild_Invite_Req request)
    {
        // Having no guild, an unknown name, being offline and being blocked all give the same
        // error, so the inviter can't tell them apart.
        if (GuildOf(role.Card.RoleId) is not { } guild || realm.Players.Find(request.Player) is not { } other
            || !realm.Lobby.IsOnline(other.Card.RoleId)
            || realm.Friends.HasBlocked(other.Card.RoleId, role.Card.RoleId))
            return new Server_Guild_Reinvite_Rsp { Errcode = ReinviteErrorCode.ReinviteOnline, Player = request.Player };
        if (GuildOf(other.Card.RoleId) != null)
            return new Server_Guild_Reinvite_Rsp { Errcode = ReinviteErrorCode.ReinviteHaveguild, Player = request.Player };
        // Whether the guild has a free place is decided by Join when the guest accepts, since that
        // can change in the meantime.
        realm.Invitations.Add(new Invitation(role.Card.RoleId, other.Card.RoleId)
        {
            Guild = new Server_Guild_Invite_Rsp
            {
                Guildname = guild.Name, Inviter = role.Card.Name, Player = other.Card.Name, Inviterid = (long)role.Card.RoleId,
            },
        });
        return null;
    }

    /// <summary>Joins or declines, and sends the answer to every member who has invited the player to this guild.</summary>
    Server_Guild_Rsp? AnswerInvitation(RoleRecord role, Client_Guild_Reinvite_Req request)
    {
        // The guild is the one that the inviter is in now. If they have left it, nothing matches
        // below.
        var guild = GuildOf((ulong)request.Inviterid);
        // Takes the invitations of all members of that guild, not just the named inviter's. If A
        // and B have both invited the player, one answer settles both.
        var invitations = realm.Invitations.Take(invitation =>
            invitation.Guest == role.Card.RoleId && invitation.Guild != null && invitation.Guild.Guildname == guild?.Name);
        // Accepting an invitation that is gone is an error, but declining it needs no response.
        if (invitations.Count == 0)
            return request.Isagree ? new Server_Guild_Rsp { Opcode = GuildCode.CodeGuildInvite, Errcode = GuildErrorCode.ErrGuildFail } : null;
        // The guild can't be null here, because an invitation has matched its name. Join can still
        // fail, for example if the guild is full; the invitations are used up even so.
        var result = request.Isagree ? Join(guild!, role.Card.RoleId) : GuildErrorCode.ErrGuildOk;
        foreach (var invitation in invitations)
        {
            // Hosts see an acceptance only if the player has really joined.
            var response = new Server_Guild_Reinvite_Rsp
            {
                Isagree = request.Isagree && result == GuildErrorCode.ErrGuildOk, Errcode = request.Errcode, Player = role.Card.Name,
            };
            // AddAnswer holds the message back until the host's client has loaded its room.
            realm.Invitations.AddAnswer(
                invitation.Host, () => realm.Lobby.Send(invitation.Host, ServerMessageID.ServerGuildReinviteRsp, response));
        }
        return new Server_Guild_Rsp { Opcode = GuildCode.CodeGuildInvite, Errcode = result };
    }

    /// <summary>
    /// Acts on the president's own guild; the id in the request is only sent back. Refusals return
    /// the response with Issuc unset.
    /// </summary>
    Server_Upgrade_Guildlevel_Req LevelUp(RoleRecord role, Client_Upgrade_Guildlevel_Req request)
    {
        var response = new Server_Upgrade_Guildlevel_Req { Guildid = request.Guildid };
        if (GuildOf(role.Card.RoleId) is not { } guild || guild.President != role.Card.RoleId
            || LevelUpCost(guild) < 0 || guild.Honour < LevelUpCost(guild))
            return response;
        // The price depends on the level, so it must be paid before the level rises. At level 1
        // with a price of 100, 130 honour becomes 30 and the guild reaches level 2.
        guild.Honour -= LevelUpCost(guild);
        guild.Level++;
        foreach (ulong member in guild.Members.Keys)
            realm.Lobby.Send(member, ServerMessageID.ServerGuildUpgradeNotify, new Server_Guild_Upgrade_Notify { Level = (uint)guild.Level });
        SaveAndSend(guild);
        response.Issuc = true;
        return response;
    }

    /// <returns>Negative if there is no higher level.</returns>
    static long LevelUpCost(GuildRecord guild) => guild.Level < levels.Length ? LevelOf(guild).Honour : -1;

    /// <summary>
    /// Counts current members only, so it drops when somebody leaves, but not when honour is spent.
    /// </summary>
    static long ActivityOf(GuildRecord guild) => guild.Members.Values.Sum(static member => member.Contribution);

    /// <summary>
    /// Searches all guilds and returns null if the player is in none.
    /// </summary>
    GuildRecord? GuildOf(ulong role) => guilds.Values.FirstOrDefault(guild => guild.Members.ContainsKey(role));

    /// <summary>
    /// Needs the whole name, apart from case and what Tidy changes. Similar names don't match.
    /// </summary>
    GuildRecord? Find(string name) =>
        guilds.Values.FirstOrDefault(guild => guild.Name.Equals(NameRules.Tidy(name), StringComparison.OrdinalIgnoreCase));

    RoleidGuildName NameOf(long role)
    {
        var guild = GuildOf((ulong)role);
        return new RoleidGuildName { Roleid = role, Has = guild != null, Guildname = guild?.Name ?? "", Guildid = guild?.Id ?? 0 };
    }

    /// <summary>
    /// Call this after the change is complete, since it sends what the guilds look like now. All
    /// records are written before anything is sent, and a guild without members is deleted.
    /// </summary>
    void SaveAndSend(params GuildRecord[] changed)
    {
        foreach (var guild in changed)
        {
            if (guild.Members.Count > 0)
                records.Save($"{guild.Id}", guild);
            else
                records.Delete($"{guild.Id}");
        }
        foreach (ulong member in changed.SelectMany(static guild => guild.Members.Keys))
            SendGuild(member);
    }

    /// <summary>
    /// Sends the price of the next level and then the whole guild. Without a guild the price is 0;
    /// at the highest level it is negative.
    /// </summary>
    void SendGuild(ulong role)
    {
        var guild = GuildOf(role);
        var member = guild?.Members[role];
        realm.Lobby.Send(role, ServerMessageID.ServerGuildUpgradeCost,
            new Server_Guild_Upgrade_Cost { Guildhonor = guild == null ? 0 : LevelUpCost(guild) });
        realm.Lobby.Send(role, ServerMessageID.ServerGuildUpdateRsp, new Server_Guild_Update_Rsp
        {
            Isguild = guild != null,
            Guild = guild == null ? null : Describe(guild, forMembers: true),
            Post = member?.Post ?? GuildPost.PostNocode,
            Contribution = member?.Contribution ?? 0,
        });
    }

    /// <summary>
    /// Adds a player to the guild's chat channel, or removes them. The client is notified through its room, not through the chat.
    /// </summary>
    void UpdateChannel(ulong role, GuildRecord guild, bool isMember)
    {
        // Built from the id, which stays readable after Disband and never passes to another guild.
        string channel = $"guild_{guild.Id}";
        if (isMember)
            realm.Chat.Join(role, GuildChannel, channel);
        else
            realm.Chat.Leave(role, GuildChannel, channel);
        realm.Send(role, ServerMessageID.ServerChannelInfo, new Server_Channel_Info
        {
            ChannelInfo = new Channel_Info { Ctype = GuildChannel, Cid = channel },
            Operator = isMember ? 0u : 1u, // 0 to join, 1 to leave
        });
    }

    /// <summary>Only members see the notice, the other members and the requests to join. Everybody sees the president.</summary>
    Guild Describe(GuildRecord guild, bool forMembers) => new()
    {
        Guildid = guild.Id,
        Guildname = guild.Name,
        Slogan = guild.Slogan,
        Notice = forMembers ? guild.Notice : "",
        Level = (uint)guild.Level,
        Icon = guild.Icon,
        Autoapproval = guild.IsOpen,
        President = (long)guild.President,
        Guildhonor = guild.Honour,
        Fulllevel = LevelUpCost(guild) < 0,
        Activity = ActivityOf(guild),
        Members = new GuildMembers
        {
            Curnumber = (uint)guild.Members.Count,
            Maxnumber = (uint)LevelOf(guild).MaxMembers,
            Members =
            {
                guild.Members.Where(member => forMembers || member.Key == guild.President).Select(member => Describe(member.Key, member.Value)),
            },
        },
        Apply = !forMembers ? null : new GuildApply
        {
            Curnumber = (uint)guild.Wishes.Count,
            Maxnumber = MaxRequests,
            Player = { guild.Wishes.Select(wish => Describe(wish.Key, new GuildMember(), wish.Value)) },
        },
    };

    /// <summary>
    /// Also describes players who have asked to join. They get a new GuildMember, so they appear
    /// with the ordinary post and no contribution, and only they have a request time.
    /// </summary>
    MemberInfo Describe(ulong role, GuildMember member, long requestTime = 0)
    {
        // A member whose character is lost has no name, until somebody removes them.
        var card = realm.Players.Find(role)?.Card ?? new Role_Base_Info();
        return new MemberInfo
        {
            Roleid = (long)role,
            Name = card.Name,
            Level = (uint)card.Level,
            IconMd5 = card.IconMd5,
            Post = member.Post,
            Contribution = member.Contribution,
            ApplyTime = requestTime,
            Stateid = (long)realm.Friends.StatusOf(role),
            OutTime = realm.Friends.LastSeen(role),
        };
    }
}
