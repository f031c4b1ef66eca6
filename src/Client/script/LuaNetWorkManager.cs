using Engine.Assets;
using Engine.Scripting;
using Engine.Ui;

namespace Game;

/// <summary>Lets scripts send and receive messages as bytes. They can decode them with the module "pb".</summary>
[ForScripts]
public sealed class LuaNetWorkManager : ManagerSingleton<LuaNetWorkManager>
{
    readonly HashSet<int> registeredCmds = [];
    Action<int, byte[]>? luaNetAction;
    Action<GComponent>? luaNetEventRemoveAction;

    /// <summary>
    /// Finds two functions of the scripts: "Net.OnAck" receives messages, and "Net.RemoveAllLuaNetMsgEvent" removes a window's listeners.
    /// </summary>
    public void Init(LuaTable? scriptEnv)
    {
        if (scriptEnv == null)
            return;
        luaNetAction = scriptEnv.GetAt<LuaFunction>("Net.OnAck")?.As<Action<int, byte[]>>();
        luaNetEventRemoveAction = scriptEnv.GetAt<LuaFunction>("Net.RemoveAllLuaNetMsgEvent")?.As<Action<GComponent>>();
    }

    /// <summary>Call this when the scripts end. The registered message ids are kept.</summary>
    public void OnDestroy()
    {
        luaNetAction = null;
        luaNetEventRemoveAction = null;
    }

    /// <summary>Makes scripts receive messages with this id, from any server.</summary>
    public void S2CMsgIdRegister(int cmdId) => registeredCmds.Add(cmdId);

    public void S2CMsgIdRemove(int cmdId) => registeredCmds.Remove(cmdId);

    public bool IsRegister(int cmdId) => registeredCmds.Contains(cmdId);

    public void SendNetMessage(int id, byte[] msgbuf) => GNetUtil.SendNetMessage((uint)id, msgbuf, GGameTcpConnect.Name);

    public void SendNetMessageLobby(int id, byte[] msgbuf) => GNetUtil.SendNetMessage((uint)id, msgbuf, GLobbyTcpConnect.Name);

    /// <summary>Returns the text of an encrypted .proto file, for <c>pb.load</c>. Empty if there is no such file.</summary>
    public string LoadProtoc(string protocFileName)
    {
        var file = RM.GetInstance().LoadResource<DataAsset>("Common/1004/" + protocFileName);
        return file == null ? "" : UtilFunc.DecodeText(file.Text);
    }

    /// <summary>Call this when a window is closed.</summary>
    public void RemoveAllLuaNetMsgEvent(GComponent panel) => luaNetEventRemoveAction?.Invoke(panel);

    /// <param name="connectName">Not passed to scripts.</param>
    public void OnLuaNetAction(ProtocolStruct ps, string connectName)
    {
        int id = (int)ps.protoId;
        if (registeredCmds.Contains(id))
            luaNetAction?.Invoke(id, ps.Body.ToArray());
    }
}
