namespace Game;

/// <summary>Passes received messages to scripts. Add it last, so that the game reacts first.</summary>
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
