using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using Engine;
using Engine.Display;

namespace Game;

/// <summary>Information about the device.</summary>
[ForScripts]
public static class GDeviceU3DInterface
{
    public const string UnknownNet = "Unknown";

    const long Megabyte = 1 << 20;

    static volatile bool online;
    static volatile string localAddress = "";

    /// <summary>Raised on a thread of the operating system.</summary>
    internal static event Action? OnlineChanged;

    /// <summary>Also false until the operating system has responded.</summary>
    public static bool IsOnline => online;

    /// <summary>
    /// Checks the network once on the thread pool, because this takes longer than a frame. Later, the operating system reports
    /// changes.
    /// </summary>
    public static void Init()
    {
        var checking = Task.Run(static () =>
        {
            try
            {
                NetworkChange.NetworkAvailabilityChanged += static (_, change) =>
                {
                    online = change.IsAvailable;
                    OnlineChanged?.Invoke();
                };
                online = NetworkInterface.GetIsNetworkAvailable();
                localAddress = ReadAddress();
            }
            catch (NetworkInformationException e)
            {
                Log.Warning($"The state of the network is unknown: {e.Message}");
            }
        });
        Clock.Source.OnTaskStarted(checking);
    }

    /// <summary>Computers only know whether they are online.</summary>
    public static string GetAPNType() => online ? "wifi" : UnknownNet;

    /// <summary>Empty, because only phones have a mobile network provider.</summary>
    public static string GetProvidersName() => "";

    /// <summary>The address in the local network, or empty if there is none.</summary>
    public static string GetLocalHostIp() => localAddress;

    /// <summary>The kind of processor. Other names of a computer may reveal something about its user.</summary>
    public static string GetDeviceModel() => $"PC {RuntimeInformation.OSArchitecture}";

    public static string GetDeviceOs() => RuntimeInformation.OSDescription;

    public static string GetCPUCount() => $"{Environment.ProcessorCount}";

    /// <summary>In megabytes.</summary>
    public static long GetDeviceMemory() => GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / Megabyte;

    /// <summary>The free space for the game's files, in megabytes.</summary>
    public static long GetDeviceDisk() => new DriveInfo(Folders.Persistent).AvailableFreeSpace / Megabyte;

    public static string GetWidthPixels() => $"{Screen.Width}";

    public static string GetHeightPixels() => $"{Screen.Height}";

    public static string GetDeviceGpu() => Screen.Gpu.Name;

    public static string GetOpenGLVersion() => Screen.Gpu.Version;

    /// <summary>Not the real name, because that often contains the user's name.</summary>
    public static string GetDeviceName() => GetDeviceModel();

    /// <summary>0, because computer screens have no camera notch.</summary>
    public static int GetScreenSizeOffset() => 0;

    public static string GetAllScreenInfo() => $"{Screen.Width}x{Screen.Height}";

    /// <summary>The standard value of desktop systems.</summary>
    public static int GetDpi() => 96;

    /// <summary>Empty if the operating system doesn't provide the name.</summary>
    public static string GetCPUName() => ReadProcessorInfo("model name").FirstOrDefault("");

    /// <summary>In MHz. Empty if the operating system doesn't provide the speed.</summary>
    public static string GetCPUSpeed() => ReadProcessorInfo("cpu MHz").FirstOrDefault("");

    public static string GetAllCPUSpeed() => string.Join(',', ReadProcessorInfo("cpu MHz"));

    /// <summary>Empty, because drivers don't provide it.</summary>
    public static string GetGPUSpeed() => "";

    /// <summary>The same value as on phones. The real address would identify the device forever.</summary>
    public static string GetMacAddress() => "02:00:00:00:00:00";

    /// <summary>Does nothing, because computers are rated in the same way for all projects.</summary>
    public static void SetGradePriority(string strFirstJudgement) { }

    public static void SetProjectID(string strProjectID) { }

    /// <summary>"low", "middle" or "high".</summary>
    public static string GetDeviceLevelResult() => (Environment.ProcessorCount, GetDeviceMemory()) switch
    {
        ( < 4, _) or (_, < 4000) => "low",
        ( >= 8, >= 15000) => "high",
        _ => "middle",
    };

    static string ReadAddress() => NetworkInterface.GetAllNetworkInterfaces()
        .Where(card => card.OperationalStatus == OperationalStatus.Up && card.NetworkInterfaceType != NetworkInterfaceType.Loopback)
        .SelectMany(card => card.GetIPProperties().UnicastAddresses)
        .FirstOrDefault(address => address.Address.AddressFamily == AddressFamily.InterNetwork)?.Address.ToString() ?? "";

    static IEnumerable<string> ReadProcessorInfo(string key)
    {
        const string LinuxProcessorFile = "/proc/cpuinfo";
        return File.Exists(LinuxProcessorFile)
            ? File.ReadLines(LinuxProcessorFile).Where(line => line.StartsWith(key, StringComparison.Ordinal)).Select(static line => line[(line.IndexOf(':') + 1)..].Trim())
            : [];
    }
}
