using Engine;

namespace Game;

// Logging in, and waiting for a place on a server.
public sealed partial class ServerManager
{
    const int NoPlatformChannel = 999;

    public JsonLoginPostInfo? JsonLoginInfo { get; private set; }

    /// <summary>The latest answer, whatever it says.</summary>
    public JsonLoginGetInfo? JsonGetLobbyInfo { get; private set; }

    public JsonQueuePing? JsonQueuePing { get; private set; }

    public JsonQueuePingRes? JsonQueuePingRes { get; private set; }

    /// <summary>The player has to choose a server before the login can go on.</summary>
    public bool bNeedSelectServer { get; set; }

    /// <summary>The login under way is the second one, for a chosen server.</summary>
    public bool bIsReGetLobbyInfo { get; set; }

    /// <summary>The player waits for a place on the chosen server.</summary>
    public bool bIsEnterServerNeedQueue { get; set; }

    /// <summary>Prepares the login of somebody whom no platform knows: with the name used last, else with the device's.</summary>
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
            Describe(login.ClientInfo = new PlayerRegister { RegChannel = NoPlatformChannel });
        login.ClientInfo.ClientVersion = VersionInfo.AppVersion;
        jsonServerListPostInfo ??= new JsonServerListPostInfo();
        jsonServerListPostInfo.version = "";
        bNeedSelectServer = false;
        bIsReGetLobbyInfo = false;
    }

    /// <summary>Prepares the login of somebody who has just logged in on a platform.</summary>
    public void SetLoginInfo(PlatformLoginData? account)
    {
        if (account == null || JsonLoginInfo is not { } login)
            return;
        if (ReadNumber(account.channelID) is not { } channel)
        {
            Log.Error($"The platform names the login channel \"{account.channelID}\", which is no number: nothing is taken");
            return;
        }
        (login.Platform, login.OpenId, login.Token) = ("qv", account.openID, account.token);
        (login.ClientId, login.Os, login.ChannelId) = (Platform.GetDeviceId(), Platform.platform, channel);
        (login.Account, login.Passwrd) = ("", "");
        if (login.ClientInfo is { } client)
        {
            Describe(client);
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

    /// <summary>Logs in.</summary>
    public void GetJsonLobbyInfo()
    {
        if (JsonLoginInfo == null)
            return;

        // An answer must not be taken for that of a later login.
        bool again = bIsReGetLobbyInfo;
        GetHttpDataByJson(strLobbyURL, LoginJson.Write(JsonLoginInfo), text => TakeLogin(text, again));
    }

    /// <summary>Logs in once more, for the server that the player has chosen.</summary>
    public void ReGetJsonLobbyInfo()
    {
        if (JsonLoginInfo == null || CurServer == null)
            return;
        bIsReGetLobbyInfo = true;
        JsonLoginInfo.Partition = iCurSelectServerID;
        if (JsonLoginInfo.ClientInfo is { } client)
            client.Country2 = GetSelectCountryCode();
        GetJsonLobbyInfo();
    }

    /// <summary>Asks once how long the wait still is.</summary>
    public void GetJsonQueuePing()
    {
        if (JsonLoginInfo == null)
            return;
        JsonQueuePing ??= new JsonQueuePing();
        (JsonQueuePing.OpenId, JsonQueuePing.Partition) = (JsonLoginInfo.OpenId, JsonLoginInfo.Partition);
        GetHttpDataByJson(strServerQueueURL, LoginJson.Write(JsonQueuePing), TakeQueuePing);
    }

    void TakeLogin(string text, bool again)
    {
        const int Done = 0;
        const int MustWait = 10;
        const int Barred = 40014;
        const int MustChoose = 40100;
        var answer = LoginJson.Read<JsonLoginGetInfo>(text);
        JsonGetLobbyInfo = answer;
        switch (answer.result_code)
        {
            case Done when Lobby == null:
                throw new InvalidDataException("the login succeeded, but no lobby is named");
            case Done:
                bNeedSelectServer = false;
                Raise(again ? GameEvents.GameReLoginLobbySuccess : GameEvents.GameGetLobbyInfoSuccess);
                break;
            case MustWait:
                bIsEnterServerNeedQueue = true;
                Raise(GameEvents.GameEnterServerNeedQueue);
                break;
            case Barred:
                string detail = answer.result_message ?? throw new InvalidDataException("an account is barred without a reason");
                Raise(GameEvents.GameAccountIsBan, LoginJson.ReadOrNull<JsonLoginErrorGetInfo>(detail));
                break;
            case MustChoose:
                bNeedSelectServer = true;
                Raise(GameEvents.GameGetLobbyInfoSuccess);
                break;
            default:
                ShowLoginErrorCodeMsg(answer.result_code);
                break;
        }
        if (again)
            bIsReGetLobbyInfo = false;
    }

    void TakeQueuePing(string text)
    {
        const int Over = 1;
        JsonQueuePingRes = LoginJson.Read<JsonQueuePingRes>(text);
        if (JsonQueuePingRes.data == null)
            throw new InvalidDataException("the place in the queue is missing");
        if (JsonQueuePingRes.data.WaitSec == Over)
            bIsEnterServerNeedQueue = false;
        Raise(GameEvents.GameGetQueuePingRes);
    }

    void Describe(PlayerRegister client)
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
}
