namespace Game;

/// <summary>
/// Describes the player's device to the login service. The names and order of the properties are part of the protocol.
/// </summary>
[ForScripts]
public sealed class PlayerRegister
{
    public string? GameSvrId { get; set; }

    public string? dtEventTime { get; set; }

    public int iZoneAreaID { get; set; }

    public string? vopenid { get; set; }

    public string? RegistIP { get; set; }

    public string? vClientIP { get; set; }

    public string? vClientIPV6 { get; set; }

    public string? vGameAppid { get; set; }

    public int PlatID { get; set; }

    /// <summary>The country that the player has chosen.</summary>
    public int Country2 { get; set; }

    public string? TelecomOper { get; set; }

    public int RegChannel { get; set; }

    public int Age { get; set; }

    public string? UserType { get; set; }

    public string? DeviceId { get; set; }

    /// <summary>The country that the device is in.</summary>
    public int country { get; set; }

    public string? ClientVersion { get; set; }

    public string? SystemSoftware { get; set; }

    public string? SystemHardware { get; set; }

    public string? Network { get; set; }

    public int ScreenWidth { get; set; }

    public int ScreenHight { get; set; }

    public float Density { get; set; }

    public string? CpuHardware { get; set; }

    public int Memory { get; set; }

    public string? GLRender { get; set; }

    public string? GLVersion { get; set; }

    public int AreaId { get; set; }

    public int LanguageCode { get; set; }

    public string? ClientLanguage { get; set; }

    public string? AppsflyerDeviceId { get; set; }

    public string? AndroidId { get; set; }

    public string? Idfv { get; set; }
}
