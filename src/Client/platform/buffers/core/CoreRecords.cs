namespace Game;

/// <summary>Which game the platform's core library is for.</summary>
[NotReplaceable]
public sealed class InitializeInfo(long gameId = 0, string? gameKey = null) : KyrostBufferBase
{
    public string? PluginName;
    public long GameId = gameId;
    public string? GameKey = gameKey;

    public static InitializeInfo OfThisGame => new(VersionInfo.ZephyxGameId, AppContext.GetData("PlatformGameKey") as string);

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref PluginName);
        buffer.Carry(ref GameId);
        buffer.Carry(ref GameKey);
    }
}

public enum TokenType
{
    None,
    Access,
    Refresh,
    Pay,
    Pf,
    PfKey,
}

/// <summary>Proves who the player is.</summary>
[NotReplaceable]
public sealed class Token : KyrostBufferBase
{
    public TokenType Type;
    public string? Value;
    public long Expire;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.CarryEnum(ref Type);
        buffer.Carry(ref Value);
        buffer.Carry(ref Expire);
    }
}

/// <summary>Who plays.</summary>
[NotReplaceable]
public sealed class UserInfo(int channelId = 0, string? openId = null) : KyrostBufferBase
{
    public int ChannelID = channelId;
    public string? OpenID = openId;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref ChannelID);
        buffer.Carry(ref OpenID);
    }
}

/// <summary>The player's place in the line before a full server.</summary>
[NotReplaceable]
public sealed class WaitingInfo : KyrostBufferBase
{
    public uint Position;
    public uint QueueLen;
    public uint EstimateTime;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref Position);
        buffer.Carry(ref QueueLen);
        buffer.Carry(ref EstimateTime);
    }
}

[NotReplaceable]
public sealed class StringList(List<string> list) : KyrostBufferBase
{
    public StringList() : this([]) { }

    public List<string> Slist { get; } = list;

    protected internal override void Carry(KyrostBuffer buffer) => buffer.Carry(Slist);
}

/// <summary>The number of something to do. Those that need more to know add it.</summary>
[NotReplaceable]
public class ActionBufferBase : KyrostBufferBase
{
    public int action;

    protected internal override void Carry(KyrostBuffer buffer) => buffer.Carry(ref action);
}
