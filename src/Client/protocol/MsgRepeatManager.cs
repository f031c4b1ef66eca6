using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>Requests to the game server that are to be sent once more when scripts say so, one of each kind.</summary>
[ForScripts]
public sealed class MsgRepeatManager : Dispatcher, ILogout
{
    readonly OrderedDictionary<ClientMessageID, IMessage> CacheRepearMsg = [];

    public void AddRepeatMsg(ClientMessageID id, IMessage message) => CacheRepearMsg[id] = message;

    /// <summary>The server has answered it.</summary>
    public void RemoveRepeatMsg(ClientMessageID id) => CacheRepearMsg.Remove(id);

    public void OnLogoutClean() => CacheRepearMsg.Clear();

    /// <summary>What can't be sent now waits for the next time.</summary>
    public void InvokeRepeatMsg()
    {
        Log.Info($"Sending {CacheRepearMsg.Count} requests again");
        foreach (var (id, message) in CacheRepearMsg.ToArray())
        {
            Log.Info($"Sending again {id}");
            if (GNetUtil.SendNetMessage((uint)id, message, GGameTcpConnect.Name))
                CacheRepearMsg.Remove(id);
        }
    }
}
