using Engine;

namespace Game;

/// <summary>
/// The client of the login service. It requests the servers, logs in, waits in queues, and saves the responses for the connections and
/// the scripts. Scripts decide when to send which request, and what the player sees.
/// </summary>
[ForScripts]
public sealed partial class ServerManager : Singleton<ServerManager>
{
    const string LoginPath = "/login/Login";
    const string ServerListPath = "/login/GameList";
    const string QueuePath = "/login/QueuePing";

    /// <summary>The id of this game's addresses in the platform's directory.</summary>
    const string DirectoryTree = "3";

    const int NoticeRegion = 250;

    readonly LoginRequests requests;

    /// <summary>Events that are raised in the next <see cref="Update"/>.</summary>
    readonly Queue<Action> tempMsgLst = [];

    public ServerManager()
    {
        requests = new LoginRequests(OnRequestFailed);
        UseService(LoginServices.Development);
    }

    /// <inheritdoc cref="LoginRequests.Timeout"/>
    public TimeSpan TimeOut
    {
        get => requests.Timeout;
        set => requests.Timeout = value;
    }

    public string strLobbyURL { get; set; } = "";

    public string strServerListURL { get; set; } = "";

    public string strServerQueueURL { get; set; } = "";

    /// <summary>The version text of the game server that the player entered last.</summary>
    public string strServerVersion { get; set; } = "";

    public List<PlatformQuarvData> mQuarvDataLst { get; } = [];

    public List<string> mGameChannelNameList { get; } = [];

    /// <summary>Whether scripts show options for developers. Set by the launcher.</summary>
    public bool m_bFiveFinger { get; set; } = PlatformManager.Instance.isPreRelease;

    /// <summary>
    /// Names the other players whose connection ends with this game, because it runs their server. Empty if there are none.
    /// </summary>
    public static Func<string> Guests { get; set; } = static () => "";

    static PlatformManager Platform => PlatformManager.Instance;

    public void InitServerManager()
    {
        InitGameURL();
        InitGameChannel();
        InitJsonLoginInfo();
        ResumeLastServerUrl();
        GetJsonServerList();
        GetNoticeReport();
        GameEvents.Game_Language_Changed.AddListener(OnGameMessageGameLanguageChanged);
        GameEvents.KELB_NOTICEDATA_BACK.Add(static () => NoticeManager.Instance.m_bNoticeIsGet = true);
        GameApp.Instance.InitialEnd();
    }

    /// <summary>
    /// Raises the queued events, and handles responses. The events of each response are raised before the next one, because scripts may
    /// cancel the login then.
    /// </summary>
    public void Update()
    {
        do
        {
            while (tempMsgLst.TryDequeue(out var next))
                next();
        }
        while (requests.HandleNext());
    }

    /// <param name="onResponse">Gets the response in a later <see cref="Update"/>. The request fails if this throws an exception.</param>
    public void GetHttpDataByJson(string url, string json, Action<string> onResponse) =>
        Post(url, json, onResponse, LoginRequests.Purpose.Other);

    /// <summary>Blocks the caller until there is a response. It is empty if the request fails.</summary>
    public string HttpGet(string url, string query) => requests.Get(query.Length == 0 ? url : $"{url}?{query}");

    public void InitGameURL()
    {
        UseService(LoginServices.Public);
        InitTestGameServerGroup();
        Platform.RequestQuarvInfo(DirectoryTree, OnGetGameUrl);
    }

    public void InitTestGameServerGroup()
    {
        mQuarvDataLst.Clear();
        mQuarvDataLst.Add(new PlatformQuarvData { name = "中国区", url = LoginServices.Development, customData = "" }); // "China"
        mQuarvDataLst.Add(new PlatformQuarvData { name = "加拿大区", url = LoginServices.SecondDevelopment, customData = "" }); // "Canada"
    }

