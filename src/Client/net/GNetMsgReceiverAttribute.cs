using System.Reflection;

namespace Game;

/// <summary>
/// Marks a method that handles a message from the server. The type of its parameter determines which message. With an id, the method
/// gets the raw frame.
/// </summary>
/// <remarks>All objects of a class share one attribute, so only the object that was registered last receives messages.</remarks>
[NotReplaceable]
public sealed class GNetMsgReceiverAttribute(uint id = 0) : GCoreBaseAttribute
{
    MethodInfo? method;
    object? target;

    public override void InjectMethod(object target, MethodInfo method)
    {
        if (method.GetParameters().Length != 1)
            return;
        this.target = target;
        this.method = method;
        if (ListenedId is uint listened)
            GNetManager.Instance.AddNetMsgReceiver(listened, OnReceive);
    }

    public override void UnInjectMethod(object target, MethodInfo method)
    {
        if (ListenedId is uint listened)
            GNetManager.Instance.RemoveNetMsgReceiver(listened, OnReceive);
    }

    uint? ListenedId
    {
        get
        {
            var parameter = method?.GetParameters()[0].ParameterType;
            if (parameter == null)
                return null;
            if (id == 0)
                return GNetManager.Instance.GetCmdIDByType(parameter);
            return parameter == typeof(ProtocolStruct) ? id : null;
        }
    }

    void OnReceive(GEvent e) => method?.Invoke(target, BindingFlags.DoNotWrapExceptions, null, [e.Data], null);
}
