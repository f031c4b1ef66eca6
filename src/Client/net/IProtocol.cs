namespace Game;

/// <summary>A family of messages that a connection is offered: it parses, reacts to and raises those that are its own.</summary>
[NotReplaceable]
public abstract class IProtocol : Dispatcher
{
    IConnect? connect;

    /// <summary>Whom the family is attached to; set by the connection.</summary>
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

    /// <summary>Once a frame while the connection stands.</summary>
    public abstract void Update();

    public abstract void Destroy();

    /// <returns>0 for a message that is not of this family.</returns>
    public abstract uint GetCmdIDByType(Type type);

    public abstract bool HasCmdID(uint id);

    public abstract bool HasCmdID(Type type);

    protected abstract void OnSetConnect();

    /// <summary>Handles the message when it is one of the family's.</summary>
    public abstract bool DealProtocol(ProtocolStruct frame);

    /// <summary>Tells everybody who listens to the id.</summary>
    public abstract void DispatchNetMsg(uint id, object? data);

    /// <summary>The same for a message that nobody keeps: it goes back to its pool.</summary>
    public abstract void DispatchNetMsg2<T>(uint id, T message) where T : class;
}
