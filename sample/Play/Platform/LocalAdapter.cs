using System.Net;
using System.Net.Sockets;
using System.Text.Json.Nodes;
using Engine;
using Game;
using static Game.OZRIErrorCode;
using static Game.OZRIMethodID;

namespace Play;

/// <summary>
/// Replaces the platform's library on desktop computers. It has guest accounts, and reads notices, country and settings from a file.
/// Operations that need an online service aren't supported. Results are sent one after the other, on the thread pool.
/// </summary>
/// <param name="browser">Opens web pages outside the game.</param>
public sealed partial class LocalAdapter(LocalPlatform platform, Action<Uri> browser) : IOzriAdapter
{
    readonly Lock queueLock = new();
    Func<int, string, string>? callback;
    Task lastTask = Task.CompletedTask;

    public void SetCallback(Func<int, string, string> callback) => this.callback = callback;

    public void GameStart() { }

    /// <summary>Waits until all reports are written.</summary>
    public void GameQuit()
    {
        foreach (var timer in notificationTimers.Values)
            timer.Dispose();
        notificationTimers.Clear();
        WriteFrames();
        lastTask.Wait(TimeSpan.FromSeconds(1));
    }

    public string? GetConfig(string key, string project) => platform.Settings.GetValueOrDefault(key);

    /// <summary>The change is lost when the program quits.</summary>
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

    public void RequestIPInfo() => SendResult(OZRI_LBS_REQUEST_IPINFO, new JsonObject
    {
        ["region"] = platform.Region,
        ["alpha2"] = platform.Country,
        ["timestamp"] = (int)DateTimeOffset.UtcNow.ToUnixTimeSeconds(),
    });

    public string GetSDKVersion() => "1.0";

    public bool IsAppInstalled(string? channel, string? extraJson) => false;

    public void OpenDeepLink(string? link) => SendNotSupported(OZRI_TOOLS_OPEN_DEEP_LINK);

    public bool ConvertShortUrl(string? url, string? typeMark) => false;

    /// <summary>Doesn't look up host names, because the game would have to wait.</summary>
    public string GetIpByHost(string? host) => IPAddress.TryParse(host, out _) ? host : "";

    public void QueryIpByHost(string? host) => SendResult(OZRI_DNS_QUERY_IP_BY_HOST, () =>
    {
        var addresses = Dns.GetHostAddresses(host ?? "");
        return new JsonObject
        {
            ["host"] = host,
            ["v4"] = $"{addresses.FirstOrDefault(address => address.AddressFamily == AddressFamily.InterNetwork)}",
            ["v6"] = $"{addresses.FirstOrDefault(address => address.AddressFamily == AddressFamily.InterNetworkV6)}",
        };
    });

    public void QueryDirTree(int treeId) => SendNotSupported(OZRI_DIR_QUERY_TREE);

    public void QueryDirNode(int treeId, int nodeId) => SendNotSupported(OZRI_DIR_QUERY_TREE_NODE);

    public void ExtendInvoke(string? channel, string? extendMethodName, string? paramsJson) => SendNotSupported(OZRI_EXTEND_INVOKE);

    // The launcher updates the game.

    public bool UpdateStart(string infoJson) => false;

    public bool UpdateContinue() => false;

    public bool UpdateStop() => false;

    public string GetCurrentAppVersion() => VersionInfo.AppVersion;

    public string GetCurrentResourceVersion() => VersionInfo.ResVersion;

    void SendNotSupported(OZRIMethodID id) => SendResult(id, code: NOT_SUPPORT);

    void SendResult(OZRIMethodID id, JsonObject? result = null, OZRIErrorCode code = SUCCESS) => SendResult(id, () => result, code);

    /// <param name="createResult">Creates the result on the thread pool, after all earlier requests.</param>
    /// <param name="codeWithoutResult">Sent if the result is null.</param>
    void SendResult(OZRIMethodID id, Func<JsonObject?> createResult, OZRIErrorCode codeWithoutResult = SUCCESS)
    {
        var sending = Enqueue(() =>
        {
            JsonObject? result;
            OZRIErrorCode code;
            try
            {
                result = createResult();
                code = result == null ? codeWithoutResult : SUCCESS;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException or SocketException)
            {
                (result, code) = (new JsonObject { ["msg"] = e.Message }, SYSTEM_ERROR);
            }
            result ??= [];
            result["method_id"] = (int)id;
            result["ret_code"] = (int)code;
            result["ret_msg"] = code.ToString();
            callback?.Invoke((int)id, result.ToJsonString());
        });
        Clock.Source.OnTaskStarted(sending);
    }

    Task Enqueue(Action work)
    {
        lock (queueLock)
        {
            return lastTask = lastTask.ContinueWith(_ =>
            {
                try
                {
                    work();
                }
                catch (Exception e)
                {
                    OZRILog.LogError($"An operation of the platform has failed: {e}");
                }
            }, TaskScheduler.Default);
        }
    }
}