    /// <summary>The first channel is the one that the player used last.</summary>
    public void InitGameChannel()
    {
        string last = GetGameChannelName();
        mGameChannelNameList.Clear();
        if (last.Length > 0)
            mGameChannelNameList.Add(last);
        mGameChannelNameList.AddRange(
            new[] { PlatformChannel.Google, PlatformChannel.Twitter, PlatformChannel.Guest }.Where(name => name != last));
    }

    /// <summary>Called with the response of the platform's directory. Uses the entry for this version of the game.</summary>
    public void OnGetGameUrl(List<PlatformQuarvData>? entries)
    {
        mQuarvDataLst.Clear();
        if (entries is { Count: > 0 })
        {
            mQuarvDataLst.AddRange(entries);
            UseService(ChooseEntry(entries).url ?? "");
            ResumeLastServerUrl();
            GetJsonServerList();
        }
        RaiseLater(GameEvents.GameGetServerUrlSuccess);
    }

    public List<PlatformQuarvData> GetPlatformQuarvDataList() => mQuarvDataLst;

    public List<string> GetGameChannelNameList() => mGameChannelNameList;

    public void GetNoticeReport()
    {
        NoticeManager.Instance.m_bNoticeIsGet = false;
        GLogFile.LogFile("ServerManager NoticeReport success\r\n");
        Platform.NoticeReport(
            noticeGroup: "", LanguageManager.Instance.CurLanguageCode, NoticeRegion, $"{NoticeRegion}", partition: "", extraJson: "");
    }

    public void OnGameMessageGameLanguageChanged(GEvent e)
    {
        if (JsonLoginInfo?.ClientInfo is { } client)
            client.ClientLanguage = LanguageManager.Instance.CurLanguageCode;
        GetNoticeReport();
    }

    /// <summary>Shows the text for an error code of the login service.</summary>
    public void ShowLoginErrorCodeMsg(int code)
    {
        const long FirstText = 10400000;
        RaiseLater(GameEvents.GameMsg_ShowToast, LanguageManager.Instance.GetText($"{FirstText + Math.Abs((long)code)}"));
    }

    public string GetLocalVersion() => Platform.GetVersion();

    public int GetCountryCodeByName(string country) => Platform.GetCountryCode(country);

    public bool IsNetWorkReachability() => GDeviceU3DInterface.IsOnline;

    public string GetGuests() => Guests();

    public void ExitApplication() => GameLoop.Quit();

    public void switchToDebugMode() => m_bFiveFinger = true;

    void UseService(string address)
    {
        strLobbyURL = address + LoginPath;
        strServerListURL = address + ServerListPath;
        strServerQueueURL = address + QueuePath;
    }

    void Post(string url, string json, Action<string> onResponse, LoginRequests.Purpose purpose)
    {
        if (Uri.TryCreate(url, UriKind.Absolute, out var address) && address.Scheme is "http" or "https")
            requests.Post(url, json, onResponse, purpose);
        else
            OnRequestFailed(url, "this isn't a web address");
    }

    void OnRequestFailed(string url, string error)
    {
        Log.Warning($"No valid response from the login service at {url}: {error}");
        RaiseLater(GameEvents.GameNetNotconnect);
    }

    void RaiseLater(GameEvent gameEvent) => tempMsgLst.Enqueue(gameEvent.Raise);

    void RaiseLater<T>(GameEvent<T> gameEvent, T data) => tempMsgLst.Enqueue(() => gameEvent.Raise(data));

    /// <summary>Prefers an entry for this version of the game. Otherwise, chooses an entry for all versions.</summary>
    static PlatformQuarvData ChooseEntry(List<PlatformQuarvData> entries)
    {
        string version = string.Join('.', VersionInfo.AppVersion.Split('.').Take(2));
        int chosen = entries.FindLastIndex(entry => entry.customData == version);
        if (chosen < 0)
            chosen = entries.FindIndex(entry => string.IsNullOrEmpty(entry.customData));
        return entries[Math.Max(chosen, 0)];
    }
}
