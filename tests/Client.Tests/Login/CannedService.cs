/*
 * Answers three login routes with whatever JSON the running test supplies, and reports the game
 * events that the client raises in reaction. The constructor registers the routes and starts the
 * server before it points the client at the server's address and subscribes to the events. Each
 * Respond then swaps the response, clears the recorded events, triggers the client and waits for
 * the events that are due.
 */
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
    string response = "{}";

    public CannedService()
    {
        foreach (string path in new[] { "/login/Login", "/login/GameList", "/login/QueuePing" })
        {
            On(path, request =>
            {
                lock (Requests)
                    Requests.Add($"{path} {request.ToJsonString(plain)}");
                return JsonNode.Parse(response)!;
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
            // TrimEnd removes the space that would stay behind the name of an event without data.
            GameApp.Instance.AddEventListener(name, e => events.Add($"{name} {Describe(e.Data)}".TrimEnd()));
        }
    }

    /// <summary>The path and body of each request.</summary>
    public List<string> Requests { get; } = [];

    /// <returns>The events that the client raises for the response.</returns>
    public string Respond(string json, Action send, int eventsDue = 1)
    {
        response = json;
        events.Clear();
        send();
        Headless.Until(() => events.Count >= eventsDue);
        // One more frame after the awaited events gives surplus ones a chance to show up in the
        // result.
        Headless.Frame();
        return string.Join(" ", events);
    }

    static string Describe(object? data) => data is JsonLoginErrorGetInfo ban
        ? $"{ban.ErrorCode} {ban.Data![0].Key} {ban.Data[0].Intvalue}"
        : $"{data}";
}
