namespace Game;

/// <summary>Shows every received message to the scripts. Attached last, so that they see what the reactions have done.</summary>
public sealed class GLuaProtocol : GProtocol
{
    public override bool DealProtocol(ProtocolStruct frame)
    {
        if (Connect == null)
            return false;
        LuaNetWorkManager.Instance.OnLuaNetAction(frame, Connect.ConnectName);
        return true;
    }
}
