using System.Security.Cryptography;
using System.Text;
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
        Answer(OZRI_AUTH_LOGIN, () =>
        {
            Preferences.Refresh(); // There may be one since another game was opened.
            if (!Preferences.Has(Token))
            {
                string token = RandomNumberGenerator.GetHexString(64, lowercase: true);
                Preferences.Set(OpenId, NameOf(token));
                Preferences.Set(Token, token);
            }
            Preferences.Set(LoggedIn, 1);
            return Guest!;
        });
    }

    public void Logout(string? channel, bool channelOnly) => Forget(OZRI_AUTH_LOGOUT, LoggedIn);

    /// <summary>The next guest is somebody new.</summary>
    public void ResetGuest() => Forget(OZRI_AUTH_RESET_GUEST, LoggedIn, OpenId, Token);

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

    /// <summary>By it the login service knows that the token is this account's. No account can have a longer name.</summary>
    static string NameOf(string token) => "guest-" + Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(token)))[..18];

    /// <summary>After all that was asked before.</summary>
    void Forget(OZRIMethodID id, params string[] kept) => Answer(id, () =>
    {
        foreach (string name in kept)
            Preferences.Remove(name);
        return [];
    });
}
