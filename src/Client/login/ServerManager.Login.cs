using System.Globalization;
using Engine;
using Tovrin;
using static Game.LoginRequests;

namespace Game;

// Logs in, and waits in the queue of a server.
public sealed partial class ServerManager
{
    const int NoPlatformChannel = 999;

    readonly LoginSession session = new();

    /// <summary>What the connections need to know about the player.</summary>
    public ILoginSession Session => session;

    /// <summary>The account's id from the lobby.</summary>
    public string m_strAccountId { get; set; } = "";

    /// <summary>Null until the lobby has moved the player to a game server.</summary>
    public GameServerRoleInfo? mGameServerRoleInfo => session.GameServer;

    public JsonLoginPostInfo? JsonLoginInfo { get; private set; }

    /// <summary>The latest response, even if the login has failed.</summary>
    public JsonLoginGetInfo? JsonGetLobbyInfo { get; private set; }

    public JsonQueuePing? JsonQueuePing { get; private set; }

    public JsonQueuePingRes? JsonQueuePingRes { get; private set; }

    /// <summary>Whether the player must choose a server before the login can continue.</summary>
    public bool bNeedSelectServer { get; set; }

    /// <summary>Whether the login for the chosen server is running.</summary>
    public bool bIsReGetLobbyInfo => requests.Has(Purpose.SecondLogin);

    /// <summary>Whether the player is waiting in the queue of the chosen server.</summary>
    public bool bIsEnterServerNeedQueue { get; set; }

    /// <summary>Prepares a login without a platform account, using the latest user name, or else the device's id.</summary>
    public void InitJsonLoginInfo()
    {
        string name = GetLastUserName();
        if (name.Length == 0)
            name = Platform.GetDeviceId();
        var login = JsonLoginInfo ??= new JsonLoginPostInfo();
        (login.Platform, login.OpenId, login.Account) = ("pc", name, name);
        (login.Token, login.Passwrd, login.ClientId) = (LoginServices.Placeholder, LoginServices.Placeholder, "ID");
        (login.Os, login.ChannelId, login.Partition, login.Subpartition) = (0, 0, 0, 0);
        if (login.ClientInfo == null)
            SetClientInfo(login.ClientInfo = new PlayerRegister { RegChannel = NoPlatformChannel });
        login.ClientInfo.ClientVersion = VersionInfo.AppVersion;
        jsonServerListPostInfo ??= new JsonServerListPostInfo();
        jsonServerListPostInfo.version = "";
        bNeedSelectServer = false;
    }

    /// <summary>Prepares the login of a player who has just logged in to a platform.</summary>
    public void SetLoginInfo(PlatformLoginData? account)
    {
        if (account == null || JsonLoginInfo is not { } login)
            return;
        if (ReadNumber(account.channelID) is not { } channel)
        {
            Log.Error($"The platform's login channel \"{account.channelID}\" isn't a number, so the account isn't used");
            return;
        }
        (login.Platform, login.OpenId, login.Token) = ("qv", account.openID, account.token);
        (login.ClientId, login.Os, login.ChannelId) = (Platform.GetDeviceId(), Platform.platform, channel);
        (login.Account, login.Passwrd) = ("", "");
        if (login.ClientInfo is { } client)
        {
            SetClientInfo(client);
            client.RegChannel = channel;
            client.AndroidId = client.Idfv = Platform.GetDeviceId();
        }
        Log.Info("SetLoginInfo and Call Community Init");
        Platform.SetCommunityUserData(new Dictionary<string, string>
        {
            ["openid"] = account.openID ?? "",
            ["name"] = account.username ?? "",
            ["gameToken"] = account.token ?? "",
            ["portrait"] = account.picUrl ?? "",
            ["channelID"] = account.channelID ?? "",
        });
    }

    public void GetJsonLobbyInfo() => LogIn(Purpose.Login);

