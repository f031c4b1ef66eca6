using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Servers;

namespace Game.Tests;

/// <summary>A login service with responses that the test chooses, and a client.</summary>
sealed class CannedService : JsonServer
{
    static readonly JsonSerializerOptions plain = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    readonly List<string> events = [];
    string answer = "{}";

    public CannedService()
    {
        foreach (string path in new[] { "/login/Login", "/login/GameList", "/login/QueuePing" })
        {
            On(path, question =>
            {
                lock (Asked)
                    Asked.Add($"{path} {question.ToJsonString(plain)}");
                return JsonNode.Parse(answer)!;
            });
        }
        Start();
        ServerManager.Instance.TimeOut = Headless.Patience;
        Headless.Start();
        LoginServices.Public = Url;
        ServerManager.Instance.InitGameURL();
        foreach (string name in new[]
        {
            GameMessage.GameNetNotconnect, GameMessage.GameGetServerUrlSuccess, GameMessage.GameGetLobbyInfoSuccess,
            GameMessage.GameReLoginLobbySuccess, GameMessage.GameEnterServerNeedQueue, GameMessage.GameGetQueuePingRes,
            GameMessage.GameAccountIsBan, GameMessage.Game_Server_List_Initial_End, GameMessage.GameMsg_ShowToast,
        })
        {
            GameApp.Instance.AddEventListener(name, e => events.Add($"{name} {Describe(e.Data)}".TrimEnd()));
        }
    }

    /// <summary>The path and body of each request.</summary>
    public List<string> Asked { get; } = [];

    /// <returns>The events that the client raises for the response.</returns>
    public string Answer(string json, Action ask, int eventsDue = 1)
    {
        answer = json;
        events.Clear();
        ask();
        Headless.Until(() => events.Count >= eventsDue);
        Headless.Frame();
        return string.Join(" ", events);
    }

    static string Describe(object? data) => data is JsonLoginErrorGetInfo ban
        ? $"{ban.ErrorCode} {ban.Data![0].Key} {ban.Data[0].Intvalue}"
        : $"{data}";
}
