namespace Game;

/// <summary>The addresses of a host.</summary>
[NotReplaceable]
public sealed class OZRIDNSResult : OZRIBaseResult
{
    [JsonProp("v4")]
    public string? V4 { get; set; }

    [JsonProp("v6")]
    public string? V6 { get; set; }

    [JsonProp("host")]
    public string? Host { get; set; }
}

/// <summary>The location of the player's network.</summary>
[NotReplaceable]
public sealed class OZRILBSIPInfoResult : OZRIBaseResult
{
    [JsonProp("region")]
    public string? Region { get; set; }

    /// <summary>The country in two letters.</summary>
    [JsonProp("alpha2")]
    public string? Alpha2 { get; set; }

    [JsonProp("timestamp")]
    public int Timestamp { get; set; }
}

/// <summary>A part of the platform's directory.</summary>
[NotReplaceable]
public sealed class OZRIDirTreeResult : OZRIBaseResult
{
    [JsonProp("tree_id")]
    public int TreeId { get; set; }

    [JsonProp("node_id")]
    public int NodeId { get; set; }

    [JsonProp("tree_info")]
    public string? TreeInfo { get; set; }

    [JsonProp("role_info")]
    public string? RoleInfo { get; set; }
}
