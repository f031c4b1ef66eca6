/*
 * Starts and stops the platform library and hands out connectors that share its Library.
 * Initialize has to come first, because CreateConnector refuses to work until settings have been
 * stored. Requests are passed straight on, and Quit is sent when the application ends.
 */
namespace Game;

/// <summary>The platform's core library itself, which creates connections to servers.</summary>
[NotReplaceable]
public sealed class Zephyx(IZephyxLibrary library) : KyrostObject(library, reflectible: false, acceptFrameUpdate: true)
{
    /// <summary>
    /// Serves only as a sign that Initialize was called; CreateConnector checks it for null and
    /// doesn't look at the result of that call.
    /// </summary>
    InitializeInfo? initialized;

    public ZephyxResult Initialize(InitializeInfo info)
    {
        initialized = info;
        return new ZephyxResult { ErrorCode = (ZephyxErrorCode)Library.Initialize(info.Encode()) };
    }

    /// <param name="logger">Gets the level and the text of each line.</param>
    public void SetLogger(int priority, Action<int, string>? logger) => Library.SetLogger(priority, logger);

    public int SwitchPlugin(string name) => Library.SwitchPlugin(name);

    public void SetUserInfo(UserInfo user) => Library.SetUserInfo(user.Encode());

    /// <exception cref="InvalidOperationException"><see cref="Initialize"/> wasn't called.</exception>
    public ZephyxConnector CreateConnector(int type, bool manualUpdate, bool autoReconnect, int modeMask = 0) => initialized == null
        ? throw new InvalidOperationException("IZephyx.Instance.Initialize must be called before using Zephyx!")
        : new ZephyxConnector(Library, type, manualUpdate, autoReconnect, modeMask);

    public void DestroyConnector(ZephyxConnector connector) => connector.Destroy();

    /// <summary>
    /// No name leads to a delegate, since this object raises no events of its own.
    /// </summary>
    protected internal override Action<int, byte[]>? FindOperation(string name) => null;

    protected internal override void OnApplicationQuit() => Library.Quit();
}
