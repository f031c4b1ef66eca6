using System.Net;
using System.Net.Sockets;
using System.Text.Json.Nodes;
using Engine;
using static Game.OZRIErrorCode;
using static Game.OZRIMethodID;

namespace Game;

/// <summary>
/// The platform of this machine: accounts without names, and notices, a region and settings from a file. What needs a service
/// out in the world answers that it isn't supported. Answers come one after the other, from the pool.
/// </summary>
[NotReplaceable]
public sealed partial class LocalAdapter(LocalPlatform platform) : IOzriAdapter
{
    readonly Lock order = new();
    Func<int, string, string>? callback;
    Task last = Task.CompletedTask;

    public void SetCallback(Func<int, string, string> callback) => this.callback = callback;

    public void GameStart() { }

    /// <summary>What was reported is on the disk when it returns.</summary>
    public void GameQuit()
    {
        foreach (var reminder in reminders.Values)
            reminder.Dispose();
        reminders.Clear();
        WriteFrames();
        last.Wait(TimeSpan.FromSeconds(1));
    }

    public string? GetConfig(string key, string project) => platform.Settings.GetValueOrDefault(key);

    /// <summary>Until the program ends.</summary>
    public bool UpdateConfig(string key, string? value, string? project)
    {
        platform.Settings[key] = value ?? "";
        return true;
    }

    public bool UpdateConfigs(string configsJson, string? project)
    {
        foreach (var (key, value) in Json.Read<Dictionary<string, string>>(configsJson)!)
            platform.Settings[key] = value;
        return true;
    }

    public void RequestIPInfo() => Answer(OZRI_LBS_REQUEST_IPINFO, new JsonObject
    {
        ["region"] = platform.Region,
        ["alpha2"] = platform.Country,
        ["timestamp"] = (int)DateTimeOffset.UtcNow.ToUnixTimeSeconds(),
    });

    public string GetSDKVersion() => "1.0";

    public bool IsAppInstalled(string? channel, string? extraJson) => false;

    public void OpenDeepLink(string? link) => Refuse(OZRI_TOOLS_OPEN_DEEP_LINK);

    public bool ConvertShortUrl(string? url, string? typeMark) => false;

    /// <summary>To look it up would keep the game waiting.</summary>
    public string GetIpByHost(string? host) => IPAddress.TryParse(host, out _) ? host : "";

    public void QueryIpByHost(string? host) => Answer(OZRI_DNS_QUERY_IP_BY_HOST, () =>
    {
        var found = Dns.GetHostAddresses(host ?? "");
        return new JsonObject
        {
            ["host"] = host,
            ["v4"] = $"{found.FirstOrDefault(address => address.AddressFamily == AddressFamily.InterNetwork)}",
            ["v6"] = $"{found.FirstOrDefault(address => address.AddressFamily == AddressFamily.InterNetworkV6)}",
        };
    });

    public void QueryDirTree(int treeId) => Refuse(OZRI_DIR_QUERY_TREE);

    public void QueryDirNode(int treeId, int nodeId) => Refuse(OZRI_DIR_QUERY_TREE_NODE);

    public void ExtendInvoke(string? channel, string? extendMethodName, string? paramsJson) => Refuse(OZRI_EXTEND_INVOKE);

    // The launcher brings the game up to date.

    public bool UpdateStart(string infoJson) => false;

    public bool UpdateContinue() => false;

    public bool UpdateStop() => false;

    public string GetCurrentAppVersion() => VersionInfo.AppVersion;

    public string GetCurrentResourceVersion() => VersionInfo.ResVersion;

    /// <summary>For what only other platforms can do.</summary>
    void Refuse(OZRIMethodID id) => Answer(id, code: NOT_SUPPORT);

    void Answer(OZRIMethodID id, JsonObject? answer = null, OZRIErrorCode code = SUCCESS) => Answer(id, () => answer ?? [], code);

    /// <param name="find">Works out the answer, on the pool.</param>
    void Answer(OZRIMethodID id, Func<JsonObject> find, OZRIErrorCode code = SUCCESS)
    {
        var answered = Enqueue(() =>
        {
            JsonObject answer;
            try
            {
                answer = find();
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException or SocketException)
            {
                (answer, code) = (new JsonObject { ["msg"] = e.Message }, SYSTEM_ERROR);
            }
            answer["method_id"] = (int)id;
            answer["ret_code"] = (int)code;
            answer["ret_msg"] = code.ToString();
            callback?.Invoke((int)id, answer.ToJsonString());
        });
        MainThread.Awaited?.Invoke(answered);
    }

    Task Enqueue(Action work)
    {
        lock (order)
        {
            return last = last.ContinueWith(_ =>
            {
                try
                {
                    work();
                }
                catch (Exception e)
                {
                    OZRILog.LogError($"The platform of this machine failed: {e}");
                }
            }, TaskScheduler.Default);
        }
    }
}
