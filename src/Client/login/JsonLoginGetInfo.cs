using Tovrin;

namespace Game;

/// <summary>The login service's response to a login.</summary>
[ForScripts]
public sealed class JsonLoginGetInfo
{
    public JsonLobbyData? data { get; set; }

    public int result_code { get; set; }

    public string? result_message { get; set; }
}

/// <summary>The data for connecting to the lobby.</summary>
[ForScripts]
public sealed class JsonLobbyData
{
    public string? Token { get; set; }

    public string? Accountid { get; set; }

    public JsonLobbyInfo[]? Lobbies { get; set; }

    public int partition { get; set; }
}

/// <summary>The address of a lobby.</summary>
[ForScripts]
public sealed class JsonLobbyInfo
{
    public int Id { get; set; }

    public string? Ip { get; set; }

    public string? Name { get; set; }

    public int Port { get; set; }

    public string? Url { get; set; }
}

/// <summary>Why and until when an account is banned.</summary>
[ForScripts]
public sealed class JsonLoginErrorGetInfo
{
    public long ErrorCode { get; set; }

    public KeyData[]? Data { get; set; }
}
