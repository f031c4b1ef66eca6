using Engine.Scripting;

namespace Game;

/// <summary>Lets scripts take part in the protocol with messages that they read and write themselves, as an id and bytes.</summary>
public sealed class LuaNetWorkManager : ManagerSingleton<LuaNetWorkManager>
{
    readonly HashSet<int> mS2Cmd = [];
    Action<int, byte[]>? mLuaNetAction;

    /// <summary>Finds the scripts' "Net.OnAck", which gets the messages.</summary>
    public void Init(LuaTable? scriptEnv)
    {
        if (scriptEnv != null)
            mLuaNetAction = scriptEnv.GetAt<LuaFunction>("Net.OnAck")?.As<Action<int, byte[]>>();
    }

    /// <summary>The scripts have ended. What they registered stays registered.</summary>
    public void OnDestroy() => mLuaNetAction = null;

    /// <summary>The scripts want the messages of this id, whichever server sends them.</summary>
    public void S2CMsgIdRegister(int cmdId) => mS2Cmd.Add(cmdId);

    public void S2CMsgIdRemove(int cmdId) => mS2Cmd.Remove(cmdId);

    public bool IsRegister(int cmdId) => mS2Cmd.Contains(cmdId);

    public void SendNetMessage(int id, byte[] msgbuf) => GNetUtil.SendNetMessage((uint)id, msgbuf, GGameTcpConnect.Name);

    public void SendNetMessageLobby(int id, byte[] msgbuf) => GNetUtil.SendNetMessage((uint)id, msgbuf, GLobbyTcpConnect.Name);

    /// <param name="connectName">Where the message came from; "Net.OnAck" is not told.</param>
    public void OnLuaNetAction(ProtocolStruct ps, string connectName)
    {
        int id = (int)ps.protoId;
        if (mS2Cmd.Contains(id))
            mLuaNetAction?.Invoke(id, ps.Body.ToArray());
    }
}
