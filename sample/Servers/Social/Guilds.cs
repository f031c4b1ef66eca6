using Tovrin;

namespace Servers;

/// <summary>
/// Who belongs to which guild, and what its people may do there. Everything happens on the lobby's turn, which the rooms ask for
/// with <see cref="MessageServer.Post"/>.
/// </summary>
public sealed class Guilds
{
    const int LongestName = 24;
    const int LongestText = 200;
    const int MostWishes = 30;

    /// <summary>All others are found by their names.</summary>
    const int MostListed = 100;

    /// <summary>Nobody sees more people at once.</summary>
    const int MostNames = 500;

    /// <summary>Of what clients remind their players of.</summary>
    const int HasLeft = 1;

    /// <summary>Of the chat's kinds of channels.</summary>
    const uint Lines = 5;

    static readonly GuildLevel[] levels = Json.Table<GuildLevel[]>("guilds");

    readonly Realm realm;
    readonly TimeProvider clock;
    readonly RecordFolder<GuildRecord> files;
    readonly Dictionary<long, GuildRecord> guilds = [];

    /// <summary>What has changed since it was written. It is written together: nobody is in two guilds when the servers begin anew.</summary>
    readonly HashSet<GuildRecord> unsaved = [];

    /// <summary>Never given out again.</summary>
    long last;

    public Guilds(Realm realm, string folder, TimeProvider clock)
    {
        (this.realm, this.clock) = (realm, clock);
        AtomicFiles.FinishAll(folder);
        files = new RecordFolder<GuildRecord>(folder);
        last = files.NamesEverUsed.Select(name => long.TryParse(name, out long id) ? id : 0).Append(0).Max();
        foreach (var guild in files.Names.Select(files.Load).OfType<GuildRecord>())
        {
            if (guild.Members.Count > 0 && guild.Level > 0 && guild.Level <= levels.Length)
                guilds[guild.Id] = guild;
            else
                Console.Error.WriteLine($"The guild \"{guild.Name}\" has nobody, or a level that there isn't, and is passed over");
        }

        // The power may have failed before that was done.
        foreach (ulong gone in guilds.Values.SelectMany(static guild => guild.Members.Keys).Where(realm.Players.IsDeleted).ToArray())
            Forget(gone);
        ForgetLines();
        var lobby = realm.Lobby;
        lobby.Keeping += Keep;
        lobby.Moved += (role, _) =>
        {
            if (Of(role.Card.RoleId) is not { } guild)
                return;
            if (FirstOf(guild) is var first && first != guild.President)
                Appoint(guild, first, GuildPost.PostPresident);
            foreach (ulong member in guild.Members.Keys)
                Tell(member);
        };
        lobby.On(ClientMessageID.ClientGuildRegister, Client_Guild_Register.Parser, ServerMessageID.ServerBanText,
            (role, _) => Greet(role.Card.RoleId));
        lobby.On(ClientMessageID.ClientGuildReq, Client_Guild_Req.Parser, ServerMessageID.ServerGuildRsp, Answer);
        lobby.On(ClientMessageID.ClientSearchGuildReq, Client_Search_Guild_Req.Parser, ServerMessageID.ServerSearchGuildRsp,
            (_, request) => Find(request.Name) is { } guild
                ? new Server_Search_Guild_Rsp { Issearch = true, Guildinfo = Describe(guild, forMembers: false) }
                : new Server_Search_Guild_Rsp());
        lobby.On(ClientMessageID.ClientGetGuildnameReq, Client_Get_Guildname_Req.Parser, ServerMessageID.ServerGetGuildnameRsp,
            (_, request) => new Server_Get_Guildname_Rsp { Guildlist = { request.RoleidList.Take(MostNames).Select(NameOf) } });
        lobby.On(ClientMessageID.ClientGuildInviteReq, Client_Guild_Invite_Req.Parser, ServerMessageID.ServerGuildReinviteRsp, Invite);
        lobby.On(ClientMessageID.ClientGuildReinviteReq, Client_Guild_Reinvite_Req.Parser, ServerMessageID.ServerGuildRsp, Reply);
        lobby.On(ClientMessageID.ClientUpgradeGuildlevelReq, Client_Upgrade_Guildlevel_Req.Parser,
            ServerMessageID.ServerUpgradeGuildlevelReq, Grow);

        // Both are earned in the world; nobody gets or spends any by asking.
        lobby.On(ClientMessageID.ClientGuildhonorReq, Client_Guildhonor_Req.Parser, ServerMessageID.ServerGuildhonorRsp,
            (_, request) => new Server_Guildhonor_Rsp { Opcode = request.Opcode, Errcode = GuildHonorErrorCode.ErrorHonorFail });
        lobby.On(ClientMessageID.ClientContributionReq, Client_Contribution_Req.Parser, ServerMessageID.ServerContributionRsp,
            (_, request) => new Server_Contribution_Rsp
            {
                Opcode = request.Opcode, Errcode = ContributionErrorCode.ErrorContributionFail,
            });
    }

