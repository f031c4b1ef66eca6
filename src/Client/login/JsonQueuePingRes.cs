namespace Game;

/// <summary>The login service's answer to somebody who waits in a queue.</summary>
[ForScripts]
public sealed class JsonQueuePingRes
{
    public int result_code { get; set; }

    public string? result_message { get; set; }

    public JsonQueuePingData? data { get; set; }
}

/// <summary>A place in a queue.</summary>
[ForScripts]
public sealed class JsonQueuePingData
{
    public string? OpenId { get; set; }

    /// <summary>1: the wait is over.</summary>
    public long WaitSec { get; set; }

    public long Rank { get; set; }
}
