using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>Requests to the game server that are to be sent once more when scripts say so, one of each kind.</summary>
[ForScripts]
public sealed class MsgRepeatManager : Dispatcher, ILogout
{
    readonly OrderedDictionary<ClientMessageID, IMessage> messagesToRepeat = [];

    public void AddRepeatMsg(ClientMessageID id, IMessage message) => messagesToRepeat[id] = message;

    /// <summary>The server has answered it.</summary>
    public void RemoveRepeatMsg(ClientMessageID id) => messagesToRepeat.Remove(id);

    public void OnLogoutClean() => messagesToRepeat.Clear();

    /// <summary>What can't be sent now waits for the next time.</summary>
    public void InvokeRepeatMsg()
    {
        Log.Info($"Sending {messagesToRepeat.Count} requests again");
        foreach (var (id, message) in messagesToRepeat.ToArray())
        {
            Log.Info($"Sending again {id}");
            if (GNetUtil.SendNetMessage((uint)id, message, GGameTcpConnect.Name))
                messagesToRepeat.Remove(id);
        }
    }
}
