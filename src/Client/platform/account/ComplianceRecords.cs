namespace Game;

/// <summary>The result of a check of the player's age and consents.</summary>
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

    /// <summary>How the parents give their consent: 0 not needed, 2 by credit card, 3 by e-mail.</summary>
    [JsonProp("certificate_type")]
    public int CertificateType { get; set; }

    [JsonProp("adult_check_status_expiration")]
    public string? AdultStatusExpiration { get; set; }

    [JsonProp("ts")]
    public string? TS { get; set; }
}
