using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using Engine;
using Engine.Display;

namespace Game;

/// <summary>What the device tells about itself.</summary>
[ForScripts]
public static class GDeviceU3DInterface
{
    public const string UnknownNet = "Unknown";

    const long Megabyte = 1 << 20;

    static volatile bool online;

    /// <summary>Raised on a thread of the system's.</summary>
    internal static event Action? OnlineChanged;

    /// <summary>False as well until the system has answered.</summary>
    public static bool IsOnline => online;

    /// <summary>Asks once, on the pool, as it takes longer than a frame; later the system tells of changes.</summary>
    public static void Init()
    {
        var asking = Task.Run(static () =>
        {
            try
            {
                NetworkChange.NetworkAvailabilityChanged += static (_, change) =>
                {
                    online = change.IsAvailable;
                    OnlineChanged?.Invoke();
                };
                online = NetworkInterface.GetIsNetworkAvailable();
            }
            catch (NetworkInformationException e)
            {
                Log.Warning($"Nobody can say whether there is a network: {e.Message}");
            }
        });
        MainThread.Awaited?.Invoke(asking);
    }

    /// <summary>A computer knows no more of its network than that there is one.</summary>
    public static string GetAPNType() => online ? "wifi" : UnknownNet;

    /// <summary>Only phones have a telephone company.</summary>
    public static string GetProvidersName() => "";

    /// <summary>The address by which others in the house know it; empty when there is none.</summary>
    public static string GetLocalHostIp() => NetworkInterface.GetAllNetworkInterfaces()
        .Where(card => card.OperationalStatus == OperationalStatus.Up && card.NetworkInterfaceType != NetworkInterfaceType.Loopback)
        .SelectMany(card => card.GetIPProperties().UnicastAddresses)
        .FirstOrDefault(known => known.Address.AddressFamily == AddressFamily.InterNetwork)?.Address.ToString() ?? "";

    /// <summary>The kind of processor, as computers have no better name that says nothing about their user.</summary>
    public static string GetDeviceModel() => $"PC {RuntimeInformation.OSArchitecture}";

    public static string GetDeviceOs() => RuntimeInformation.OSDescription;

    public static string GetCPUCount() => $"{Environment.ProcessorCount}";

    /// <summary>In megabytes, as is the next.</summary>
    public static long GetDeviceMemory() => GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / Megabyte;

    /// <summary>What is free where the game keeps its files.</summary>
    public static long GetDeviceDisk() => new DriveInfo(Folders.Persistent).AvailableFreeSpace / Megabyte;

    public static string GetWidthPixels() => $"{Screen.Width}";

    public static string GetHeightPixels() => $"{Screen.Height}";

    public static string GetDeviceGpu() => Screen.Gpu.Name;

    public static string GetOpenGLVersion() => Screen.Gpu.Version;

    /// <summary>A computer's own name is often that of its user.</summary>
    public static string GetDeviceName() => GetDeviceModel();

    /// <summary>No camera lies within a computer's screen.</summary>
    public static int GetScreenSizeOffset() => 0;

    public static string GetAllScreenInfo() => $"{Screen.Width}x{Screen.Height}";

    /// <summary>As many as desktops count for an inch.</summary>
    public static int GetDpi() => 96;

    /// <summary>Empty, as are the next two, where the system doesn't say.</summary>
    public static string GetCPUName() => AskProcessor("model name").FirstOrDefault("");

    /// <summary>In MHz.</summary>
    public static string GetCPUSpeed() => AskProcessor("cpu MHz").FirstOrDefault("");

    public static string GetAllCPUSpeed() => string.Join(',', AskProcessor("cpu MHz"));

    /// <summary>No driver tells.</summary>
    public static string GetGPUSpeed() => "";

    /// <summary>The real one would tell machines apart for ever; this is what phones answer, too.</summary>
    public static string GetMacAddress() => "02:00:00:00:00:00";

    /// <summary>There is only one way to judge a computer, for all projects.</summary>
    public static void SetGradePriority(string strFirstJudgement) { }

    public static void SetProjectID(string strProjectID) { }

    /// <summary>"low", "high", or anything between.</summary>
    public static string GetDeviceLevelResult() => (Environment.ProcessorCount, GetDeviceMemory()) switch
    {
        ( < 4, _) or (_, < 4000) => "low",
        ( >= 8, >= 15000) => "high",
        _ => "middle",
    };

    static IEnumerable<string> AskProcessor(string what)
    {
        const string Linux = "/proc/cpuinfo";
        return File.Exists(Linux)
            ? File.ReadLines(Linux).Where(line => line.StartsWith(what, StringComparison.Ordinal)).Select(static line => line[(line.IndexOf(':') + 1)..].Trim())
            : [];
    }
}
