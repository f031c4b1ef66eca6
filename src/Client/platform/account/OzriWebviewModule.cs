using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>Opens the platform's pages and hears them: when the player has answered a questionnaire, the lobby is told.</summary>
[ForScripts]
public sealed class OzriWebviewModule : OzriModule<OzriWebviewModule>, IWebviewModule
{
    /// <summary>What the page for help says when the player has closed it.</summary>
    const int Closed = 100;

    /// <summary>How the community's panel names the language.</summary>
    const string Chinese = "zh-cn";

    public bool CommunityIsOpen => SDKManager.Instance.IsOpen;

    public override void Init()
    {
        OZRIResults.WebView.Add(TakeWebViewResult);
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
        OZRIResults.WebView.Remove(TakeWebViewResult);
        OZRIResults.Customer.Remove(OnCustomerResultEvent);
    }

    public void OpenWebView(string url) => OZRIAPI.Adapter.OpenUrl(
        url, OZRIWebViewOrientation.Auto, fullScreenEnable: false, encryptEnable: true, systemBrowserEnable: false, "{}");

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

    public void OnWebViewRetEvent(OZRIWebViewResult result)
    {
        if (Read(result.MsgJsonData) is not { } told)
            return;
        var platform = PlatformManager.Instance;
        platform.oZRIData.questionnaires += $",{told["questionId"]}";

        // If it doesn't get there, the next one tells of this one too.
        var setting = new Client_ClientSetting { Data = platform.OZRIDataToJson() };
        bool sent = GameApp.Instance.ConnectManager.SendLobbyNetMessage(setting);
        Log.Info($"The lobby {(sent ? "is told" : "can't be told")} of an answered questionnaire");
        GameEvents.Close_QuestionNaire.Raise();
    }

    public void OnCustomerResultEvent(OZRICustomerResult result) =>
        Log.Info(result.MsgType == Closed ? "LaunchCustomerUI: close Customer Service UI." : $"MsgType: {result.MsgType}");

    /// <summary>Pages talk on a thread of the platform's.</summary>
    void TakeWebViewResult(OZRIWebViewResult result) => MainThread.Post(() => OnWebViewRetEvent(result));

    static JsonObject? Read(string? text)
    {
        try
        {
            return string.IsNullOrEmpty(text) ? null : JsonNode.Parse(text) as JsonObject;
        }
        catch (JsonException e)
        {
            Log.Warning($"A page says something that can't be read: {e.Message}");
            return null;
        }
    }
}
