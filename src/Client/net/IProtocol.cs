namespace Game;

/// <summary>Handles a group of messages that a connection receives.</summary>
[NotReplaceable]
public abstract class IProtocol : Dispatcher
{
    IConnect? connect;

    public IConnect? Connect
    {
        get => connect;
        set
        {
            bool changed = connect != value;
            connect = value;
            OnSetConnect();
            if (changed && value != null)
                Initial();
            else if (changed)
                Destroy();
        }
    }

    public abstract void Initial();

    /// <summary>Called each frame while the connection is open.</summary>
    public abstract void Update();

    public abstract void Destroy();

    /// <returns>0 if the protocol doesn't have the message.</returns>
    public abstract uint GetCmdIDByType(Type type);

    public abstract bool HasCmdID(uint id);

    public abstract bool HasCmdID(Type type);

    protected abstract void OnSetConnect();

    /// <summary>Handles a received message. Returns false if it isn't from this protocol.</summary>
    public abstract bool DealProtocol(ProtocolStruct frame);

    /// <summary>Raises the event of a message.</summary>
    public abstract void DispatchNetMsg(uint id, object? data);

    /// <summary>Also returns the message to its pool. Don't use this if listeners may keep it.</summary>
    public abstract void DispatchNetMsg2<T>(uint id, T message) where T : class;
}
