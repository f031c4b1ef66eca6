/*
 * Holds the platform's answers about logins, accounts and identity tokens. JsonSerializable fills
 * the records by reflection, matching each JsonProp key exactly, including its case. A key that is
 * absent leaves the property at its default, so a 0 can also mean that nothing was sent.
 */
namespace Game;

/// <summary>The result of a login.</summary>
[NotReplaceable]
public sealed class OZRIAuthResult : OZRIBaseResult
{
    [JsonProp("openid")]
    public string? OpenId { get; set; }

    [JsonProp("token")]
    public string? Token { get; set; }

    /// <summary>
    /// Accepts a number or a numeric text. A JSON null can't be converted to a long and makes the
    /// whole read fail with a FormatException.
    /// </summary>
    [JsonProp("token_expire_time")]
    public long TokenExpire { get; set; }

    [JsonProp("first_login")]
    public int FirstLogin { get; set; }

    [JsonProp("reg_channel_dis")]
    public string? RegChannelDis { get; set; }

    [JsonProp("user_name")]
    public string? UserName { get; set; }

    [JsonProp("gender")]
    public int Gender { get; set; }

    [JsonProp("birthday")]
    public string? Birthdate { get; set; }

    [JsonProp("picture_url")]
    public string? PictureUrl { get; set; }

    [JsonProp("pf")]
    public string? Pf { get; set; }

    [JsonProp("pf_key")]
    public string? PfKey { get; set; }

    /// <summary>
    /// The number 1 and the text "true" both give true, but the text "1" can't be converted and
    /// fails the read.
    /// </summary>
    [JsonProp("need_name_auth")]
    public bool NeedRealNameAuth { get; set; }

    [JsonProp("channelid")]
    public int ChannelID { get; set; }

    [JsonProp("channel")]
    public string? Channel { get; set; }

    [JsonProp("channel_info")]
    public string? ChannelInfo { get; set; }

    /// <summary>
    /// Expects a text. A JSON array under this key would throw instead of being read.
    /// </summary>
    [JsonProp("bind_list")]
    public string? BindList { get; set; }
}

/// <summary>The result of an operation with an account of the platform.</summary>
[NotReplaceable]
public sealed class OZRIAccountResult : OZRIBaseResult
{
    /// <summary>
    /// The key is spelled channelID here but channelid in OZRIAuthResult, and the lookup
    /// distinguishes the two.
    /// </summary>
    [JsonProp("channelID")]
    public int ChannelID { get; set; }

    [JsonProp("channel")]
    public string? Channel { get; set; }

    [JsonProp("seq")]
    public string? SeqID { get; set; }

    [JsonProp("user_name")]
    public string? Username { get; set; }

    [JsonProp("uid")]
    public string? Uid { get; set; }

    [JsonProp("token")]
    public string? Token { get; set; }

    /// <summary>
    /// Kept as text, so a number such as 3600 arrives as "3600".
    /// </summary>
    [JsonProp("expire")]
    public string? Expiretime { get; set; }

    [JsonProp("is_register")]
    public int IsRegister { get; set; }

    [JsonProp("isset_pwd")]
    public int IsSetPassword { get; set; }

    [JsonProp("is_receive_email")]
    public int IsReceiveEmail { get; set; }

    [JsonProp("expire_time")]
    public int VerifyCodeExpireTime { get; set; }

    [JsonProp("can_bind")]
    public int CanBind { get; set; }
}

/// <summary>A token that proves the player's identity to other services.</summary>
[NotReplaceable]
public sealed class OZRIIDTokenResult : OZRIBaseResult
{
    [JsonProp("idtoken")]
    public string? IdToken { get; set; }
}
