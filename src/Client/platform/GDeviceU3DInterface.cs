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

    /// <summary>False as well until the system has answered.</summary>
    public static bool IsOnline => online;

    /// <summary>Asks once, on the pool, as it takes longer than a frame; later the system tells of changes.</summary>
    public static void Init()
    {
        var asking = Task.Run(static () =>
        {
            try
            {
                NetworkChange.NetworkAvailabilityChanged += static (_, change) => online = change.IsAvailable;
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

    /// <summary>"low", "high", or anything between.</summary>
    public static string GetDeviceLevelResult() => (Environment.ProcessorCount, GetDeviceMemory()) switch
    {
        ( < 4, _) or (_, < 4000) => "low",
        ( >= 8, >= 15000) => "high",
        _ => "middle",
    };
}
