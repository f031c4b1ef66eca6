using Engine.Display;

namespace Game;

/// <summary>How much the game can ask of the device.</summary>
[ForScripts]
public sealed class DeviceInfoManager : Singleton<DeviceInfoManager>
{
    public int GetPlantId() => 1;

    public string GetClientVersion() => VersionInfo.AppVersion;

    /// <returns>From 1, the strongest, to 3.</returns>
    public int GetLevelPhone(string phoneType)
    {
        const int Middle = 2;
        if (string.IsNullOrEmpty(phoneType))
            return Middle;
        if (DBManager.Getinstance().GetResdevice_infoList().deviceInfoDic.TryGetValue(phoneType.ToUpperInvariant(), out var known))
            return known.Level;
        return GDeviceU3DInterface.GetDeviceLevelResult() switch
        {
            "high" or "ultra" => 1,
            "low" => 3,
            _ => Middle,
        };
    }

    /// <summary>How good the game looks until the player has chosen. Only the weakest machines can't have it all.</summary>
    public int GetFirstQuality()
    {
        const int Weakest = 3;
        return GetLevelPhone(GDeviceU3DInterface.GetDeviceModel()) == Weakest ? 1 : 2;
    }

    public bool IsSupportASTC() => Screen.Gpu.SupportsAstc;
}
