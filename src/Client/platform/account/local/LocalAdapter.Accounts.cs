using System.Security.Cryptography;
using System.Text.Json.Nodes;
using Engine;
using static Game.OZRIErrorCode;
using static Game.OZRIMethodID;

namespace Game;

// One account without a name, that this machine keeps. Its token is what the login service knows it by.
public sealed partial class LocalAdapter
{
    const string OpenId = "GuestOpenId";
    const string Token = "GuestToken";
    const string LoggedIn = "GuestLoggedIn";
    const int GuestChannel = 3;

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

    public void AutoLogin() =>
        Answer(OZRI_AUTH_AUTOLOGIN, Guest, Guest == null ? LOGIN_NO_CACHED_DATA : SUCCESS);

    public void Login(string? channel, string? permissions, string? extraJson)
    {
        if (channel != OZRIChannel.Guest)
        {
            Refuse(OZRI_AUTH_LOGIN);
            return;
        }
        Preferences.Refresh(); // There may be one since another game was opened.
        if (!Preferences.Has(Token))
        {
            // The longest name that an account can have.
            Preferences.Set(OpenId, "guest-" + RandomNumberGenerator.GetHexString(18, lowercase: true));
            Preferences.Set(Token, RandomNumberGenerator.GetHexString(64, lowercase: true));
        }
        Preferences.Set(LoggedIn, 1);
        Answer(OZRI_AUTH_LOGIN, Guest);
    }

    public void Logout(string? channel, bool channelOnly)
    {
        Preferences.Remove(LoggedIn);
        Answer(OZRI_AUTH_LOGOUT);
    }

    /// <summary>The next guest is somebody new.</summary>
    public void ResetGuest()
    {
        foreach (string kept in new[] { LoggedIn, OpenId, Token })
            Preferences.Remove(kept);
        Answer(OZRI_AUTH_RESET_GUEST);
    }

    public void QueryUserInfo() => Answer(OZRI_AUTH_QUERY_USER_INFO, Guest, Guest == null ? NEED_LOGIN : SUCCESS);

    public string? GetAuthResult() => Guest?.ToJsonString();

    public string? GetIDTokenResult() => null;

    public bool SwitchUser(bool useLaunchUser) => false;

    public void SetAccountInfo(string? channel, int channelId, string? langType, int accountPlatType, string? extraJson) { }

    public void Bind(string? channel, string? permissions, string? extraJson) => Refuse(OZRI_AUTH_BIND);

    public void QueryIDToken() => Refuse(OZRI_AUTH_QUERY_TOKEN_ID);

    public void LoginWithConfirmCode(int actionType, string? confirmcode, string? extraJson) =>
        Refuse(OZRI_AUTH_LOGIN_WITH_CONFIRM_CODE);

    public void QueryCanBind(
        int channelid, int accountType, int accountPlatType, string? account, string? phoneAreaCode, string? extraJson) =>
        Refuse(OZRI_AUTH_QUERY_CAN_BIND);

    public void Register(
        string? account, string? password, int accountType, string? verifyCode, string? phoneAreaCode, string? profileJson,
        string? extraJson) => Refuse(OZRI_AUTH_REGISTER);

    public void RequestVerifyCode(string? account, int codeType, int accountType, string? phoneAreaCode, string? extraJson) =>
        Refuse(OZRI_AUTH_REQUEST_VERIFY_CODE);

    public void ResetPassword(
        int verifyType, string? account, string? password, string? oldPassword, int accountType, string? verifyCode,
        string? phoneAreaCode, string? extraJson) => Refuse(OZRI_AUTH_RESET_PASSWORD);

    public void ModifyAccount(
        int verifyType, string? account, string? password, int accountType, string? verifyCode, string? accountModify,
        string? verifyCodeModify, int accountTypeModify, string? phoneAreaCode, string? phoneAreaCodeModify, string? extraJson) =>
        Refuse(OZRI_AUTH_MODIFY_ACCOUNT);

    public void QueryRegisterStatus(string? account, int accountType, string? phoneAreaCode, string? extraJson) =>
        Refuse(OZRI_AUTH_QUERY_REGISTER_STATUS);

    public void QueryVerifyCodeStatus(
        string? account, int accountType, string? verifyCode, int codeType, string? phoneAreaCode, string? extraJson) =>
        Refuse(OZRI_AUTH_QUERY_VERIFY_CODE_STATUS);

    public void QueryIsReceiveEmail(string? account, int accountType, string? phoneAreaCode, string? extraJson) =>
        Refuse(OZRI_AUTH_QUERY_IS_RECEIVE_EMAIL);

    public void ModifyProfile(string? profileJson) => Refuse(OZRI_AUTH_MODIFY_PROFILE);
}
