using Tovrin;

namespace Game.Tests;

/// <summary>The smallest handler family: asks for the time and hears it.</summary>
sealed class TimeFamily : GProtocol
{
    public TimeFamily()
    {
        SendProtocol.RegisterCmd((uint)ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser);
        SendProtocol.RegisterCmd((uint)ServerMessageID.ServerTimeDelay, Server_Time_Delay.Parser);
    }

    /// <summary>Every time that was heard, in order.</summary>
    public List<long> Heard { get; } = [];

    /// <summary>Runs for each message.</summary>
    public Action? Reaction { get; set; }

    public override bool DealProtocol(ProtocolStruct frame)
    {
        if (frame.protoId != (uint)ServerMessageID.ServerTimeDelay)
            return false;
        var message = ProtocolStructToProtoBuf<Server_Time_Delay>(frame)!;
        Heard.Add(message.Timestamp);
        Reaction?.Invoke();
        return true;
    }
}
