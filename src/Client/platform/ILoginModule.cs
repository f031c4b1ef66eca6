/*
 * Declares the account operations of a platform and an implementation without accounts, which
 * BasePlatform uses by default. Login results arrive through callbacks, while GetLoginInfo returns
 * its data directly.
 */
namespace Game;

/// <summary>Receives a response of the platform.</summary>
public delegate void PlatformRetCallback<in T>(T result);

/// <summary>The platform's accounts.</summary>
[ForScripts]
public interface ILoginModule : IPlatformModule
{
    void AutoLogin(PlatformRetCallback<PlatformLoginData> loginRet);

    void Login(string channel, PlatformRetCallback<PlatformLoginData> loginRet);

    void Logout();

    /// <summary>
    /// Its callback receives only a number, not login data as the others do.
    /// </summary>
    void Bind(string channel, Action<int> callback, string permissions, string extraJson);

    void QueryUserInfo(PlatformRetCallback<PlatformLoginData> callback);

    void ResetGuest();

    PlatformLoginData? GetLoginInfo();
}

/// <summary>Never calls the callbacks, because there is no platform.</summary>
public sealed class EmptyLoginModule : EmptyModule<EmptyLoginModule>, ILoginModule
{
    public void AutoLogin(PlatformRetCallback<PlatformLoginData> loginRet) { }

    /// <summary>
    /// Returns without a result or an error, so code that continues only in loginRet goes no
    /// further.
    /// </summary>
    public void Login(string channel, PlatformRetCallback<PlatformLoginData> loginRet) { }

    public void Logout() { }

    public void Bind(string channel, Action<int> callback, string permissions, string extraJson) { }

    public void QueryUserInfo(PlatformRetCallback<PlatformLoginData> callback) { }

    public void ResetGuest() { }

    /// <summary>
    /// Stays null even after Login, so callers must handle missing login data.
    /// </summary>
    public PlatformLoginData? GetLoginInfo() => null;
}
