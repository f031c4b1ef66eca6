namespace Game;

/// <summary>How a call to the platform went.</summary>
[ForScripts]
public class PlatformBaseData
{
    public int retCode { get; set; }

    public string? retMsg { get; set; }

    public string? extraJson { get; set; }
}

/// <summary>Another channel through which an account can be had, as <see cref="PlatformLoginData.bindList"/> has them.</summary>
[ForScripts]
public sealed class PlatformLoginBindListData
{
    public int channelid { get; set; }

    public string? user_name { get; set; }

    public string? picture_url { get; set; }
}

/// <summary>Somebody who has logged in on a platform.</summary>
[ForScripts]
public sealed class PlatformLoginData : PlatformBaseData
{
    public string? openID { get; set; }

    public string? token { get; set; }

    public long tokenExpire { get; set; }

    public string? username { get; set; }

    public string? pf { get; set; }

    public string? pfKey { get; set; }

    /// <summary>The login channel's number in decimal.</summary>
    public string? channelID { get; set; }

    public string? channel { get; set; }

    public string? confirmCode { get; set; }

    /// <summary>The other channels of the same account, as JSON.</summary>
    public string? bindList { get; set; }

    public string? picUrl { get; set; }
}
