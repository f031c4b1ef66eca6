using Tovrin;

namespace Game;

/// <summary>The visited home and its host. Cleared in every new room.</summary>
[ForScripts]
public sealed class HomeVisitorManager : Singleton<HomeVisitorManager>, ILogout
{
    Server_Alter_List host = NoHost;

    public string Avatar => host.Avatar;

    public string HostName => host.Hostname;

    public int Level => host.Lv;

    public int HomeProsper => host.Homeprosper;

    public int HomeLevel => host.Homelv;

    public int RoleId => host.Hostroleid;

    /// <summary>The frame of the host's portrait.</summary>
    public int HeadFrame => host.Avatarbox;

    /// <summary>Whether the player already likes the home.</summary>
    public bool Like => host.Like;

    public int LikeNum => host.Liketimes;

    /// <summary>Whether the player can still get a gift from the home's elf.</summary>
    public bool Interactive => host.Elf;

    /// <summary>How many gifts are left for all visitors together.</summary>
    public int InteractiveNum => host.Elftimes;

    /// <summary>The ids of the units that the server has sent with the host's details.</summary>
    public List<int> ResUnitObjId { get; } = [];

    /// <summary>Earlier visits.</summary>
    public Server_Get_Visitor_List HomeLogs { get; private set; } = new();

    public int HomePopular => HomeLogs.Popularity;

    public string HostHomeName { get; private set; } = "";

    /// <summary>The values until the server sends the host's details. Nobody can like the home yet, so it counts as liked.</summary>
    static Server_Alter_List NoHost => new() { Like = true, Elf = true };

    public void Init()
    {
        host = NoHost;
        ResUnitObjId.Clear();
        HomeLogs = new Server_Get_Visitor_List();
        HostHomeName = "";
    }

    public void OnLogoutClean() => Init();

    public void ON_Server_Get_Visitor_List(Server_Get_Visitor_List message) => HomeLogs = message.Clone();

    public void ON_Server_Alter_List(Server_Alter_List message)
    {
        host = message.Clone();
        ResUnitObjId.AddRange(message.List);
    }

    /// <summary>Called when a visitor has received a gift.</summary>
    public void ON_Server_Get_Elf_Reward_Rsp(Server_Get_Elf_Reward_Rsp message)
    {
        if (GameApp.Instance.UnitManager.Self is not { Alive: true } player)
            return;
        host.Elf &= message.Roleid != player.Data.UserId;
        if (host.Elftimes > 0)
            host.Elftimes--;
    }

    public void ON_Server_Home_Info(Server_Home_Info message) => HostHomeName = message.Name;
}

/// <summary>A visit, prepared for display.</summary>
[ForScripts]
public sealed class HomeVisitorLog(Visitor_List visit)
{
    readonly Para_List[] paras = [.. visit.Paras];

    public string HomeLogName { get; } = visit.Name;

    public string HomeLogTime { get; } = ChatManager.DescribeTime((ulong)visit.Time * 1000);

    /// <summary>What the visitor did. The server defines the values.</summary>
    public int Type { get; } = visit.Type;

    public int ParaKey(int index) => index < paras.Length ? paras[index].Para : 0;

    public int ParaValue(int index) => index < paras.Length ? paras[index].Value : 0;

    public string ParaExtra(int index) => index < paras.Length ? paras[index].Extra : "";
}
