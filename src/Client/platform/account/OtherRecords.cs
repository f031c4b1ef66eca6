namespace Game;

/// <summary>What the law lets the player do.</summary>
[ForScripts]
[NotReplaceable]
public sealed class OZRIComplianceResult : OZRIBaseResult
{
    /// <summary>A <see cref="ComplianceAgeStatus"/>.</summary>
    [JsonProp("adult_check_status")]
    public int AdultStatus { get; set; }

    /// <summary>A <see cref="ComplianceParentCertificateStatus"/>.</summary>
    [JsonProp("parent_certificate_status")]
    public int ParentCertificateStatus { get; set; }

    [JsonProp("parent_certificate_status_expiration")]
    public string? ParentCertificateStatusExpiration { get; set; }

    /// <summary>A <see cref="ComplianceAgreeStatus"/>.</summary>
    [JsonProp("eu_user_agree_status")]
    public int EUUserAgreeStatus { get; set; }

    [JsonProp("code")]
    public string? CountryCode { get; set; }

    [JsonProp("adult_age")]
    public int AdultAge { get; set; }

    [JsonProp("game_grade")]
    public int GameGrade { get; set; }

    [JsonProp("certificate_type")]
    public int CertificateType { get; set; }

    [JsonProp("adult_check_status_expiration")]
    public string? AdultStatusExpiration { get; set; }

    [JsonProp("ts")]
    public string? TS { get; set; }
}

/// <summary>A link into the game was followed.</summary>
[NotReplaceable]
public sealed class OZRIToolsResult : OZRIBaseResult
{
    [JsonProp("link")]
    public string? Link { get; set; }
}

/// <summary>The addresses of a host.</summary>
[NotReplaceable]
public sealed class OZRIDNSResult : OZRIBaseResult
{
    [JsonProp("v4")]
    public string? V4 { get; set; }

    [JsonProp("v6")]
    public string? V6 { get; set; }

    [JsonProp("host")]
    public string? Host { get; set; }
}

/// <summary>How strong the device is.</summary>
[NotReplaceable]
public sealed class OZRIDeviceLevelResult : OZRIBaseResult
{
    [JsonProp("device_level")]
    public int DeviceLevel { get; set; }
}

/// <summary>A part of the platform's directory.</summary>
[NotReplaceable]
public sealed class OZRIDirTreeResult : OZRIBaseResult
{
    [JsonProp("tree_id")]
    public int TreeId { get; set; }

    [JsonProp("node_id")]
    public int NodeId { get; set; }

    [JsonProp("tree_info")]
    public string? TreeInfo { get; set; }

    [JsonProp("role_info")]
    public string? RoleInfo { get; set; }
}

/// <summary>Where the player's network is.</summary>
[NotReplaceable]
public sealed class OZRILBSIPInfoResult : OZRIBaseResult
{
    [JsonProp("region")]
    public string? Region { get; set; }

    /// <summary>The country in two letters.</summary>
    [JsonProp("alpha2")]
    public string? Alpha2 { get; set; }

    [JsonProp("timestamp")]
    public int Timestamp { get; set; }
}

/// <summary>What an extension of the platform answers.</summary>
[NotReplaceable]
public sealed class OZRIExtendResult : OZRIBaseResult
{
    [JsonProp("channel")]
    public string? Channel { get; set; }

    [JsonProp("extend_method_name")]
    public string? ExtendMethodName { get; set; }
}
