using System.Text.Json;
using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>How many of an item are needed to found a guild.</summary>
/// <param name="name">The item's id.</param>
[ForScripts]
public sealed record GuildResource(int name, int num);

/// <summary>The player's guild, guilds that they can join, and their bans. Scripts send the requests that change a guild.</summary>
[ForScripts]
public sealed class GuildManager : Singleton<GuildManager>, ILogout
{
    /// <summary>A row of Resgamesetting.</summary>
    const int FoundingCostRow = 11;

    GuildResource[]? foundingCost;
    long contribution;

    public bool IsInGuild { get; private set; }

    public GuildPost GuildPost { get; private set; }

    /// <summary>The player's guild; without a name if there is none.</summary>
    public GuildClass Guild { get; } = new();

    /// <summary>The honour that the next level costs; below 0 if there is no next level.</summary>
    public long CostHonor { get; set; }

    /// <summary>Guilds that the player can join. The most active come first. Those of the same activity are shuffled.</summary>
    public List<GuildClass> GuildsList { get; } = [];

    /// <summary>The latest result of a search by name.</summary>
    public GuildClass? SearchGuild { get; private set; }

    /// <summary>How many guilds the player has applied to.</summary>
    public int ApplyNum { get; private set; }

    public bool IsBanSocial { get; private set; }

    /// <summary>In the server's unit of time; below 0 for a permanent ban.</summary>
    public long EndBanSocialTime { get; private set; }

    public bool IsBanText { get; private set; }

    /// <inheritdoc cref="EndBanSocialTime"/>
    public long EndBanTextTime { get; private set; }

    /// <summary>The items that founding a guild costs.</summary>
    public GuildResource[] CreateInitData => foundingCost ??= JsonSerializer.Deserialize<GuildResource[]>(
        DBManager.Getinstance().GetResgamesettingList().Find(FoundingCostRow)?.Value ?? "[]") ?? [];

    /// <summary>Called when the player has entered a room.</summary>
    public void Login(long roleId) => Send(new Client_Guild_Register { Roleid = roleId });

    /// <summary>Registers again after a reconnect.</summary>
    public void LoginReconnect()
    {
        if (GameApp.Instance.UnitManager.Self is { Data.UserId: not 0 and var roleId })
            Login(roleId);
    }

    public void Logout()
    {
        (IsInGuild, GuildPost, IsBanSocial, IsBanText) = (false, GuildPost.PostNocode, false, false);
        GuildsList.Clear();
        Guild.RecycleGuild();
    }

    public void OnLogoutClean()
    {
        Logout();
        (SearchGuild, ApplyNum, CostHonor, contribution) = (null, 0, 0, 0);
    }

    public string GetGuildName() => IsInGuild ? Guild.GuildName : "";

    public long GetGuildId() => IsInGuild ? Guild.Id : 0;

    /// <returns>Null if the character isn't a member.</returns>
    public FriendInfo? GetMemeberInfo(string roleId) => Guild.Members.Find(member => member.RoleID == roleId);

    public GuildPost GetMemberGuildPost(string roleId) => GetMemeberInfo(roleId)?.GuildPost ?? GuildPost.PostNocode;

    /// <summary>Whether the player may appoint or remove a member. Higher ranks have lower numbers.</summary>
    public bool IsPersonManage(string roleId) => GuildPost != GuildPost.PostNocode && GuildPost < GetMemberGuildPost(roleId);

    /// <summary>Whether applications wait for the player's decision.</summary>
    public bool IsHaveGuildApplication() => IsInGuild && GuildPost != GuildPost.PostMember && Guild.Applys.Count > 0;

    public bool IsCanUpLevelGuild() => IsInGuild && GuildPost == GuildPost.PostPresident && !Guild.FullLevel
        && CostHonor >= 0 && Guild.Honor >= CostHonor;

    public static int GuildsListComparer(GuildClass a, GuildClass b) => b.Level.CompareTo(a.Level);

    /// <param name="time">In milliseconds.</param>
    /// <returns>How many minutes ago this was.</returns>
    public static long GetAfterMinuteTime(long time) => FriendsManager.GetAfterMinuteTime(time / 1000);

    /// <summary>The player's contribution to the guild.</summary>
    public long GetUserContribution() => contribution;

    /// <summary>Copies from the list whether the player has applied, because search results don't include this.</summary>
    public void SetApplyState(GuildClass guild) => guild.Apply = FindInList(guild.Id)?.Apply ?? guild.Apply;

    internal void ON_Server_Guild_Rsp(Server_Guild_Rsp response)
    {
        switch (response.Opcode)
        {
            case GuildCode.CodeGuildCreate:
                GuildCreate(response);
                break;
            case GuildCode.CodeGuildApply:
                SetGuildApply(response.Applylist);
                break;
            case GuildCode.CodeGuildList:
                SetGuildList(response);
                break;
        }
    }

