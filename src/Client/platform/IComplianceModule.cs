namespace Game;

/// <summary>Whether the player is known to be grown up.</summary>
[ForScripts]
public enum ComplianceAgeStatus
{
    Minor = -1,
    UnKnown,
    Adult,
}

/// <summary>What the player's parents say.</summary>
[ForScripts]
public enum ComplianceParentCertificateStatus
{
    Deny = -1,
    UnKnown,
    Agree,
}

/// <summary>Whether the player agrees to what the European Union wants asked.</summary>
[ForScripts]
public enum ComplianceAgreeStatus
{
    Deny = -1,
    UnKnown,
    Agree,
}

/// <summary>What the law wants to be known of players before they play.</summary>
[ForScripts]
public interface IComplianceModule : IPlatformModule
{
    void SetUserProfile(string gameId, string userOpenId, string userToken, int userChannelId, string region);

    void QueryUserStatus();

    void SetAudlthood(ComplianceAgeStatus status);

    void SetEmail(string email, string userName);

    void SetBirthday(string birthday);

    void SetParentCertificateStatus(ComplianceParentCertificateStatus status);

    /// <summary>The latest answer; none before the first.</summary>
    OZRIComplianceResult? GetComplianceResult();
}

/// <summary>Nobody asks.</summary>
public sealed class EmptyComplianceModule : EmptyModule<EmptyComplianceModule>, IComplianceModule
{
    public void SetUserProfile(string gameId, string userOpenId, string userToken, int userChannelId, string region) { }

    public void QueryUserStatus() { }

    public void SetAudlthood(ComplianceAgeStatus status) { }

    public void SetEmail(string email, string userName) { }

    public void SetBirthday(string birthday) { }

    public void SetParentCertificateStatus(ComplianceParentCertificateStatus status) { }

    public OZRIComplianceResult? GetComplianceResult() => null;
}
