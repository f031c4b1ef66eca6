using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>Stores requests to the game server, one of each type, to send them again when scripts request it.</summary>
[ForScripts]
public sealed class MsgRepeatManager : Dispatcher, ILogout
{
    readonly OrderedDictionary<ClientMessageID, IMessage> messagesToRepeat = [];

    public void AddRepeatMsg(ClientMessageID id, IMessage message) => messagesToRepeat[id] = message;

    /// <summary>Call this when the server has responded.</summary>
    public void RemoveRepeatMsg(ClientMessageID id) => messagesToRepeat.Remove(id);

    public void OnLogoutClean() => messagesToRepeat.Clear();

    /// <summary>Sends all stored requests. Those that can't be sent stay stored.</summary>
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