    /// <summary>A member has done something that does his guild honour.</summary>
    /// <param name="sum">With all that he has ever earned.</param>
    public void Honour(ulong role, int much, long sum)
    {
        if (Of(role) is not { } guild)
            return;
        var member = guild.Members[role];

        // When his record was damaged, he begins anew.
        long counted = member.Counted <= sum ? member.Counted.Value : sum - much;
        member.Counted = sum;
        if (sum == counted)
            return;
        guild.Honour += sum - counted;
        member.Contribution += sum - counted;
        Changed(guild);
    }

    /// <summary>The role was deleted.</summary>
    /// <param name="name">Its own, for those who hear that it has left.</param>
    internal void Forget(ulong role, string name = "")
    {
        if (Of(role) is { } guild)
            Part(guild, role, name);
        Changed([.. guilds.Values.Where(asked => asked.Wishes.Remove(role))]);
    }

    static GuildLevel LevelOf(GuildRecord guild) => levels[guild.Level - 1];

    static bool IsProper(string text, int longest) => Lettering.Fit(text, longest) && !text.Any(letter => char.IsControl(letter) && letter != '\n');

    /// <summary>He stands in a room, and hears how his guild is.</summary>
    /// <returns>Whether he may say anything there.</returns>
    Server_Ban_Text Greet(ulong role)
    {
        if (Of(role) is { } guild)
            TellLines(role, guild, isIn: true);
        Tell(role);
        realm.Lobby.Tell(role, ServerMessageID.ServerBanSocial, new Server_Ban_Social()); // Nobody is barred from company here.
        return realm.Chat.BanOf(role);
    }

    Server_Guild_Rsp Answer(RoleRecord role, Client_Guild_Req request)
    {
        ulong id = role.Card.RoleId;
        var answer = new Server_Guild_Rsp { Opcode = request.Opcode, Errcode = Do(id, request) };
        if (request.Opcode == GuildCode.CodeGuildList)
            answer.Guild.Add(Peer.WhatFits(ListFor(id).Select(guild => Describe(guild, forMembers: false))));
        else if (request.Opcode == GuildCode.CodeGuildCreate && answer.Errcode == GuildErrorCode.ErrGuildOk)
            answer.Guild.Add(Describe(Of(id)!, forMembers: true));
        answer.Applylist.Add(guilds.Values.Where(guild => guild.Wishes.ContainsKey(id)).Select(guild => guild.Id));
        return answer;
    }

    /// <summary>First those that the role has asked to let it in, and then those that have room, and people; the busiest of them.</summary>
    IEnumerable<GuildRecord> ListFor(ulong role) => guilds.Values.Where(guild => !guild.Members.ContainsKey(role))
        .OrderByDescending(guild => guild.Wishes.ContainsKey(role))
        .ThenByDescending(static guild => guild.Members.Count < LevelOf(guild).People)
        .ThenByDescending(guild => guild.Members.Keys.Any(member => !realm.Friends.IsLongGone(member))) // where somebody may answer
        .ThenByDescending(ActivityOf).Take(MostListed);

