using Tovrin;

namespace Game.Tests;

/// <summary>The smallest protocol: it requests and receives the time.</summary>
sealed class TimeProtocol : GProtocol
{
    public TimeProtocol()
    {
        SendProtocol.RegisterCmd((uint)ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser);
        SendProtocol.RegisterCmd((uint)ServerMessageID.ServerTimeDelay, Server_Time_Delay.Parser);
    }

    /// <summary>All received times, oldest first.</summary>
    public List<long> Received { get; } = [];

    /// <summary>Called for each received time.</summary>
    public Action? Reaction { get; set; }

    public override bool DealProtocol(ProtocolStruct frame)
    {
        if (frame.protoId != (uint)ServerMessageID.ServerTimeDelay)
            return false;
        var message = ProtocolStructToProtoBuf<Server_Time_Delay>(frame)!;
        Received.Add(message.Timestamp);
        Reaction?.Invoke();
        return true;
    }
}
