namespace Game;

/// <summary>The login service's response to a request for the servers.</summary>
[ForScripts]
public sealed class JsonServerListGetInfo
{
    public JsonServerListData? data { get; set; }

    public int result_code { get; set; }

    public string? result_message { get; set; }
}

/// <summary>The servers, in the service's order.</summary>
[ForScripts]
public sealed class JsonServerListData
{
    public int err_code { get; set; }

    public JsonServerInfo[]? gameinfos { get; set; }
}

/// <summary>A server in the list.</summary>
[ForScripts]
public sealed class JsonServerInfo
{
    public string? name { get; set; }

    public int partition { get; set; }
}
