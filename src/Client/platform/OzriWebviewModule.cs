using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;
using Tovrin;

namespace Game;

/// <summary>Something that a page of the platform has told the game.</summary>
[ForScripts]
public sealed class OZRIWebViewResult
{
    public string? MsgJsonData { get; set; }
}

/// <summary>Hears the platform's pages: when the player has answered a questionnaire, the lobby is told.</summary>
[ForScripts]
public sealed class OzriWebviewModule : Singleton<OzriWebviewModule>
{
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
