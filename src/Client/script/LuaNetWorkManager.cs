using Engine.Assets;
using Engine.Scripting;
using Engine.Ui;

namespace Game;

/// <summary>Lets scripts take part in the protocol with messages that they read and write themselves: an id and bytes.</summary>
[ForScripts]
public sealed class LuaNetWorkManager : ManagerSingleton<LuaNetWorkManager>
{
    readonly HashSet<int> registeredCmds = [];
    Action<int, byte[]>? luaNetAction;
    Action<GComponent>? luaNetEventRemoveAction;

    /// <summary>
    /// Finds the scripts' "Net.OnAck", which gets the messages, and "Net.RemoveAllLuaNetMsgEvent", which forgets a window.
    /// </summary>
    public void Init(LuaTable? scriptEnv)
    {
        if (scriptEnv == null)
            return;
        luaNetAction = scriptEnv.GetAt<LuaFunction>("Net.OnAck")?.As<Action<int, byte[]>>();
        luaNetEventRemoveAction = scriptEnv.GetAt<LuaFunction>("Net.RemoveAllLuaNetMsgEvent")?.As<Action<GComponent>>();
    }

    /// <summary>The scripts have ended. What they registered stays registered.</summary>
    public void OnDestroy()
    {
        luaNetAction = null;
        luaNetEventRemoveAction = null;
    }

    /// <summary>The scripts want the messages of this id, whichever server sends them.</summary>
    public void S2CMsgIdRegister(int cmdId) => registeredCmds.Add(cmdId);

    public void S2CMsgIdRemove(int cmdId) => registeredCmds.Remove(cmdId);

    public bool IsRegister(int cmdId) => registeredCmds.Contains(cmdId);

    public void SendNetMessage(int id, byte[] msgbuf) => GNetUtil.SendNetMessage((uint)id, msgbuf, GGameTcpConnect.Name);

    public void SendNetMessageLobby(int id, byte[] msgbuf) => GNetUtil.SendNetMessage((uint)id, msgbuf, GLobbyTcpConnect.Name);

    /// <summary>A text that describes messages, as the content has it in cipher; empty when there is no such file.</summary>
    public string LoadProtoc(string protocFileName)
    {
        var file = RM.GetInstance().LoadResource<DataAsset>("Common/1004/" + protocFileName, 1);
        return file == null ? "" : UtilFunc.DecodeText(file.Text);
    }

    /// <summary>The scripts forget what they registered for a window that is gone.</summary>
    public void RemoveAllLuaNetMsgEvent(GComponent panel) => luaNetEventRemoveAction?.Invoke(panel);

    /// <param name="connectName">Where the message came from; "Net.OnAck" is not told.</param>
    public void OnLuaNetAction(ProtocolStruct ps, string connectName)
    {
        int id = (int)ps.protoId;
        if (registeredCmds.Contains(id))
            luaNetAction?.Invoke(id, ps.Body.ToArray());
    }
}