    GuildErrorCode Do(ulong role, Client_Guild_Req request)
    {
        switch (request.Opcode)
        {
            case GuildCode.CodeGuildList:
                return GuildErrorCode.ErrGuildOk;
            case GuildCode.CodeGuildCreate:
                return Found(role, request);
            case GuildCode.CodeGuildApply:
                return Ask(role, request.Guildid);
        }
        if (Of(role) is not { } guild)
            return GuildErrorCode.ErrGuildHaveexit;
        ulong other = (ulong)request.Targetroleid;
        var (mine, theirs) = (guild.Members[role].Post, guild.Members.GetValueOrDefault(other)?.Post);
        bool leads = mine <= GuildPost.PostVicepresident;
        if (!IsProper(request.Notice, LongestText) || !IsProper(request.Slogan, LongestText))
            return GuildErrorCode.ErrGuildFail;
        if (WordFilter.AreIn(request.Notice) || WordFilter.AreIn(request.Slogan))
            return GuildErrorCode.ErrGuildMaskword;
        if (request.Opcode is GuildCode.CodeGuildRemove or GuildCode.CodeGuildAppoint && theirs == null)
            return GuildErrorCode.ErrGuildNomember;
        switch (request.Opcode)
        {
            case GuildCode.CodeGuildExit:
                Part(guild, role);
                return GuildErrorCode.ErrGuildOk;
            case GuildCode.CodeGuildDisband when mine == GuildPost.PostPresident:
                End(guild);
                return GuildErrorCode.ErrGuildOk;
            case GuildCode.CodeGuildRemove when mine < theirs:
                Part(guild, other);
                return GuildErrorCode.ErrGuildOk;
            case GuildCode.CodeGuildAppoint when mine == GuildPost.PostPresident && role != other:
                return Appoint(guild, other, request.Post);
            case GuildCode.CodeGuildApplyAgree when leads:
                return guild.Wishes.ContainsKey(other) ? Join(guild, other) : GuildErrorCode.ErrGuildNomember;
            case GuildCode.CodeGuildApplyRefuse when leads:
                guild.Wishes.Remove(other);
                break;
            case GuildCode.CodeGuildAlterAutojoin when leads:
                guild.IsOpen = request.Autoapproval;
                break;
            case GuildCode.CodeGuildAlterNotice when leads:
                guild.Notice = request.Notice;
                break;
            case GuildCode.CodeGuildAlterSlogan when leads:
                guild.Slogan = request.Slogan;
                break;
            case GuildCode.CodeGuildAlterIcon when leads && request.Icon?.CalculateSize() <= LongestText:
                guild.Icon = request.Icon;
                break;
            default:
                return GuildErrorCode.ErrGuildPermission;
        }
        Changed(guild);
        return GuildErrorCode.ErrGuildOk;
    }

    GuildErrorCode Found(ulong role, Client_Guild_Req request)
    {
        string name = Lettering.Tidy(request.Guildname);
        if (!Lettering.Fit(name, LongestName) || !IsProper(request.Slogan, LongestText))
            return GuildErrorCode.ErrGuildFail;
        if (WordFilter.AreIn(name) || WordFilter.AreIn(request.Slogan))
            return GuildErrorCode.ErrGuildMaskword;
        if (Of(role) != null)
            return GuildErrorCode.ErrGuildHavejoinguild;
        if (!WordFilter.MakeName(name, LongestName) || Lettering.IsMixed(name) || request.Icon?.CalculateSize() > LongestText)
            return GuildErrorCode.ErrGuildFail;
        var wanted = new ComparedName(name);
        if (guilds.Values.Any(guild => guild.ComparedName.LooksLike(wanted)))
            return GuildErrorCode.ErrGuildRename;
        var guild = new GuildRecord
        {
            Id = ++last, Name = name, Slogan = request.Slogan, IsOpen = request.Autoapproval, Icon = request.Icon ?? new GuildIcon(),
        };
        guilds[guild.Id] = guild;
        return Join(guild, role, GuildPost.PostPresident);
    }

