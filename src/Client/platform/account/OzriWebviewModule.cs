using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;
using Tovrin;

namespace Game;

/// <summary>Opens the platform's pages and hears them: when the player has answered a questionnaire, the lobby is told.</summary>
[ForScripts]
public sealed class OzriWebviewModule : OzriModule<OzriWebviewModule>, IWebviewModule
{
    /// <summary>What the page for help says when the player has closed it.</summary>
    const int Closed = 100;

    public override void Init()
    {
        OZRIResults.WebView.Add(TakeWebViewResult);
        OZRIResults.Customer.Add(OnCustomerResultEvent);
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
        NickName = GameApp.Instance.GameData.RoleInfo?.Name,
    }.ToString());

    // The community has no panel yet.

    public void CommunitySetUserData(Dictionary<string, string> userData) { }

    public void ShowCommunity() { }

    public void CloseCommunity() { }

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
