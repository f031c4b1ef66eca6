namespace Game;

/// <summary>The login service's response to a client that waits in a queue.</summary>
[ForScripts]
public sealed class JsonQueuePingRes
{
    public int result_code { get; set; }

    public string? result_message { get; set; }

    public JsonQueuePingData? data { get; set; }
}

/// <summary>The position in a queue.</summary>
[ForScripts]
public sealed class JsonQueuePingData
{
    public string? OpenId { get; set; }

    /// <summary>1 when the wait is over.</summary>
    public long WaitSec { get; set; }

    public long Rank { get; set; }
}
