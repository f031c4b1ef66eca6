namespace Game;

/// <summary>The result of a call to the platform.</summary>
[ForScripts]
public class PlatformBaseData
{
    /// <summary>One of <see cref="OZRIErrorCode"/>.</summary>
    public int retCode { get; set; }

    public string? retMsg { get; set; }

    public string? extraJson { get; set; }
}

/// <summary>Another login channel of the same account, as listed in <see cref="PlatformLoginData.bindList"/>.</summary>
[ForScripts]
public sealed class PlatformLoginBindListData
{
    public int channelid { get; set; }

    public string? user_name { get; set; }

    public string? picture_url { get; set; }
}

/// <summary>The account with which the player has logged in on the platform.</summary>
[ForScripts]
public sealed class PlatformLoginData : PlatformBaseData
{
    public string? openID { get; set; }

    public string? token { get; set; }

    public long tokenExpire { get; set; }

    public string? username { get; set; }

    public string? pf { get; set; }

    public string? pfKey { get; set; }

    /// <summary>The login channel's id as a decimal number.</summary>
    public string? channelID { get; set; }

    public string? channel { get; set; }

    public string? confirmCode { get; set; }

    /// <summary>The other login channels of the same account, as JSON.</summary>
    public string? bindList { get; set; }

    public string? picUrl { get; set; }
}
