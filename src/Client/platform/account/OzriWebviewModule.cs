/*
 * Opens web pages, customer service and the community panel, and handles what they send back. Init
 * adds the result handlers and prepares the panel, which ShowCommunity and CloseCommunity ignore
 * until it is ready. A web page result goes from OnWebViewResult to the main thread and on to
 * OnWebViewRetEvent, which records the answered questionnaire in the platform data, sends that
 * data to the lobby and raises Close_QuestionNaire.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>
/// Opens the platform's web pages. When the player has answered a questionnaire there, the lobby server is notified.
/// </summary>
[ForScripts]
public sealed class OzriWebviewModule : OzriModule<OzriWebviewModule>, IWebviewModule
{
    /// <summary>The message type of the customer service page when it is closed.</summary>
    const int Closed = 100;

    /// <summary>The community panel's name for Chinese.</summary>
    const string Chinese = "zh-cn";

    public bool CommunityIsOpen => SDKManager.Instance.IsOpen;

    public override void Init()
    {
        // OnWebViewResult is registered instead of OnWebViewRetEvent, because it moves the result
        // to the main thread first. Dispose has to remove the same method.
        OZRIResults.WebView.Add(OnWebViewResult);
        OZRIResults.Customer.Add(OnCustomerResultEvent);
        SDKManager.Instance.Init(
            new()
            {
                ["lang"] = Chinese, ["shareFacebook"] = "1", ["env"] = "production", ["resPath"] = UpdateServices.Community,
            },
            static _ => Log.Info("The community is ready"));
    }

    public override void Dispose()
    {
        OZRIResults.WebView.Remove(OnWebViewResult);
        OZRIResults.Customer.Remove(OnCustomerResultEvent);
    }

    public void OpenWebView(string url) => OZRIAPI.Adapter.OpenUrl(
        url, OZRIWebViewOrientation.Auto, fullScreenEnable: false, encryptEnable: true, systemBrowserEnable: false, "{}");

    /// <summary>
    /// The profile is built anew for each call, so it has the current nickname and login. Without
    /// login data, OpenId is null.
    /// </summary>
    public void LaunchCustomUI() => OZRIAPI.Adapter.LaunchCustomerUI(new OZRICustomerUserProfile
    {
        LangType = "en",
        Sign = OZRIAPI.GetConfig("CUSTOMER_SERVICE_SIGN", "OZRI", ""),
        OpenId = PlatformManager.Instance.GetLoginInfo()?.openID,
        NickName = RoleManager.Instance.GetRoleNickName(),
    }.ToString());

    public void CommunitySetUserData(Dictionary<string, string> userData) => SDKManager.Instance.SetUserData(userData);

    public void ShowCommunity()
    {
        var panel = SDKManager.Instance;
        if (!panel.IsReady())
            return;
        // Set at each opening, so a changed game language takes effect the next time. Languages
        // without a case of their own get English.
        panel.SetLang(LanguageManager.Instance.CurLanguage switch
        {
            GameLanguage.chinese_s or GameLanguage.chinese_exam => Chinese,
            GameLanguage.german => "de",
            _ => "en",
        });
        panel.SetShowCallback(static () => Log.Info("The community is open"));
        panel.SetCloseCallback(static () =>
        {
            Log.Info("The community is closed");
            GRoot.Instance.HidePopup();
        });
        panel.Show();
    }

    public void CloseCommunity()
    {
        if (SDKManager.Instance.IsReady())
            SDKManager.Instance.Close();
    }

    /// <summary>
    /// Messages that are empty, unreadable or not a JSON object are ignored: they change no data
    /// and raise no event.
    /// </summary>
    public void OnWebViewRetEvent(OZRIWebViewResult result)
    {
        if (Read(result.MsgJsonData) is not { } message)
            return;
        var platform = PlatformManager.Instance;
        // Ids are appended with a leading comma: after 12 and 15, an empty text has become
        // ",12,15". Nothing is removed here, so each message to the lobby carries the whole list.
        platform.oZRIData.questionnaires += $",{message["questionId"]}";

        // If this message is lost, the next one contains the same questionnaire, too.
        var setting = new Client_ClientSetting { Data = platform.OZRIDataToJson() };
        bool sent = GameApp.Instance.ConnectManager.SendLobbyNetMessage(setting);
        Log.Info($"The lobby {(sent ? "was" : "can't be")} notified of an answered questionnaire");
        // Raised whether or not the lobby could be notified, so the questionnaire closes even
        // without a connection.
        GameEvents.Close_QuestionNaire.Raise();
    }

    public void OnCustomerResultEvent(OZRICustomerResult result) =>
        Log.Info(result.MsgType == Closed ? "LaunchCustomerUI: close Customer Service UI." : $"MsgType: {result.MsgType}");

    /// <summary>The results of web pages arrive on a thread of the platform.</summary>
    void OnWebViewResult(OZRIWebViewResult result) => MainThread.Post(() => OnWebViewRetEvent(result));

    /// <summary>
    /// Gives null for an empty text, for broken JSON, which is also logged, and for valid JSON of
    /// another kind, such as the array [1].
    /// </summary>
    static JsonObject? Read(string? text)
    {
        try
        {
            return string.IsNullOrEmpty(text) ? null : JsonNode.Parse(text) as JsonObject;
        }
        catch (JsonException e)
        {
            Log.Warning($"A message of a web page can't be read: {e.Message}");
            return null;
        }
    }
}
