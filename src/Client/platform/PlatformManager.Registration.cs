using Engine;
using Engine.Display;

namespace Game;

// What the login service is told about the player's device.
public sealed partial class PlatformManager
{
    const string DeviceIdPreference = "DeviceId";

    /// <summary>Where the player is: a number from the platform or the scripts; 0: unknown.</summary>
    public int RegionCode { get; set; }

    /// <summary>The same by name.</summary>
    public string Country { get; set; } = "";

    /// <summary>The edition, as the build has set it: 2 and 3 are those for China, 1 is all others.</summary>
    public int getAppVersionType() => int.TryParse(AppContext.GetData("AppVersionType") as string, out int edition) ? edition : 1;

    public int GetPlatFromId() => 1;

    /// <summary>How the channel that the player logs in with names this game.</summary>
    public string GetGameAppId(string strChannel) => strChannel switch
    {
        PlatformChannel.Facebook => "fb",
        PlatformChannel.Google => "GG",
        PlatformChannel.Twitter => "QSTCTW",
        PlatformChannel.Apple => "APPLE",
        "GameCenter" => "GC",
        PlatformChannel.Guest => "guest",
        _ => "255",
    };

    /// <returns>The country's id; 9999 when the table doesn't know the name.</returns>
    public int GetCountryCode(string country) =>
        DBManager.Getinstance().GetResCountry_LanguageList().Rows.FirstOrDefault(row => row.Country == country)?.ID ?? 9999;

    public int GetRegCountry()
    {
        const int Default = 156;
        if (RegionCode != 0)
            return RegionCode;
        if (Country.Length > 0)
            return GetCountryCode(Country);
        GLogManager.Instance.Log("no found the country of player");
        return Default;
    }

    public string GetTelecomOper() => GDeviceU3DInterface.GetProvidersName();

    public string GetDeviceModel() => GDeviceU3DInterface.GetDeviceModel();

    /// <summary>In megabytes.</summary>
    public int GetMemorySize() => (int)GDeviceU3DInterface.GetDeviceMemory();

    /// <summary>From 0 to 1; -1 for a machine without a battery.</summary>
    public float GetDeviceBatteryLevel() => Battery.Level;

    public int GetRegAge() => 20;

    public string GetUserType() => "UserType";

    /// <summary>Stays the same from start to start, and says nothing about the machine or its user.</summary>
    public string GetDeviceId()
    {
        if (!Preferences.Has(DeviceIdPreference))
            Preferences.Set(DeviceIdPreference, Guid.NewGuid().ToString("N"));
        return Preferences.GetText(DeviceIdPreference);
    }
}
