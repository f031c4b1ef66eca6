namespace Game;

/// <summary>
/// Pauses the handling of received messages until it is disposed. It remembers the connection, because another one with the same
/// name may be opened meanwhile.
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
