/*
 * Turns account operations into calls of the Adapter. The methods work out the account type from
 * the text of the account, fill the arguments that a variant doesn't need with empty values, and
 * return without an answer; OZRIResults lists the kinds under which the answers arrive later.
 * GetAuthResult and GetIDTokenResult are different: they get JSON from the Adapter at once and
 * parse it with Read. Profiles pass through Write, which first derives the birthday text.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Engine;

namespace Game;

// Accounts of the platform, which have an e-mail address or a phone number.
public static partial class OZRIAPI
{
    /// <summary>How the user confirms a change of the account or its password.</summary>
    const int ByCode = 1;
    /// <summary>
    /// Sent with the password in use so far and an empty verification code.
    /// </summary>
    const int ByPassword = 2;
    /// <summary>
    /// Only for changing the account: the old account, its password and its code are all left
    /// empty.
    /// </summary>
    const int ByLogin = 3;

    /// <returns>1 for an e-mail address, 2 for a phone number.</returns>
    public static int GetAccountType(string account) => account.Contains('@') ? 1 : 2;

    /// <returns>Empty if a number is out of range.</returns>
    /// <exception cref="ArgumentException">The month doesn't have this day.</exception>
    public static string GetBirthdayString(int year, int month, int day) =>
        year is < 1 or > 9999 || month is < 1 or > 12 || day is < 1 or > 31
            ? ""
            : new DateOnly(year, month, day).ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    /// <summary>
    /// The library takes the derived account type before accountPlatType. Both are ints, so the
    /// compiler wouldn't notice if they were swapped.
    /// </summary>
    public static void QueryCanBind(int channelId, int accountPlatType, string account, string phoneAreaCode, string extraJson) =>
        Adapter.QueryCanBind(channelId, GetAccountType(account), accountPlatType, account, phoneAreaCode, extraJson);

    /// <summary>
    /// Here the code type comes before the account type, while QueryVerifyCodeStatus passes the
    /// account type first. Both are ints, so check the order when changing either call.
    /// </summary>
    public static void RequestVerifyCode(string account, VerifyCodeType codeType, string phoneAreaCode, string extraJson) =>
        Adapter.RequestVerifyCode(account, (int)codeType, GetAccountType(account), phoneAreaCode, extraJson);

    public static void QueryRegisterStatus(string account, string phoneAreaCode, string extraJson) =>
        Adapter.QueryRegisterStatus(account, GetAccountType(account), phoneAreaCode, extraJson);

    /// <summary>
    /// The codeType should be the one given to RequestVerifyCode, as both methods send it as the
    /// number of the enum member.
    /// </summary>
    public static void QueryVerifyCodeStatus(
        string account, string verifyCode, VerifyCodeType codeType, string phoneAreaCode, string extraJson) =>
        Adapter.QueryVerifyCodeStatus(account, GetAccountType(account), verifyCode, (int)codeType, phoneAreaCode, extraJson);

    public static void QueryIsReceiveEmail(string account, string phoneAreaCode, string extraJson) =>
        Adapter.QueryIsReceiveEmail(account, GetAccountType(account), phoneAreaCode, extraJson);

    /// <summary>
    /// The credentials travel as one JSON text, in which "type" separates this login from
    /// "loginWithCode". The account must not be null, because GetAccountType would throw before the
    /// Adapter is reached.
    /// </summary>
    public static void LoginWithPassword(
        string channel, string account, string password, string phoneAreaCode, string permissionList) =>
        Adapter.Login(channel, permissionList, Json.Write(new JsonObject
        {
            ["type"] = "login",
            ["account"] = account,
            ["password"] = password,
            ["accountType"] = GetAccountType(account),
            ["phoneAreaCode"] = phoneAreaCode,
        }));

    /// <summary>
    /// Sends the password along with the code, under the same keys as LoginWithPassword plus
    /// "verifyCode".
    /// </summary>
    public static void LoginWithVerifyCode(
        string channel, string account, string password, string verifyCode, string phoneAreaCode, string permissionList) =>
        Adapter.Login(channel, permissionList, Json.Write(new JsonObject
        {
            ["type"] = "loginWithCode",
            ["account"] = account,
            ["password"] = password,
            ["verifyCode"] = verifyCode,
            ["accountType"] = GetAccountType(account),
            ["phoneAreaCode"] = phoneAreaCode,
        }));

    /// <summary>
    /// Write runs before the Adapter is called, so an impossible date such as February 30 throws to
    /// the caller and nothing is sent.
    /// </summary>
    public static void Register(
        string account, string password, string verifyCode, string phoneAreaCode, AccountProfile userProfile, string extraJson) =>
        Adapter.Register(
            account, password, GetAccountType(account), verifyCode, phoneAreaCode, Write(userProfile), extraJson);

    /// <summary>
    /// Takes no account, only the profile. Write can throw here as in Register.
    /// </summary>
    public static void ModifyProfile(AccountProfile userProfile) => Adapter.ModifyProfile(Write(userProfile));

    public static void ResetPasswordWithVerifyCode(
        string account, string verifyCode, string phoneAreaCode, string newPassword, string extraJson) =>
        Adapter.ResetPassword(
            ByCode, account, newPassword, oldPassword: "", GetAccountType(account), verifyCode, phoneAreaCode, extraJson);

    public static void ResetPasswordWithOldPassword(
        string account, string oldPassword, string phoneAreaCode, string newPassword, string extraJson) =>
        Adapter.ResetPassword(
            ByPassword, account, newPassword, oldPassword, GetAccountType(account), verifyCode: "", phoneAreaCode, extraJson);

    /// <summary>
    /// Both types are derived separately, so an account can move from an e-mail address (1) to a
    /// phone number (2) or back. Each account needs its own code and area code.
    /// </summary>
    public static void ModifyAccountWithVerifyCode(
        string oldAccount, string oldAccountVerifyCode, string oldPhoneAreaCode, string newAccount,
        string newAccountVerifyCode, string newPhoneAreaCode, string extraJson) =>
        Adapter.ModifyAccount(
            ByCode, oldAccount, password: "", GetAccountType(oldAccount), oldAccountVerifyCode, newAccount, newAccountVerifyCode,
            GetAccountType(newAccount), oldPhoneAreaCode, newPhoneAreaCode, extraJson);

    /// <summary>
    /// The password replaces only the code of the old account; the new account still needs its
    /// code.
    /// </summary>
    public static void ModifyAccountWithPassword(
        string oldAccount, string oldPhoneAreaCode, string password, string newAccount, string newAccountVerifyCode,
        string newPhoneAreaCode, string extraJson) =>
        Adapter.ModifyAccount(
            ByPassword, oldAccount, password, GetAccountType(oldAccount), verifyCode: "", newAccount, newAccountVerifyCode,
            GetAccountType(newAccount), oldPhoneAreaCode, newPhoneAreaCode, extraJson);

    /// <summary>
    /// The type 0 goes with the empty old account, and GetAccountType never returns it. The old
    /// area code is still passed on.
    /// </summary>
    public static void ModifyAccountWithLoginState(
        string oldPhoneAreaCode, string newAccount, string newAccountVerifyCode, string newPhoneAreaCode, string extraJson) =>
        Adapter.ModifyAccount(
            ByLogin, account: "", password: "", accountType: 0, verifyCode: "", newAccount, newAccountVerifyCode,
            GetAccountType(newAccount), oldPhoneAreaCode, newPhoneAreaCode, extraJson);

    /// <returns>The logged-in account, or null.</returns>
    public static OZRIAuthResult? GetAuthResult() => Read<OZRIAuthResult>(Adapter.GetAuthResult());

    /// <returns>An empty result if there is no token.</returns>
    public static OZRIIDTokenResult GetIDTokenResult() => Read<OZRIIDTokenResult>(Adapter.GetIDTokenResult()) ?? new();

    /// <summary>
    /// Gives null both for missing JSON and for JSON that causes a FormatException, which is
    /// logged. Callers can't tell the two apart, and other exceptions pass through.
    /// GetIDTokenResult replaces the null with an empty result.
    /// </summary>
    static T? Read<T>(string? json) where T : JsonSerializable, new()
    {
        try
        {
            return string.IsNullOrEmpty(json) ? null : JsonSerializable.Read<T>(json);
        }
        catch (FormatException e)
        {
            OZRILog.LogError(e.Message);
            return null;
        }
    }

    /// <summary>
    /// Changes the caller's object: Birthday is overwritten on each call, so a value set by hand is
    /// lost. For example, 2001, 2 and 3 give "2001-02-03", and a month of 0 gives an empty text.
    /// </summary>
    static string Write(AccountProfile profile)
    {
        profile.Birthday = GetBirthdayString(profile.BirthdayYear, profile.BirthdayMonth, profile.BirthdayDay);
        return profile.ToString();
    }
}

/// <summary>What a verification code is used for.</summary>
public enum VerifyCodeType
{
    /// <summary>
    /// The members are cast to int for the library, so their order is part of the protocol:
    /// Register is 0 and ModifyAccount is 3. Inserting or moving a member would change the numbers
    /// sent.
    /// </summary>
    Register,
    ResetPassword,
    Login,
    ModifyAccount,
}

/// <summary>A user's profile for an account.</summary>
[NotReplaceable]
public sealed class AccountProfile : JsonSerializable
{
    [JsonProp("user_name_")]
    public string? UserName { get; set; }

    /// <summary>Set from the three numbers below when the profile is sent.</summary>
    [JsonProp("birthday_")]
    public string? Birthday { get; set; }

    [JsonProp("is_receive_email_")]
    public int IsReceiveEmail { get; set; }

    [JsonProp("region_")]
    public string? Region { get; set; }

    [JsonProp("lang_type_")]
    public string? LangType { get; set; }

    [JsonProp("extra_json_")]
    public string? ExtraJson { get; set; }

    /// <summary>
    /// Reaches the platform through Birthday, so it has no JSON name of its own. If the three
    /// numbers are left alone, "1970-01-01" is sent; setting one of them to 0 sends an empty
    /// birthday instead.
    /// </summary>
    public int BirthdayYear { get; set; } = 1970;

    public int BirthdayMonth { get; set; } = 1;

    public int BirthdayDay { get; set; } = 1;
}
