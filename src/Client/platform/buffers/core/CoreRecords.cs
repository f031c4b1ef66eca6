namespace Game;

/// <summary>Identifies the game to the platform's core library.</summary>
[NotReplaceable]
public sealed class InitializeInfo(long gameId = 0, string? gameKey = null) : KyrostBufferBase
{
    public string? PluginName;
    public long GameId = gameId;
    public string? GameKey = gameKey;

    public static InitializeInfo OfThisGame => new(VersionInfo.ZephyxGameId, AppContext.GetData("PlatformGameKey") as string);

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref PluginName);
        buffer.Serialize(ref GameId);
        buffer.Serialize(ref GameKey);
    }
}

/// <summary>The purpose of a token.</summary>
public enum TokenType
{
    None,
    Access,
    Refresh,
    Pay,
    Pf,
    PfKey,
}

/// <summary>Proves the player's identity.</summary>
[NotReplaceable]
public sealed class Token : KyrostBufferBase
{
    public TokenType Type;
    public string? Value;
    public long Expire;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.SerializeEnum(ref Type);
        buffer.Serialize(ref Value);
        buffer.Serialize(ref Expire);
    }
}

/// <summary>The player's account.</summary>
[NotReplaceable]
public sealed class UserInfo(int channelId = 0, string? openId = null) : KyrostBufferBase
{
    public int ChannelID = channelId;
    public string? OpenID = openId;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref ChannelID);
        buffer.Serialize(ref OpenID);
    }
}

/// <summary>The player's position in the queue for a full server.</summary>
[NotReplaceable]
public sealed class WaitingInfo : KyrostBufferBase
{
    public uint Position;
    public uint QueueLen;
    public uint EstimateTime;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref Position);
        buffer.Serialize(ref QueueLen);
        buffer.Serialize(ref EstimateTime);
    }
}

[NotReplaceable]
public sealed class StringList(List<string> list) : KyrostBufferBase
{
    public StringList() : this([]) { }

    public List<string> Slist { get; } = list;

    protected internal override void Serialize(KyrostBuffer buffer) => buffer.Serialize(Slist);
}

/// <summary>The id of an action. Actions with parameters are derived from this class.</summary>
[NotReplaceable]
public class ActionBufferBase : KyrostBufferBase
{
    public int action;

    protected internal override void Serialize(KyrostBuffer buffer) => buffer.Serialize(ref action);
}
