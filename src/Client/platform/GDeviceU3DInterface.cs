using System.Net.NetworkInformation;

namespace Game;

/// <summary>What the device tells about itself.</summary>
[ForScripts]
public static class GDeviceU3DInterface
{
    public const string UnknownNet = "Unknown";

    static volatile bool online;

    public static bool IsOnline => online;

    /// <summary>Asks once, as it takes long for a frame; later the system tells of changes.</summary>
    public static void Init()
    {
        NetworkChange.NetworkAvailabilityChanged += (_, change) => online = change.IsAvailable;
        online = NetworkInterface.GetIsNetworkAvailable();
    }

    /// <summary>A computer knows no more of its network than that there is one.</summary>
    public static string GetAPNType() => online ? "wifi" : UnknownNet;

    /// <summary>Only phones have a telephone company.</summary>
    public static string GetProvidersName() => "";
}
