using Engine;

namespace Game;

// The settings of the login windows, which are saved for the next start.
public sealed partial class ServerManager
{
    const string LastUserName = "LastUserName";
    const string LastServerId = "LastServerId";
    const string SelectCountryCode = "SelectCountryCode";
    const string SelectAge = "SelectAge";
    const string LocalCountry = "GetCountryNum";
    const string LoginLobbyNum = "ClientLoginNum";
    const string GameChannelName = "GameChannelName";
    const string AgreeFwtk = "AgreeFwtk";
    const string AgreeYstk = "AgreeYstk";
    const string ImgFaceShowTime = "ImgFaceShowTime";
    const string ServerListUrl = "VrkServerListUrl";
    const string LobbyServerUrl = "VrkLobbyServerUrl";
    const string ServerQueueUrl = "VrkServerQueueUrl";

    PasswordStore password = new(GameEvents.SavedPasswordFound.Raise);

    public string GetLastUserName() => Preferences.GetText(LastUserName);

    /// <summary>Empty without a user name, because the password belongs to the saved account.</summary>
    public string GetLastPassword() => GetLastUserName().Length == 0 ? "" : password.Read();

    /// <param name="account">The id of the player's account; empty for a guest.</param>
    public void UseSettingsOf(string account)
    {
        var (program, content) = (VersionInfo.CurrentApp, VersionInfo.CurrentResources);
        if (!PlayerSettings.ChangeTo(account))
            return;

        // The versions belong to the game's folder, not to the player.
        (VersionInfo.CurrentApp, VersionInfo.CurrentResources) = (program, content);
        password = new PasswordStore(GameEvents.SavedPasswordFound.Raise);
        GameEvents.PlayerSettingsChanged.Raise();
    }

    /// <summary>Saves what the player has typed at the login.</summary>
    public void SetLastUserNamePassword(string name, string password)
    {
        Preferences.Set(LastUserName, name);
        this.password.Save(password);
    }

    public void SetLastSelectServerId(int id) => Preferences.Set(LastServerId, id);

    public int GetSelectCountryCode() => Preferences.GetInt(SelectCountryCode);

    public void SetSelectCountryCode(int code) => Preferences.Set(SelectCountryCode, code);

    public int GetSelectAge() => Preferences.GetInt(SelectAge);

    public void SetSelectAge(int age) => Preferences.Set(SelectAge, age);

    public int GetLocalCountry() => Preferences.GetInt(LocalCountry);

    public void SetLocalCountry(int country) => Preferences.Set(LocalCountry, country);

    public int GetLoginLobbyNum() => Preferences.GetInt(LoginLobbyNum);

    public void SetLoginLobbyNum(int count) => Preferences.Set(LoginLobbyNum, count);

    public string GetGameChannelName() => Preferences.GetText(GameChannelName);

    public void SetGameChannelName(string name) => Preferences.Set(GameChannelName, name);

    /// <summary>1 if the player has agreed to the terms of service.</summary>
    public int GetAgreeFwtk() => Preferences.GetInt(AgreeFwtk);

    public void SetAgreeFwtk(int agrees) => Preferences.Set(AgreeFwtk, agrees);

    /// <summary>1 if the player has agreed to the privacy terms.</summary>
    public int GetAgreeYstk() => Preferences.GetInt(AgreeYstk);

    public void SetAgreeYstk(int agrees) => Preferences.Set(AgreeYstk, agrees);

    /// <summary>The date on which the notices with images were last shown, as scripts have written it.</summary>
    public string GetImgFaceShowTime() => Preferences.GetText(ImgFaceShowTime, "9999");

    public void SetImgFaceShowTime(string date) => Preferences.Set(ImgFaceShowTime, date);

    public string GetServerListUrl() => Preferences.GetText(ServerListUrl);

    public void SetServerListUrl(string url) => Preferences.Set(ServerListUrl, url);

    public string GetLobbyServerUrl() => Preferences.GetText(LobbyServerUrl);

    public void SetLobbyServerUrl(string url) => Preferences.Set(LobbyServerUrl, url);

    public string GetServerQueueUrl() => Preferences.GetText(ServerQueueUrl);

    public void SetServerQueueUrl(string url) => Preferences.Set(ServerQueueUrl, url);

    /// <summary>Saves the current addresses. At the next start, they take precedence over all others.</summary>
    public void SaveLastServerUrl()
    {
        SetServerListUrl(strServerListURL);
        SetLobbyServerUrl(strLobbyURL);
        SetServerQueueUrl(strServerQueueURL);
    }

    public void ResumeLastServerUrl()
    {
        strServerListURL = SavedOrCurrent(GetServerListUrl(), strServerListURL);
        strLobbyURL = SavedOrCurrent(GetLobbyServerUrl(), strLobbyURL);
        strServerQueueURL = SavedOrCurrent(GetServerQueueUrl(), strServerQueueURL);

        static string SavedOrCurrent(string saved, string current) => saved.Length > 0 ? saved : current;
    }

    public string GetGuideWindowRecord(string key) => Preferences.GetText(key);

    public void SetGuideWindowRecord(string key, string value) => Preferences.Set(key, value);

    public bool IsGuideWindowRecord(string key) => Preferences.Has(key);
}
