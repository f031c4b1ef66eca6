/*
 * Answers the game's login requests with one guest account, whose name, token and login flag are
 * kept in Preferences. Login creates the name and token if no token is stored yet, and sets the
 * flag; as long as it is set, the other requests describe the account from these preferences. Most
 * of this work is handed to SendResult as functions that run after earlier requests, so a query
 * that follows a login sees its outcome. Requests that a guest account can't serve are mostly
 * answered as not supported.
 */
using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;
using Engine;
using Game;
using static Game.OZRIErrorCode;
using static Game.OZRIMethodID;

namespace Play;

// A single guest account, which is stored on this computer. The login service identifies it by its token.
public sealed partial class LocalAdapter
{
    /// <summary>
    /// Changing these keys separates players from their account: if nothing is stored under the
    /// token's key, Login creates a new one.
    /// </summary>
    const string OpenId = PlayerSettings.GuestAccount + "OpenId";
    const string Token = PlayerSettings.GuestAccount + "Token";
    const string LoggedIn = PlayerSettings.GuestAccount + "LoggedIn";
    const int GuestChannel = 3;

    /// <summary>
    /// Built from the preferences at each access. Null means that nobody is logged in, even if a
    /// name and token are still stored.
    /// </summary>
    static JsonObject? Guest => Preferences.GetInt(LoggedIn) == 0 ? null : new JsonObject
    {
        ["openid"] = Preferences.GetText(OpenId),
        ["token"] = Preferences.GetText(Token),
        ["channelid"] = GuestChannel,
        ["channel"] = OZRIChannel.Guest,
        ["user_name"] = "",
        ["picture_url"] = "",
        ["bind_list"] = "[]",
    };

    /// <summary>
    /// Never creates an account. Without the flag of an earlier login, Guest is null, and the last
    /// argument is the code for that case.
    /// </summary>
    public void AutoLogin() =>
        SendResult(OZRI_AUTH_AUTOLOGIN, static () => Guest, LOGIN_NO_CACHED_DATA);

    public void Login(string? channel, string? permissions, string? extraJson)
    {
        if (channel != OZRIChannel.Guest)
        {
            SendNotSupported(OZRI_AUTH_LOGIN);
            return;
        }
        SendResult(OZRI_AUTH_LOGIN, () =>
        {
            // Checks the token and not the flag, so a login after Logout returns to the same
            // account. Only ResetGuest, which removes the token, leads to a new one.
            if (!Preferences.Has(Token))
            {
                string token = RandomNumberGenerator.GetHexString(64, lowercase: true);
                // The name is stored before the token. If the game stops between the two, the next
                // login finds no token and replaces both. A name has 24 characters: "guest-" and
                // the first 18 of the hash's 64 hexadecimal digits.
                Preferences.Set(OpenId, AccountNameOf(token));
                Preferences.Set(Token, token);
            }
            // Has to come before Guest is read, which would be null without the flag.
            Preferences.Set(LoggedIn, 1);
            return Guest!;
        });
    }

    public void Logout(string? channel, bool channelOnly) => RemovePreferences(OZRI_AUTH_LOGOUT, LoggedIn);

    /// <summary>The next guest gets a new account.</summary>
    public void ResetGuest() => RemovePreferences(OZRI_AUTH_RESET_GUEST, LoggedIn, OpenId, Token);

    public void QueryUserInfo() => SendResult(OZRI_AUTH_QUERY_USER_INFO, static () => Guest, NEED_LOGIN);

    /// <summary>
    /// Reads the preferences at once, while Login changes them in a function that may still be
    /// waiting. The account can therefore be missing here until the login's result has arrived.
    /// </summary>
    public string? GetAuthResult() => Guest?.ToJsonString();

    public string? GetIDTokenResult() => null;

    public bool SwitchUser(bool useLaunchUser) => false;

    public void SetAccountInfo(string? channel, int channelId, string? langType, int accountPlatType, string? extraJson) { }

    /// <summary>
    /// Like the requests below, this passes its own method ID, which tells the game what the answer
    /// belongs to.
    /// </summary>
    public void Bind(string? channel, string? permissions, string? extraJson) => SendNotSupported(OZRI_AUTH_BIND);

    public void QueryIDToken() => SendNotSupported(OZRI_AUTH_QUERY_TOKEN_ID);

    public void LoginWithConfirmCode(int actionType, string? confirmcode, string? extraJson) =>
        SendNotSupported(OZRI_AUTH_LOGIN_WITH_CONFIRM_CODE);

    public void QueryCanBind(
        int channelid, int accountType, int accountPlatType, string? account, string? phoneAreaCode, string? extraJson) =>
        SendNotSupported(OZRI_AUTH_QUERY_CAN_BIND);

    public void Register(
        string? account, string? password, int accountType, string? verifyCode, string? phoneAreaCode, string? profileJson,
        string? extraJson) => SendNotSupported(OZRI_AUTH_REGISTER);

    public void RequestVerifyCode(string? account, int codeType, int accountType, string? phoneAreaCode, string? extraJson) =>
        SendNotSupported(OZRI_AUTH_REQUEST_VERIFY_CODE);

    public void ResetPassword(
        int verifyType, string? account, string? password, string? oldPassword, int accountType, string? verifyCode,
        string? phoneAreaCode, string? extraJson) => SendNotSupported(OZRI_AUTH_RESET_PASSWORD);

    public void ModifyAccount(
        int verifyType, string? account, string? password, int accountType, string? verifyCode, string? accountModify,
        string? verifyCodeModify, int accountTypeModify, string? phoneAreaCode, string? phoneAreaCodeModify, string? extraJson) =>
        SendNotSupported(OZRI_AUTH_MODIFY_ACCOUNT);

    public void QueryRegisterStatus(string? account, int accountType, string? phoneAreaCode, string? extraJson) =>
        SendNotSupported(OZRI_AUTH_QUERY_REGISTER_STATUS);

    public void QueryVerifyCodeStatus(
        string? account, int accountType, string? verifyCode, int codeType, string? phoneAreaCode, string? extraJson) =>
        SendNotSupported(OZRI_AUTH_QUERY_VERIFY_CODE_STATUS);

    public void QueryIsReceiveEmail(string? account, int accountType, string? phoneAreaCode, string? extraJson) =>
        SendNotSupported(OZRI_AUTH_QUERY_IS_RECEIVE_EMAIL);

    public void ModifyProfile(string? profileJson) => SendNotSupported(OZRI_AUTH_MODIFY_PROFILE);

    /// <summary>
    /// The account's name is a hash of its token, so the login service can check the token. The hash is cut to the longest name that the
    /// service accepts.
    /// </summary>
    static string AccountNameOf(string token) => "guest-" + Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(token)))[..18];

    /// <summary>Runs after all earlier requests.</summary>
    void RemovePreferences(OZRIMethodID id, params string[] names) => SendResult(id, () =>
    {
        foreach (string name in names)
            Preferences.Remove(name);
        // An empty object, because null stands for a missing account in the other requests.
        return [];
    });
}
