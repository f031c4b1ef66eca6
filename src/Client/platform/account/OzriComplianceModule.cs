using System.Globalization;
using Engine;
using static Game.OZRIMethodID;

namespace Game;

/// <summary>Checks the player's age and consents on the platform. Scripts react to the results.</summary>
[ForScripts]
public sealed class OzriComplianceModule : OzriModule<OzriComplianceModule>, IComplianceModule
{
    const string NoRegion = "-001";

    OZRIComplianceResult? latest;

    /// <summary>The country that the player has selected.</summary>
    public static string QueryRegion { get; set; } = NoRegion;

    public override void Init() => OZRIResults.Compliance.Add(OnComplianceResultEvent);

    public override void Dispose() => OZRIResults.Compliance.Remove(OnComplianceResultEvent);

    public void SetUserProfile(string gameId, string userOpenId, string userToken, int userChannelId, string region)
    {
        QueryRegion = region;
        OZRIAPI.Adapter.SetUserProfile(gameId, userOpenId, userToken, userChannelId, region);
    }

    public void QueryUserStatus() => OZRIAPI.Adapter.QueryUserStatus();

    public void SetAudlthood(ComplianceAgeStatus status) => OZRIAPI.Adapter.SetAdulthood((int)status);

    public void SetEuAgreeStatus(ComplianceAgreeStatus status) => OZRIAPI.Adapter.SetEUAgreeStatus((int)status);

    public void SetEmail(string email, string userName) => OZRIAPI.Adapter.SendEmail(email, userName);

    public void SetBirthday(string birthday) => OZRIAPI.Adapter.CommitBirthday(birthday);

    public void SetParentCertificateStatus(ComplianceParentCertificateStatus status) =>
        OZRIAPI.Adapter.SetParentCertificateStatus((int)status);

    public OZRIComplianceResult? GetComplianceResult() => latest;

    public void OnComplianceResultEvent(OZRIComplianceResult result)
    {
        latest = result;
        switch ((OZRIMethodID)result.MethodId)
        {
            case OZRI_COMPLIANCE_SET_USER_PROFILE:
                GameEvents.OZRI_COMPLIANCE_SET_USER_PROFILE.Raise();
                break;
            case OZRI_COMPLIANCE_QUERY_USER_STATUS:
                Log.Info(ExplainStatus(result));
                GameEvents.OZRI_COMPLIANCE_QUERY_USER_STATUS.Raise();
                break;
            case OZRI_COMPLIANCE_SET_ADULTHOOD:
                GameEvents.OZRI_COMPLIANCE_SET_ADULTHOOD.Raise(result.RetCode);
                break;
            case OZRI_COMPLIANCE_SET_EU_AGREE_STATUS:
                GameEvents.OZRI_COMPLIANCE_SET_EU_AGREE_STATUS.Raise();
                break;
            case OZRI_COMPLIANCE_SEND_EMAIL:
                GameEvents.OZRI_COMPLIANCE_SEND_EMAIL.Raise();
                break;
            case OZRI_COMPLIANCE_COMMIT_BIRTHDAY:
                GLogFile.LogFile($"The date of birth was submitted: adultStatus = {result.AdultStatus}\r\n");
                Log.Info(ExplainBirthday(result));
                GameEvents.OZRI_COMPLIANCE_COMMIT_BIRTHDAY.Raise();
                break;
            case OZRI_COMPLIANCE_SET_PARENT_CERTIFICATE_STATUS:
                GameEvents.OZRI_COMPLIANCE_SET_PARENT_CERTIFICATE_STATUS.Raise();
                break;
        }
    }

    /// <summary>Explains to authors of scripts how the game has to react to a result.</summary>
    public static string ExplainStatus(OZRIComplianceResult result)
    {
        int wait = Number(result.ParentCertificateStatusExpiration) - Number(result.TS);
        return result switch
        {
            { RetCode: not 0 } => "请求错误", // "The request has failed"
            { AdultStatus: 1 } => "用户已成年,可直接进入游戏", // "The player is an adult and can enter the game"
            { ParentCertificateStatus: 1 } when Number(result.AdultStatusExpiration) > Number(result.TS) =>
                "认证未超过 E 天，直接进入游戏", // "The parents' consent is still valid, so the player can enter the game"
            { ParentCertificateStatus: 1 } =>
                // "The consent has expired: ask whether the player is an adult now, and call SetAdulthood if so"
                "认证超过 E 天，需要弹框询问玩家是否已成年。若用户选择选择已经成年，则调用 SetAdulthood(kAgeStautsAdult)；若非，直接进入游戏",
            // "Let the player choose a country, set QueryRegion, and request the status again"
            _ when QueryRegion == NoRegion => "需要让玩家选择国家后再次请求, 并把 QueryRegion 修改为玩家所选择的国家",
            { CertificateType: 0 } => "无需验证，直接进入游戏", // "No check is needed, so the player can enter the game"
            // "The age is unknown: ask for the date of birth, and call CommitBirthday"
            { AdultStatus: 0 } => "玩家成年状态未知，游戏需收集玩家出生年月信息，并调用CommitBirthday 提交用户年龄信息",
            // "The parents haven't answered yet: the e-mail can be sent again"
            { ParentCertificateStatus: 10 } => "认证中状态，邮箱认证专属，弹窗邮件输入窗口，可以再次发送邮件",
            // "The player is a minor without consent: ask for the date of birth, and call CommitBirthday"
            { ParentCertificateStatus: 0 } => "玩家未成年但未进行认证，游戏需要收集玩家出生年月信息，并调用CommitBirthday提交用户年龄信息",
            // "The parents have declined, but can be asked again"
            { ParentCertificateStatus: -1 } when wait <= 0 => "用户未成年，未获得家长认证，但已经过了冷却期，可以重新发起认证",
            { ParentCertificateStatus: -1 } =>
                // "The parents have declined, and can be asked again in ... days, hours and minutes"
                $"用户未成年，未获得家长认证，你的账号{wait / 86400}天{wait % 86400 / 3600}小时{wait % 3600 / 60}分后才能再重新认证",
            _ => "非法状态，不应该出现，检查日志", // "This can't happen: check the log"
        };
    }

    static string ExplainBirthday(OZRIComplianceResult result) => result switch
    {
        { RetCode: not 0 } => "请求错误", // "The request has failed"
        { AdultStatus: -2 } => "用户年龄低于游戏分级年龄，不可进入游戏", // "The player is too young for the game"
        { AdultStatus: 0 } => "成年状态位置。不应该出现这种情况，查看日志并反馈", // "The age is still unknown: check the log"
        { AdultStatus: 1 } => "用户已成年，可直接进入游戏", // "The player is an adult and can enter the game"
        { ParentCertificateStatus: 11 } => "信用卡验证状态失败", // "The check of the credit card has failed"
        { ParentCertificateStatus: 1 } => "信用卡验证通过，可以进入游戏", // "The credit card is valid, so the player can enter the game"
        { CertificateType: 0 } => "不认证，直接进入游戏（默认方式）", // "No check is needed, so the player can enter the game"
        { CertificateType: 1 } => "自我认证（目前不存在这种方式)", // "Players confirm their age themselves, which doesn't exist yet"
        { CertificateType: 2 } => "The platform checks a credit card by itself",
        { CertificateType: 3 } => "邮箱认证，弹窗邮件输入窗口，并调用SendEmail接口", // "Ask for the parents' e-mail address, and call SendEmail"
        _ => "",
    };

    static int Number(string? text) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : 0;
}
