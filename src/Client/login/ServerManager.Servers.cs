using Engine;

namespace Game;

// The servers that the player can choose.
public sealed partial class ServerManager
{
    const int NoServer = -1;

    /// <summary>All servers are in one zone.</summary>
    const int OnlyZone = 1;

    const string ZoneNameKey = "10300042";

    public ServerLstInfo? ServerLst { get; private set; }

    public ServerLstInfoServers? CurServer { get; set; }

    public int iCurSelectServerID { get; set; } = NoServer;

    public JsonServerListPostInfo? jsonServerListPostInfo { get; private set; }

    public JsonServerListGetInfo? jsonGetServerListInfo { get; private set; }

    /// <summary>By ascending id.</summary>
    public List<ZoneInfo> m_ZoneList { get; } = [];

    /// <summary>Each zone's servers by ascending id.</summary>
    public Dictionary<int, List<ServerLstInfoServers>> m_ZoneWithServerMap { get; } = [];

    // The player's characters. Filled by scripts.
    public List<NormalRoleInfo_Temp> m_CurServerRoleInfo { get; } = [];

    public List<SimpleRoleInfo_Temp> m_AllServerRoleInfo { get; } = [];

    public List<ServerHaveRoleInfo> m_ServerHaveRoleList { get; } = [];

    /// <summary>The keys are the ids of the servers on which the player has a character.</summary>
    public Dictionary<int, int> m_ServerHaveRoleMap { get; } = [];

    public void GetJsonServerList()
    {
        if (jsonServerListPostInfo == null)
            return;
        ServerLst ??= new ServerLstInfo();

        // Test scenes and benchmarks have no login service.
        if (strServerListURL == ServerListPath)
            return;
        GetHttpDataByJson(strServerListURL, LoginJson.Write(jsonServerListPostInfo), OnServerListReceived);
    }

    /// <summary>Groups the servers by zone.</summary>
    public void InitServerList()
    {
        m_ZoneList.Clear();
        m_ZoneWithServerMap.Clear();
        if (ServerLst == null)
            return;
        foreach (var server in ServerLst.data.servers)
        {
            if (!m_ZoneList.Exists(zone => zone.zoneid == OnlyZone))
                m_ZoneList.Add(new ZoneInfo { zoneid = OnlyZone, zonename = LanguageManager.Instance.GetText(ZoneNameKey) });
            AddServerToZone(OnlyZone, server);
        }
        foreach (var servers in m_ZoneWithServerMap.Values)
            servers.Sort(SortByID);
        m_ZoneList.Sort(SortZoneList);
    }

    public void AddServerToZone(int zone, ServerLstInfoServers server)
    {
        if (!m_ZoneWithServerMap.TryGetValue(zone, out var servers))
            m_ZoneWithServerMap.Add(zone, servers = []);
        servers.Add(server);
    }

    public int SortByID(ServerLstInfoServers a, ServerLstInfoServers b) => a.id < b.id ? -1 : 1;

    public int SortZoneList(ZoneInfo a, ZoneInfo b) => a.zoneid < b.zoneid ? -1 : 1;

    /// <summary>Selects the server that the player chose last, if it still exists.</summary>
    public void SetCurServerInfo()
    {
        if (ServerLst?.data.servers is not { Count: > 0 } servers)
            return;
        int last = Preferences.GetInt(LastServerId, NoServer);
        CurServer = last == NoServer ? servers[0] : GetServerInfo(last) ?? CurServer;
        iCurSelectServerID = CurServer?.id ?? NoServer;
    }

    public ServerLstInfoServers? GetServerInfo(int id) => ServerLst?.data.servers.Find(server => server.id == id);

    public List<ServerLstInfoServers>? GetServerListByZoneID(int zone) => m_ZoneWithServerMap.GetValueOrDefault(zone);

    public List<ZoneInfo> GetZoneList() => m_ZoneList;

    public int GetZoneLenth() => m_ZoneList.Count;

    public bool CheckServerHaveRole(int server) => m_ServerHaveRoleMap.ContainsKey(server);

    /// <summary>Replaces the known servers, but only if the response is valid.</summary>
    void OnServerListReceived(string text)
    {
        const int Open = 2;
        var response = LoginJson.Read<JsonServerListGetInfo>(text);
        if (response.data?.gameinfos is not { Length: > 0 } infos || infos.Contains(null))
            throw new InvalidDataException("the list has no servers");
        jsonGetServerListInfo = response;
        var servers = infos.Select(info => new ServerLstInfoServers
        {
            id = info.partition,
            name = info.name ?? "",
            status = Open,
            openstamp = 1,
        });
        ServerLst = new ServerLstInfo { data = { servers = [.. servers] } };
        CurServer = ServerLst.data.servers[0];
        iCurSelectServerID = CurServer.id;
        InitServerList();
        RaiseLater(GameEvents.Game_Server_List_Initial_End);
    }
}
