namespace Game;

/// <summary>How something that the platform was asked for has gone.</summary>
[ForScripts]
[NotReplaceable]
public class OZRIBaseResult : JsonSerializable
{
    [JsonProp("method_id")]
    public int MethodId { get; set; }

    /// <summary>One of <see cref="OZRIErrorCode"/>.</summary>
    [JsonProp("ret_code")]
    public int RetCode { get; set; }

    [JsonProp("ret_msg")]
    public string? RetMsg { get; set; }

    /// <summary>What the service behind the platform says of it.</summary>
    [JsonProp("ret")]
    public int ThirdCode { get; set; }

    [JsonProp("msg")]
    public string? ThirdMsg { get; set; }

    [JsonProp("extra_json")]
    public string? ExtraJson { get; set; }
}
