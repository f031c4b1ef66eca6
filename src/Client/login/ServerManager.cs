using Engine;

namespace Game;

/// <summary>
/// The game's client of the login service: it asks for servers, logs in, waits in queues, and keeps every answer for the
/// connections and the scripts. Which request is sent when, and what the player sees of it, is up to the scripts.
/// </summary>
[ForScripts]
public sealed partial class ServerManager : Singleton<ServerManager>
{
    const string LoginPath = "/login/Login";
    const string ServerListPath = "/login/GameList";
    const string QueuePath = "/login/QueuePing";

    /// <summary>Where the platform's directory keeps the addresses of this game.</summary>
    const string DirectoryTree = "3";

    const int NoticeRegion = 250;

    /// <summary>Raises what is still to be raised: events come out in <see cref="Update"/> only.</summary>
    readonly Queue<Action> tempMsgLst = [];

    public ServerManager() => UseService(LoginServices.Development);

    public string strLobbyURL { get; set; } = "";

    public string strServerListURL { get; set; } = "";

    public string strServerQueueURL { get; set; } = "";

    /// <summary>The version text of the game server that the player entered last.</summary>
    public string strServerVersion { get; set; } = "";

    public List<PlatformQuarvData> mQuarvDataLst { get; } = [];

    public List<string> mGameChannelNameList { get; } = [];

    /// <summary>A sign of the launcher for the scripts: somebody wants to see what developers see.</summary>
    public bool m_bFiveFinger { get; set; } = PlatformManager.Instance.isPreRelease;

    /// <summary>Names the other players in the world that runs inside this game, if one does.</summary>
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

    /// <summary>Takes the answers that have come in, then raises what is to be raised.</summary>
    public void Update()
    {
        TakeAnswers();
        while (tempMsgLst.TryDequeue(out var next))
            next();
    }

    public void InitGameURL()
    {
        UseService(LoginServices.Public);
        InitTestGameServerGroup();
        Platform.RequestQuarvInfo(DirectoryTree, OnGetGameUrl);
    }

    public void InitTestGameServerGroup()
    {
        mQuarvDataLst.Clear();
        mQuarvDataLst.Add(new PlatformQuarvData { name = "中国区", url = LoginServices.Development, customData = "" });
        mQuarvDataLst.Add(new PlatformQuarvData { name = "加拿大区", url = LoginServices.SecondDevelopment, customData = "" });
    }

    /// <summary>The channel that the player logged in with last comes first.</summary>
    public void InitGameChannel()
    {
        string last = GetGameChannelName();
        mGameChannelNameList.Clear();
        if (last.Length > 0)
            mGameChannelNameList.Add(last);
        mGameChannelNameList.AddRange(
            new[] { PlatformChannel.Google, PlatformChannel.Twitter, PlatformChannel.Guest }.Where(name => name != last));
    }

    /// <summary>The platform's directory has answered: the entry for this version of the game is taken.</summary>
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
        Raise(GameEvents.GameGetServerUrlSuccess);
    }

    public List<PlatformQuarvData> GetPlatformQuarvDataList() => mQuarvDataLst;

    public List<string> GetGameChannelNameList() => mGameChannelNameList;

    public void GetNoticeReport()
    {
        NoticeManager.Instance.m_bNoticeIsGet = false;
        GLogFile.LogFile("ServerManager NoticeReport success\r\n");
        Platform.NoticeReport("", LanguageManager.Instance.CurLanguageCode, NoticeRegion, $"{NoticeRegion}", "", "");
    }

    public void OnGameMessageGameLanguageChanged(GEvent e)
    {
        if (JsonLoginInfo?.ClientInfo is { } client)
            client.ClientLanguage = LanguageManager.Instance.CurLanguageCode;
        GetNoticeReport();
    }

    /// <summary>Shows the player what a refusal's code means.</summary>
    public void ShowLoginErrorCodeMsg(int code)
    {
        const long FirstText = 10400000;
        Raise(GameEvents.GameMsg_ShowToast, LanguageManager.Instance.GetText($"{FirstText + Math.Abs((long)code)}"));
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

    void Raise(GameEvent told) => tempMsgLst.Enqueue(told.Raise);

    void Raise<T>(GameEvent<T> told, T data) => tempMsgLst.Enqueue(() => told.Raise(data));

    /// <summary>An entry for this version wins, then one for any version.</summary>
    static PlatformQuarvData ChooseEntry(List<PlatformQuarvData> entries)
    {
        string version = string.Join('.', VersionInfo.AppVersion.Split('.').Take(2));
        int chosen = entries.FindLastIndex(entry => entry.customData == version);
        if (chosen < 0)
            chosen = entries.FindIndex(entry => string.IsNullOrEmpty(entry.customData));
        return entries[Math.Max(chosen, 0)];
    }
}