    GuildErrorCode Ask(ulong role, long id)
    {
        if (Of(role) != null)
            return GuildErrorCode.ErrGuildHavejoinguild;
        if (!guilds.TryGetValue(id, out var guild))
            return GuildErrorCode.ErrGuildFail;
        var asking = realm.Players.Find(role)!;
        if (guild.IsOpen && realm.MayJoin(asking, guild.Members.Keys))
            return Join(guild, role);
        if (guild.Wishes.Count >= MostWishes || realm.AskTooMany(asking, guild.Wishes.Keys))
            return GuildErrorCode.ErrGuildGuildapplymax;
        if (!guild.Wishes.TryAdd(role, clock.GetUtcNow().ToUnixTimeSeconds()))
            return GuildErrorCode.ErrGuildAlApply;
        Changed(guild);
        return GuildErrorCode.ErrGuildOk;
    }

    GuildErrorCode Join(GuildRecord guild, ulong role, GuildPost post = GuildPost.PostMember)
    {
        if (Of(role) != null)
            return GuildErrorCode.ErrGuildHavejoinguild;
        if (guild.Members.Count >= LevelOf(guild).People)
            return GuildErrorCode.ErrGuildFull;
        guild.Members[role] = new GuildMember { Post = post };
        Changed([guild, .. guilds.Values.Where(asked => asked.Wishes.Remove(role) && asked != guild)]);
        TellLines(role, guild, isIn: true);
        return GuildErrorCode.ErrGuildOk;
    }

    /// <summary>There is one president: the one before him is his deputy.</summary>
    GuildErrorCode Appoint(GuildRecord guild, ulong role, GuildPost post)
    {
        if (post is not (GuildPost.PostPresident or GuildPost.PostVicepresident or GuildPost.PostMember))
            return GuildErrorCode.ErrGuildFail;
        if (post == GuildPost.PostPresident)
        {
            foreach (var member in guild.Members.Values.Where(member => member.Post == post))
                member.Post = GuildPost.PostVicepresident;
        }
        guild.Members[role].Post = post;
        Changed(guild);
        return GuildErrorCode.ErrGuildOk;
    }

    /// <summary>When the president goes, the next one follows him. Without anybody there is no guild.</summary>
    void Part(GuildRecord guild, ulong role, string? name = null)
    {
        guild.Members.Remove(role, out var gone);

        // He would come back by himself, and nobody comes by him.
        realm.Invitations.Take(one => one.Guild?.Guildname == guild.Name && (one.Guest == role || one.Host == role));
        if (guild.Members.Count == 0)
        {
            End(guild);
        }
        else if (gone!.Post == GuildPost.PostPresident)
        {
            Appoint(guild, FirstOf(guild), gone.Post);
        }
        else
        {
            Changed(guild);
        }

        // Nobody hears of it before it is kept: he would be among them again when the power fails now.
        TellLines(role, guild, isIn: false);
        Tell(role);
        foreach (ulong member in guild.Members.Keys)
        {
            realm.Lobby.Tell(member, ServerMessageID.ServerGuildRemind,
                new Server_Guild_Remind { Id = HasLeft, Member1 = name ?? realm.Players.Find(role)?.Card.Name ?? "" });
        }
    }

    /// <returns>Who should be president: while others come, none who no longer does.</returns>
    ulong FirstOf(GuildRecord guild) => guild.Members
        .OrderBy(member => (realm.Friends.IsLongGone(member.Key), member.Value.Post, -member.Value.Contribution)).First().Key;

    void End(GuildRecord guild)
    {
        ulong[] members = [.. guild.Members.Keys];
        guild.Members.Clear();
        guilds.Remove(guild.Id);
        realm.Invitations.Take(one => one.Guild?.Guildname == guild.Name);
        Changed(guild);
        foreach (ulong member in members)
        {
            TellLines(member, guild, isIn: false);
            Tell(member);
        }
        ForgetLines();
    }

