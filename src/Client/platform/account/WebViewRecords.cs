namespace Game;

/// <summary>A message from a web page of the platform.</summary>
[ForScripts]
[NotReplaceable]
public sealed class OZRIWebViewResult : OZRIBaseResult
{
    [JsonProp("msg_type_")]
    public int MsgType { get; set; }

    [JsonProp("msg_json_data_")]
    public string? MsgJsonData { get; set; }

    [JsonProp("embed_progress_")]
    public float EmbedProgress { get; set; }

    [JsonProp("embed_url_")]
    public string? EmbedUrl { get; set; }
}

/// <summary>The player's profile for the customer service.</summary>
[NotReplaceable]
public sealed class OZRICustomerUserProfile : JsonSerializable
{
    [JsonProp("lang_type")]
    public string? LangType { get; set; }

    [JsonProp("sign")]
    public string? Sign { get; set; }

    [JsonProp("open_id")]
    public string? OpenId { get; set; }

    [JsonProp("game_level")]
    public string? GameLevel { get; set; }

    [JsonProp("nick_name")]
    public string? NickName { get; set; }

    [JsonProp("role_id")]
    public string? RoleId { get; set; }

    [JsonProp("area_id")]
    public string? AreaId { get; set; }

    [JsonProp("zone_id")]
    public string? ZoneId { get; set; }

    [JsonProp("game_svr_id")]
    public string? ServerId { get; set; }

    [JsonProp("region")]
    public string? Region { get; set; }

    [JsonProp("picture_url")]
    public string? PictureUrl { get; set; }

    [JsonProp("custom_param_1")]
    public string? CustomParam1 { get; set; }

    [JsonProp("custom_param_2")]
    public string? CustomParam2 { get; set; }

    [JsonProp("custom_param_3")]
    public string? CustomParam3 { get; set; }

    [JsonProp("custom_param_4")]
    public string? CustomParam4 { get; set; }

    [JsonProp("custom_param_5")]
    public string? CustomParam5 { get; set; }
}

/// <summary>A message from the customer service page.</summary>
[NotReplaceable]
public sealed class OZRICustomerResult : OZRIBaseResult
{
    [JsonProp("msg_type_")]
    public int MsgType { get; set; }
}

/// <summary>How web pages are turned on phones.</summary>
public enum OZRIWebViewOrientation
{
    Auto = 1,
    Portrait,
    Landscape,
}
