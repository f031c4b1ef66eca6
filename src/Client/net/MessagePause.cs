namespace Game;

/// <summary>
/// Holds back the messages of a connection until it is disposed of. It gives back just what it took: a connection of the
/// same name that was opened meanwhile is left alone.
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