    /// <summary>The one who is asked hears of it; the inviter gets an answer only when that can't be.</summary>
    Server_Guild_Reinvite_Rsp? Invite(RoleRecord role, Client_Guild_Invite_Req request)
    {
        if (Of(role.Card.RoleId) is not { } guild || realm.Players.Find(request.Player) is not { } other || !realm.Lobby.IsThere(other.Card.RoleId)
            || realm.Chat.IsBlocked(other.Card.RoleId, role.Card.RoleId))
            return new Server_Guild_Reinvite_Rsp { Errcode = ReinviteErrorCode.ReinviteOnline, Player = request.Player };
        if (Of(other.Card.RoleId) != null)
            return new Server_Guild_Reinvite_Rsp { Errcode = ReinviteErrorCode.ReinviteHaveguild, Player = request.Player };
        realm.Invitations.Add(new Invitation(role.Card.RoleId, other.Card.RoleId)
        {
            Guild = new Server_Guild_Invite_Rsp
            {
                Guildname = guild.Name, Inviter = role.Card.Name, Player = other.Card.Name, Inviterid = (long)role.Card.RoleId,
            },
        });
        return null;
    }

    /// <summary>All who have invited him there hear what has become of it. They may have left the guild meanwhile, or it is no more.</summary>
    Server_Guild_Rsp? Reply(RoleRecord role, Client_Guild_Reinvite_Req request)
    {
        var guild = Of((ulong)request.Inviterid);
        var invitations = realm.Invitations.Take(one => one.Guest == role.Card.RoleId && one.Guild != null && one.Guild.Guildname == guild?.Name);
        if (invitations.Count == 0)
            return request.Isagree ? new Server_Guild_Rsp { Opcode = GuildCode.CodeGuildInvite, Errcode = GuildErrorCode.ErrGuildFail } : null;
        var result = request.Isagree ? Join(guild!, role.Card.RoleId) : GuildErrorCode.ErrGuildOk;
        foreach (var one in invitations)
        {
            realm.Invitations.Answer(one.Host, () => realm.Lobby.Tell(one.Host, ServerMessageID.ServerGuildReinviteRsp, new Server_Guild_Reinvite_Rsp
            {
                Isagree = request.Isagree && result == GuildErrorCode.ErrGuildOk, Errcode = request.Errcode, Player = role.Card.Name,
            }));
        }
        return new Server_Guild_Rsp { Opcode = GuildCode.CodeGuildInvite, Errcode = result };
    }

    Server_Upgrade_Guildlevel_Req Grow(RoleRecord role, Client_Upgrade_Guildlevel_Req request)
    {
        var answer = new Server_Upgrade_Guildlevel_Req { Guildid = request.Guildid };
        if (Of(role.Card.RoleId) is not { } guild || guild.President != role.Card.RoleId || CostOf(guild) < 0 || guild.Honour < CostOf(guild))
            return answer;
        guild.Honour -= CostOf(guild);
        guild.Level++;
        foreach (ulong member in guild.Members.Keys)
            realm.Lobby.Tell(member, ServerMessageID.ServerGuildUpgradeNotify, new Server_Guild_Upgrade_Notify { Level = (uint)guild.Level });
        Changed(guild);
        answer.Issuc = true;
        return answer;
    }

    /// <returns>Below 0: there is no higher level.</returns>
    static long CostOf(GuildRecord guild) => guild.Level < levels.Length ? LevelOf(guild).Honour : -1;

    static long ActivityOf(GuildRecord guild) => guild.Members.Values.Sum(static member => member.Contribution);

    GuildRecord? Of(ulong role) => guilds.Values.FirstOrDefault(guild => guild.Members.ContainsKey(role));

    GuildRecord? Find(string name)
    {
        var wanted = new ComparedName(name);
        return guilds.Values.FirstOrDefault(guild => guild.ComparedName.IsSame(wanted));
    }

    RoleidGuildName NameOf(long role)
    {
        var guild = Of((ulong)role);
        return new RoleidGuildName { Roleid = role, Has = guild != null, Guildname = guild?.Name ?? "", Guildid = guild?.Id ?? 0 };
    }

