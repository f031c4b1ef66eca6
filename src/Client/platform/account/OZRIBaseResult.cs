namespace Game;

/// <summary>The result of a request to the platform.</summary>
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

    /// <summary>The error code of the service behind the platform.</summary>
    [JsonProp("ret")]
    public int ThirdCode { get; set; }

    [JsonProp("msg")]
    public string? ThirdMsg { get; set; }

    [JsonProp("extra_json")]
    public string? ExtraJson { get; set; }
}
