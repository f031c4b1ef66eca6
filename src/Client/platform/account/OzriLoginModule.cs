using System.Collections;
using System.Globalization;
using Engine;

namespace Game;

/// <summary>Logs players in with their account on the platform. One login at a time.</summary>
[ForScripts]
public sealed class OzriLoginModule : OzriModule<OzriLoginModule>, ILoginModule
{
    /// <summary>So many seconds the platform may take for an answer. Then the login has failed, and the player can try again.</summary>
    const double Patience = 20;

    PlatformLoginData loginInfo = new();
    PlatformRetCallback<PlatformLoginData>? queryCallback;
    Action<int>? bindCallback;
    Routine? waiting;

    /// <summary>The same where the player himself has something to do for it, on pages of the platform.</summary>
    public double TimeOut { get; set; } = 300;

    /// <summary>Somebody has logged in since the start.</summary>
    public bool UserLogined { get; private set; }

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

    public void AutoLogin(PlatformRetCallback<PlatformLoginData> loginRet)
    {
        if (Begin(loginRet, Patience))
            OZRIAPI.Adapter.AutoLogin();
    }

    public void Login(string channel, PlatformRetCallback<PlatformLoginData> loginRet)
    {
        if (Begin(loginRet, channel == OZRIChannel.Guest ? Patience : TimeOut))
            OZRIAPI.Adapter.Login(channel, "", "{}");
    }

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

    /// <summary>As it was told last; empty before the first login.</summary>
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
                try
                {
                    LoginRetCallback?.Invoke(loginInfo);
                }
                finally
                {
                    waiting?.Stop();
                    waiting = null;
                }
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

    /// <summary>For scripts that want to know of a logout.</summary>
    public void OnAuthBaseResultEvent(OZRIBaseResult result) { }

    bool Begin(PlatformRetCallback<PlatformLoginData> callback, double seconds)
    {
        if (waiting != null)
        {
            Log.Info("Login Function Called, not return yet.");
            return false;
        }
        LoginRetCallback = callback;
        waiting = OZRIMessageCenter.Instance.StartRoutine(GiveUp(seconds));
        return true;
    }

    IEnumerator GiveUp(double seconds)
    {
        double end = Clock.RealTime + seconds;
        yield return new WaitUntil(() => Clock.RealTime >= end);
        OnAuthResultEvent(new OZRIAuthResult
        {
            MethodId = (int)OZRIMethodID.OZRI_AUTH_LOGIN,
            RetCode = (int)OZRIErrorCode.TIMEOUT,
            RetMsg = nameof(OZRIErrorCode.TIMEOUT),
        });
    }
}