    void Changed(params GuildRecord[] changed)
    {
        unsaved.UnionWith(changed);
        Keep();
        foreach (ulong member in changed.SelectMany(static guild => guild.Members.Keys))
            Tell(member);
    }

    /// <summary>What can't be written now is tried again. Guilds without anybody have ended.</summary>
    void Keep() => AtomicFiles.Try("What has changed in guilds", () =>
    {
        foreach (var over in unsaved.Where(static guild => guild.Members.Count == 0).ToArray())
        {
            if (files.Has($"{over.Id}"))
                files.Delete($"{over.Id}");
            unsaved.Remove(over);
        }
        AtomicFiles.Replace([.. unsaved.Select(one => files.Write($"{one.Id}", RecordFolder<GuildRecord>.Describe(one)))]);
        unsaved.Clear();
    });

    void Tell(ulong role)
    {
        var guild = Of(role);
        var member = guild?.Members[role];
        realm.Lobby.Tell(role, ServerMessageID.ServerGuildUpgradeCost,
            new Server_Guild_Upgrade_Cost { Guildhonor = guild == null ? 0 : CostOf(guild) });
        realm.Lobby.Tell(role, ServerMessageID.ServerGuildUpdateRsp, new Server_Guild_Update_Rsp
        {
            Isguild = guild != null,
            Guild = guild == null ? null : Describe(guild, forMembers: true),
            Post = member?.Post ?? GuildPost.PostNocode,
            Contribution = member?.Contribution ?? 0,
        });
    }

    /// <summary>What was said in guilds that have ended is nobody's business.</summary>
    void ForgetLines() => realm.Chat.KeepOnly(Lines, files.NamesEverUsed.Where(files.Has).ToDictionary(
        LinesOf, name => long.TryParse(name, out long id) ? guilds.GetValueOrDefault(id)?.Members.Keys.AsEnumerable() : null));

    static string LinesOf(string guild) => "guild_" + guild;

    /// <summary>A guild has a channel of its own, of which clients hear in their room.</summary>
    void TellLines(ulong role, GuildRecord guild, bool isIn)
    {
        string channel = LinesOf($"{guild.Id}");
        if (isIn)
            realm.Chat.Join(role, Lines, channel);
        else
            realm.Chat.Leave(role, Lines, channel);
        realm.Tell(role, ServerMessageID.ServerChannelInfo, new Server_Channel_Info
        {
            ChannelInfo = new Channel_Info { Ctype = Lines, Cid = channel }, Operator = isIn ? 0u : 1u,
        });
    }

    /// <summary>Of its people others hear only who leads it, not who wants to join, nor what only members are to know.</summary>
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
        Fulllevel = CostOf(guild) < 0,
        Activity = ActivityOf(guild),
        Members = new GuildMembers
        {
            Curnumber = (uint)guild.Members.Count,
            Maxnumber = (uint)LevelOf(guild).People,
            Members =
            {
                guild.Members.Where(member => forMembers || member.Key == guild.President).Select(member => Describe(member.Key, member.Value)),
            },
        },
        Apply = !forMembers ? null : new GuildApply
        {
            Curnumber = (uint)guild.Wishes.Count,
            Maxnumber = MostWishes,
            Player = { guild.Wishes.Select(wish => Describe(wish.Key, new GuildMember(), wish.Value)) },
        },
    };

    MemberInfo Describe(ulong role, GuildMember member, long asked = 0)
    {
        // A deleted role is a member without a name until somebody removes it.
        var card = realm.Players.Find(role)?.Card ?? new Role_Base_Info();
        return new MemberInfo
        {
            Roleid = (long)role,
            Name = card.Name,
            Level = (uint)card.Level,
            IconMd5 = card.IconMd5,
            Post = member.Post,
            Contribution = member.Contribution,
            ApplyTime = asked,
            Stateid = (long)realm.Friends.StatusOf(role),
            OutTime = realm.Friends.LastSeen(role),
        };
    }
}
