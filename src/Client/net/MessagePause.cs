namespace Game;

/// <summary>
/// Pauses the handling of received messages until <see cref="Dispose"/> is called. By then, the name may belong to a new connection,
/// so this keeps the paused one.
/// </summary>
[NotReplaceable]
public sealed class MessagePause : IDisposable
{
    IConnect? connect;

    public MessagePause(string connectName)
    {
        connect = GNetManager.Instance.GetConnect(connectName);
        if (connect != null)
            connect.CanBDealNetMsg = false;
    }

    public void Dispose()
    {
        if (connect != null)
            connect.CanBDealNetMsg = true;
        connect = null;
    }
}
