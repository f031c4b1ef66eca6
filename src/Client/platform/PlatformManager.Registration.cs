using Engine;
using Engine.Display;

namespace Game;

// The information about the player's device that the login service gets.
public sealed partial class PlatformManager
{
    const string DeviceIdPreference = "DeviceId";

    /// <summary>The id of the player's country, from the platform or the scripts. 0 if it is unknown.</summary>
    public int RegionCode { get; set; }

    /// <summary>The country's name in the table of countries, such as "FR".</summary>
    public string Country { get; set; } = "";

    /// <summary>The edition from the build settings: 2 and 3 are the Chinese ones, and 1 is used for all others.</summary>
    public int getAppVersionType() => int.TryParse(AppContext.GetData("AppVersionType") as string, out int edition) ? edition : 1;

    internal bool IsChineseEdition => getAppVersionType() is 2 or 3;

    public int GetPlatFromId() => 1;

    /// <summary>The game's id on a login channel.</summary>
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

    /// <returns>The country's id, or 9999 if the table doesn't have it.</returns>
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

    /// <summary>From 0 to 1, or -1 without a battery.</summary>
    public float GetDeviceBatteryLevel() => Battery.Level;

    public int GetRegAge() => 20;

    public string GetUserType() => "UserType";

    /// <summary>A random id that never changes. It reveals nothing about the device or its user.</summary>
    public string GetDeviceId()
    {
        if (!Preferences.Has(DeviceIdPreference))
            Preferences.Set(DeviceIdPreference, Guid.NewGuid().ToString("N"));
        return Preferences.GetText(DeviceIdPreference);
    }
}