    /// <summary>Logs in again, for the server that the player has chosen.</summary>
    public void ReGetJsonLobbyInfo()
    {
        if (JsonLoginInfo == null || CurServer == null)
            return;
        JsonLoginInfo.Partition = iCurSelectServerID;
        if (JsonLoginInfo.ClientInfo is { } client)
            client.Country2 = GetSelectCountryCode();
        LogIn(Purpose.SecondLogin);
    }

    /// <summary>Cancels a running login, or the wait in a queue. No event is raised for it any more.</summary>
    public void CancelLogin() => requests.CancelLogins();

    /// <summary>Requests the position in the queue once.</summary>
    public void GetJsonQueuePing()
    {
        if (JsonLoginInfo == null)
            return;
        JsonQueuePing ??= new JsonQueuePing();
        (JsonQueuePing.OpenId, JsonQueuePing.Partition) = (JsonLoginInfo.OpenId, JsonLoginInfo.Partition);
        Post(strServerQueueURL, LoginJson.Write(JsonQueuePing), OnQueueResponse, Purpose.Login);
    }

    public void SetGameServerRoleInfo(Server_EnterGame_res? message)
    {
        if (message != null)
            session.SetGameServer(message.RoleId, message.RoomType, message.Url, message.Token);
    }

    public void SetGameServerRoleInfo(Server_Change_World? message)
    {
        if (message != null)
            session.SetGameServer(message.RoleId, (uint)message.Roomtype, message.Url, message.Token);
    }

    void LogIn(Purpose purpose)
    {
        if (JsonLoginInfo != null)
            Post(strLobbyURL, LoginJson.Write(JsonLoginInfo), text => OnLoginResponse(text, purpose), purpose);
    }

    void OnLoginResponse(string text, Purpose purpose)
    {
        const int Success = 0;
        const int MustQueue = 10;
        const int Banned = 40014;
        const int MustChooseServer = 40100;
        var response = LoginJson.Read<JsonLoginGetInfo>(text);
        JsonGetLobbyInfo = response;
        switch (response.result_code)
        {
            case Success:
                session.Start(JsonLoginInfo!, response.data);
                bNeedSelectServer = false;
                RaiseLater(purpose == Purpose.SecondLogin ? GameEvents.GameReLoginLobbySuccess : GameEvents.GameGetLobbyInfoSuccess);
                break;
            case MustQueue:
                bIsEnterServerNeedQueue = true;
                RaiseLater(GameEvents.GameEnterServerNeedQueue);
                break;
            case Banned:
                string detail = response.result_message ?? throw new InvalidDataException("an account is banned without a reason");
                RaiseLater(GameEvents.GameAccountIsBan, LoginJson.ReadOrNull<JsonLoginErrorGetInfo>(detail));
                break;
            case MustChooseServer:
                bNeedSelectServer = true;
                RaiseLater(GameEvents.GameGetLobbyInfoSuccess);
                break;
            default:
                ShowLoginErrorCodeMsg(response.result_code);
                break;
        }
    }

    void OnQueueResponse(string text)
    {
        const int WaitIsOver = 1;
        JsonQueuePingRes = LoginJson.Read<JsonQueuePingRes>(text);
        if (JsonQueuePingRes.data == null)
            throw new InvalidDataException("the position in the queue is missing");
        if (JsonQueuePingRes.data.WaitSec == WaitIsOver)
            bIsEnterServerNeedQueue = false;
        RaiseLater(GameEvents.GameGetQueuePingRes);
    }

    void SetClientInfo(PlayerRegister client)
    {
        client.vGameAppid = Platform.GetGameAppId(GetGameChannelName());
        client.PlatID = Platform.GetPlatFromId();
        client.Country2 = GetSelectCountryCode();
        client.country = Platform.GetRegCountry();
        client.TelecomOper = Platform.GetTelecomOper();
        client.Age = Platform.GetRegAge();
        client.UserType = Platform.GetUserType();
        client.DeviceId = Platform.GetDeviceId();
        client.ClientVersion = VersionInfo.AppVersion;
        client.ClientLanguage = LanguageManager.Instance.CurLanguageCode;
    }

    static int? ReadNumber(string? text) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : null;
}
