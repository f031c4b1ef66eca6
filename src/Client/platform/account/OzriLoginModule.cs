/*
 * Runs logins, account binding and user queries through the platform's adapter, and hands the
 * results to callbacks. Results arrive through OZRIResults, so Init has to run before the first
 * request. OnAuthResultEvent sorts them by method id and calls the callback that was stored with
 * the request. AutoLogin and Login both pass through StartLogin, where a running timeout routine
 * marks a login as pending and blocks a second one. If the platform stays silent, FailAfter sends
 * a made-up timeout result through the same handler, so callers are answered in the same way.
 */
using System.Collections;
using System.Globalization;
using Engine;

namespace Game;

/// <summary>Logs players in with their account on the platform. Only one login can run at a time.</summary>
[ForScripts]
public sealed class OzriLoginModule : OzriModule<OzriLoginModule>, ILoginModule
{
    /// <summary>After this many seconds without a response, a login has failed and the player can try again.</summary>
    const double ResponseTimeout = 20;

    /// <summary>
    /// Replaced by each login result, failed ones and timeouts included, so check retCode before
    /// relying on the other values.
    /// </summary>
    PlatformLoginData loginInfo = new();
    /// <summary>
    /// There is one slot: a second QueryUserInfo before the answer replaces the first callback, and
    /// the answer then goes to the newer one.
    /// </summary>
    PlatformRetCallback<PlatformLoginData>? queryCallback;
    Action<int>? bindCallback;
    /// <summary>
    /// Not null while a login is pending. StartLogin uses it as the lock, and OnAuthResultEvent
    /// releases it.
    /// </summary>
    Routine? timeoutRoutine;

    /// <summary>The timeout for logins on web pages of the platform, where the player has to do something.</summary>
    public double TimeOut { get; set; } = 300;

    /// <summary>Whether anybody has logged in since the start.</summary>
    public bool UserLogined { get; private set; }

    /// <summary>
    /// Kept after the login, so a platform result that comes in after the timeout still reaches the
    /// latest callback.
    /// </summary>
    public PlatformRetCallback<PlatformLoginData>? LoginRetCallback { get; private set; }

    public override void Init()
    {
        OZRIResults.Auth.Add(OnAuthResultEvent);
        OZRIResults.AuthBase.Add(OnAuthBaseResultEvent);
    }

    public override void Dispose()
    {
        OZRIResults.Auth.Remove(OnAuthResultEvent);
        OZRIResults.AuthBase.Remove(OnAuthBaseResultEvent);
    }

    /// <summary>
    /// If another login is pending, loginRet is neither stored nor called.
    /// </summary>
    public void AutoLogin(PlatformRetCallback<PlatformLoginData> loginRet)
    {
        if (StartLogin(loginRet, ResponseTimeout))
            OZRIAPI.Adapter.AutoLogin();
    }

    public void Login(string channel, PlatformRetCallback<PlatformLoginData> loginRet)
    {
        // Guests get 20 seconds, other channels the longer TimeOut, 300 seconds by default,
        // because the player may have to type something on a web page.
        if (StartLogin(loginRet, channel == OZRIChannel.Guest ? ResponseTimeout : TimeOut))
            OZRIAPI.Adapter.Login(channel, permissions: "", extraJson: "{}");
    }

    /// <summary>
    /// Leaves loginInfo and UserLogined as they are, so GetLoginInfo still returns the latest login
    /// after a logout.
    /// </summary>
    public void Logout() => OZRIAPI.Adapter.Logout("", channelOnly: false);

    public void Bind(string channel, Action<int> callback, string permissions, string extraJson)
    {
        bindCallback = callback;
        OZRIAPI.Adapter.Bind(channel, permissions, extraJson);
    }

    public void QueryUserInfo(PlatformRetCallback<PlatformLoginData> callback)
    {
        queryCallback = callback;
        OZRIAPI.Adapter.QueryUserInfo();
    }

    public void ResetGuest() => OZRIAPI.Adapter.ResetGuest();

    /// <summary>The result of the latest login. Empty before the first one.</summary>
    public PlatformLoginData? GetLoginInfo() => loginInfo;

    public PlatformLoginData ConvertToLoginData(OZRIAuthResult result) => new()
    {
        retCode = result.RetCode,
        retMsg = result.RetMsg,
        extraJson = result.ExtraJson,
        openID = result.OpenId,
        token = result.Token,
        tokenExpire = result.TokenExpire,
        username = result.UserName,
        pf = result.Pf,
        pfKey = result.PfKey,
        channelID = result.ChannelID.ToString(CultureInfo.InvariantCulture),
        channel = result.Channel,
        confirmCode = "",
        bindList = result.BindList,
        picUrl = result.PictureUrl,
    };

    public void OnAuthResultEvent(OZRIAuthResult result)
    {
        switch ((OZRIMethodID)result.MethodId)
        {
            case OZRIMethodID.OZRI_AUTH_AUTOLOGIN or OZRIMethodID.OZRI_AUTH_LOGIN:
                loginInfo = ConvertToLoginData(result);
                // The lock is released even if the callback throws, since otherwise later logins
                // would be refused. It is still held while the callback runs, so a login started
                // inside the callback is refused, too.
                try
                {
                    LoginRetCallback?.Invoke(loginInfo);
                }
                finally
                {
                    timeoutRoutine?.Stop();
                    timeoutRoutine = null;
                }
                // Once true, this stays true. The channel decides and not the return code; the
                // result made by FailAfter sets no channel.
                UserLogined |= !string.IsNullOrEmpty(result.Channel);
                break;
            case OZRIMethodID.OZRI_AUTH_BIND:
                bindCallback?.Invoke(result.RetCode);
                break;
            case OZRIMethodID.OZRI_AUTH_QUERY_USER_INFO:
                queryCallback?.Invoke(ConvertToLoginData(result));
                break;
        }
    }

    /// <summary>Does nothing. Scripts can replace it to react to a logout.</summary>
    public void OnAuthBaseResultEvent(OZRIBaseResult result) { }

    /// <summary>
    /// Returns false and keeps the pending login's callback and timeout if one is running. Callers
    /// may contact the adapter only after true.
    /// </summary>
    bool StartLogin(PlatformRetCallback<PlatformLoginData> callback, double seconds)
    {
        if (timeoutRoutine != null)
        {
            Log.Info("Login Function Called, not return yet.");
            return false;
        }
        LoginRetCallback = callback;
        timeoutRoutine = OZRIMessageCenter.Instance.StartRoutine(FailAfter(seconds));
        return true;
    }

    IEnumerator FailAfter(double seconds)
    {
        double end = Clock.RealTime + seconds;
        yield return new WaitUntil(() => Clock.RealTime >= end);
        // The login id serves for automatic logins, too, because both ids share one branch of the
        // handler. That branch also stops this routine, which has nothing left to do by then.
        OnAuthResultEvent(new OZRIAuthResult
        {
            MethodId = (int)OZRIMethodID.OZRI_AUTH_LOGIN,
            RetCode = (int)OZRIErrorCode.TIMEOUT,
            RetMsg = nameof(OZRIErrorCode.TIMEOUT),
        });
    }
}
