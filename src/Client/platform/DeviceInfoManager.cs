using Engine.Display;

namespace Game;

/// <summary>Estimates the device's performance.</summary>
[ForScripts]
public sealed class DeviceInfoManager : Singleton<DeviceInfoManager>
{
    /// <summary>The platform's id.</summary>
    public int GetPlantId() => 1;

    public string GetClientVersion() => VersionInfo.AppVersion;

    /// <returns>From 1, the fastest, to 3.</returns>
    public int GetLevelPhone(string phoneType)
    {
        const int Medium = 2;
        if (string.IsNullOrEmpty(phoneType))
            return Medium;
        if (DBManager.Getinstance().GetResdevice_infoList().deviceInfoDic.TryGetValue(phoneType.ToUpperInvariant(), out var device))
            return device.Level;
        return GDeviceU3DInterface.GetDeviceLevelResult() switch
        {
            "high" or "ultra" => 1,
            "low" => 3,
            _ => Medium,
        };
    }

    /// <summary>The graphics quality until the player chooses one. Only the slowest devices start with a lower one.</summary>
    public int GetFirstQuality()
    {
        const int Slowest = 3;
        return GetLevelPhone(GDeviceU3DInterface.GetDeviceModel()) == Slowest ? 1 : 2;
    }

    public bool IsSupportASTC() => Screen.Gpu.SupportsAstc;
}