    /// <summary>Fills <see cref="Guild"/> after the player has founded it.</summary>
    public void GuildCreate(Server_Guild_Rsp response)
    {
        if (response is { Errcode: GuildErrorCode.ErrGuildOk, Guild: [var founded, ..] })
            Guild.SetData(founded);
    }

    internal void Guild_Update_Rsp(Server_Guild_Update_Rsp message)
    {
        (IsInGuild, GuildPost, contribution) = (message.Isguild, message.Post, message.Contribution);
        if (message is { Isguild: true, Guild: { } guild })
            Guild.SetData(guild);
        else
            Guild.RecycleGuild();
        if (!IsInGuild)
            ChatManager.GetInstance().Leave(ChatChannelType.Union);
        GameEvents.LevelMsg_OnChangeGuildInfo.Raise();
        GetGuildMemberRoleInfo();
    }

    /// <summary>Requests the details of all members and applicants.</summary>
    public void GetGuildMemberRoleInfo()
    {
        foreach (var person in Guild.Members.Concat(Guild.Applys))
            FriendsManager.GetInstance().SendIDSelectFriend(person.RoleID, SelectFriendMessage.UpdateFriendInfo);
    }

    internal void Guild_Upgrade_Notify(Server_Guild_Upgrade_Notify message) => Guild.Level = message.Level;

    internal void ON_Server_Guild_Upgrade_Cost(Server_Guild_Upgrade_Cost message)
    {
        CostHonor = message.Guildhonor;
        GameEvents.LevelMsg_OnChangeGuildInfo.Raise();
    }

    internal void ON_Server_Search_Guild_Rsp(Server_Search_Guild_Rsp response)
    {
        if (response is not { Issearch: true, Guildinfo: { } found })
            return;
        SearchGuild = FindInList(found.Guildid);
        if (SearchGuild != null)
            return;
        SearchGuild = new GuildClass();
        SearchGuild.SetData(found);
    }

    internal void ON_Server_Ban_Social(Server_Ban_Social message) =>
        (IsBanSocial, EndBanSocialTime) = (message.Isban, EndOf(message.Startbantime, message.Bantime));

    internal void ON_Server_Ban_Text(Server_Ban_Text message) =>
        (IsBanText, EndBanTextTime) = (message.Isban, EndOf(message.Startbantime, message.Bantime));

    /// <summary>Updates a member or applicant with details from the friend service.</summary>
    internal void OnServerQueryRoleInfoByUidrsp(Server_QueryRoleInfoByUIDRsp response)
    {
        if (response.Res == ClientRspStatus.Success && response.Context == SelectFriendMessage.UpdateFriendInfo && Guild.UpdateMemberInfo(response))
            GameEvents.LevelMsg_OnChangeGuildInfo.Raise();
    }

    /// <summary>Picks a random guild. A greater weight makes it more likely, but the weight of the last guild counts as 1 less.</summary>
    public GuildClass GetGuildClassWithProbability(List<GuildClass> guilds)
    {
        int sum = guilds.Sum(guild => guild.Weights);
        if (sum < 1)
            return guilds[0];
        int remaining = Dice.Range(1, sum);
        return guilds.Find(guild => (remaining -= guild.Weights) <= 0) ?? guilds[0];
    }

    /// <summary>The unit of time is the server's, so it mustn't be compared with the client's clock.</summary>
    static long EndOf(long start, int length) => length < 0 ? length : start + length;

    static void Send<T>(T request) where T : IMessage<T> => GNetUtil.SendNetMessage(request, GLobbyTcpConnect.Name);

    GuildClass? FindInList(long id) => GuildsList.Find(guild => guild.Id == id);

    void SetGuildList(Server_Guild_Rsp response)
    {
        if (response.Errcode != GuildErrorCode.ErrGuildOk)
            return;
        SortGuildListByWeights([.. response.Guild.Select(record =>
        {
            var guild = new GuildClass();
            guild.SetData(record);
            return guild;
        })], GuildsList);
        SetGuildApply(response.Applylist);
    }

    /// <summary>Moves all guilds to another list. The most active come first, and those of the same activity are shuffled.</summary>
    public void SortGuildListByWeights(List<GuildClass> guilds, List<GuildClass> sorted)
    {
        sorted.Clear();
        while (guilds.Count > 0)
        {
            var next = GetGuildClassWithProbability(guilds);
            guilds.Remove(next);
            sorted.Add(next);
        }
        sorted.Sort(SortGuildListByActivity);
    }

    /// <summary>The most active guild comes first.</summary>
    public static int SortGuildListByActivity(GuildClass a, GuildClass b) => b.ActivityLevel.CompareTo(a.ActivityLevel);

    void SetGuildApply(IList<long> guilds)
    {
        foreach (long id in guilds)
            FindInList(id)?.Apply = true;
        ApplyNum = guilds.Count;
    }
}
