namespace Game;

/// <summary>Whether the player is an adult.</summary>
[ForScripts]
public enum ComplianceAgeStatus
{
    Minor = -1,
    UnKnown,
    Adult,
}

/// <summary>Whether the player's parents have agreed.</summary>
[ForScripts]
public enum ComplianceParentCertificateStatus
{
    Deny = -1,
    UnKnown,
    Agree,
}

/// <summary>Whether the player has given the consent that European law requires.</summary>
[ForScripts]
public enum ComplianceAgreeStatus
{
    Deny = -1,
    UnKnown,
    Agree,
}

/// <summary>Checks the player's age and consents, as required by law.</summary>
[ForScripts]
public interface IComplianceModule : IPlatformModule
{
    void SetUserProfile(string gameId, string userOpenId, string userToken, int userChannelId, string region);

    void QueryUserStatus();

    void SetAudlthood(ComplianceAgeStatus status);

    void SetEmail(string email, string userName);

    void SetBirthday(string birthday);

    void SetParentCertificateStatus(ComplianceParentCertificateStatus status);

    /// <summary>The latest result, or null before the first one.</summary>
    OZRIComplianceResult? GetComplianceResult();
}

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
