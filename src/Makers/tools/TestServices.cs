using System.Net.Http.Json;
using System.Net.Sockets;
using System.Text;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>The services that only test screens use, and their addresses.</summary>
public static class TestServices
{
    const int MaxTextLength = 4 * 1024 * 1024;

    static readonly HttpClient web = new() { Timeout = TimeSpan.FromSeconds(3) };

    /// <summary>The addresses of chat services. All but the first are invalid, for testing failed logins.</summary>
    public static IReadOnlyList<string> ChatServers { get; set; } =
        ["http://127.0.0.1:15509/proxy", "", "http://127.0.0.1:1/proxy", "http://nowhere.invalid:15509/proxy"];

    /// <summary>On the same host as the chat service.</summary>
    public static int RegisterPort { get; set; } = 15509;

    public static int TextPort { get; set; } = 8810;

    /// <summary>The address of the latest list of words to mask.</summary>
    public static string Words { get; set; } = "";

    /// <param name="registered">Receives the token for the chat login.</param>
    public static void Register(string chatServer, string uid, Action<string> registered) =>
        Request($"Registering \"{uid}\" at \"{chatServer}\"", registered, async () =>
        {
            var address = new UriBuilder(chatServer)
            {
                Port = RegisterPort, Path = "/chatservice", Query = "action=register_user",
            };
            using var content = JsonContent.Create(new { uid });
            await content.LoadIntoBufferAsync(); // Some servers require the Content-Length header.
            using var reply = await web.PostAsync(address.Uri, content);
            reply.EnsureSuccessStatusCode();
            return (await reply.Content.ReadFromJsonAsync<JsonElement>()).GetProperty("token").GetString()!;
        });

    /// <summary>Requests a text from the test text server.</summary>
    public static void FetchText(string request, Action<string> received) => Request("Fetching a text", received, async () =>
    {
        using var timeout = new CancellationTokenSource(web.Timeout);
        using var connection = new TcpClient();
        await connection.ConnectAsync("127.0.0.1", TextPort, timeout.Token);
        var stream = connection.GetStream();
        await stream.WriteAsync(Encoding.UTF8.GetBytes(request), timeout.Token);
        byte[] text = new byte[MaxTextLength];
        int length = await stream.ReadAtLeastAsync(text, text.Length, throwOnEndOfStream: false, timeout.Token);
        return length < text.Length ? Encoding.UTF8.GetString(text, 0, length) : throw new InvalidDataException("The text is too long");
    });

    /// <summary>Calls back on the main thread. Errors are logged.</summary>
    static void Request(string action, Action<string> received, Func<Task<string>> request) =>
        Task.Run(request).ContinueWith(response => MainThread.Post(() =>
        {
            if (response.IsCompletedSuccessfully)
                received(response.Result);
            else
                Log.Error($"{action}: {response.Exception?.InnerException?.Message ?? "no response"}");
        }));
}
