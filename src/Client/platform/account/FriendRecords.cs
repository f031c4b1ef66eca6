/*
 * Describes what the player sends to friends and the friend lists that come back.
 * OZRIFriendReqInfo becomes JSON through ToString, which leaves out null properties, while
 * OZRIFriendResult is filled from JSON and creates an OZRIPersonInfo per list entry.
 */
namespace Game;

/// <summary>Something that the player shares or sends.</summary>
[NotReplaceable]
public sealed class OZRIFriendReqInfo : JsonSerializable
{
    /// <summary>An <see cref="OZRIFriendReqType"/>.</summary>
    [JsonProp("type")]
    public int Type { get; set; }

    [JsonProp("user")]
    public string? User { get; set; }

    [JsonProp("title")]
    public string? Title { get; set; }

    [JsonProp("description")]
    public string? Description { get; set; }

    [JsonProp("imagePath")]
    public string? ImagePath { get; set; }

    [JsonProp("thumbPath")]
    public string? ThumbPath { get; set; }

    [JsonProp("mediaPath")]
    public string? MediaPath { get; set; }

    [JsonProp("link")]
    public string? Link { get; set; }

    /// <summary>
    /// This is JSON inside a text, so it is written as an escaped string and not as a nested
    /// object.
    /// </summary>
    [JsonProp("extraJson")]
    public string? ExtraJson { get; set; }
}

/// <summary>The player's friends on another platform.</summary>
[NotReplaceable]
public sealed class OZRIFriendResult : OZRIBaseResult
{
    /// <summary>
    /// Set only while it is null, so filling the same record again keeps the first list. A value
    /// that isn't an array is ignored, and a null entry stays null in the list.
    /// </summary>
    [JsonProp("lists")]
    public List<OZRIPersonInfo>? FriendInfoList { get; set; }
}

/// <summary>A friend of the player on another platform.</summary>
[NotReplaceable]
public sealed class OZRIPersonInfo : JsonSerializable
{
    [JsonProp("openid")]
    public string? Openid { get; set; }

    [JsonProp("user_name")]
    public string? UserName { get; set; }

    [JsonProp("gender")]
    public int Gender { get; set; }

    [JsonProp("picture_url")]
    public string? PictureUrl { get; set; }

    [JsonProp("country")]
    public string? Country { get; set; }

    [JsonProp("province")]
    public string? Province { get; set; }

    [JsonProp("city")]
    public string? City { get; set; }

    [JsonProp("language")]
    public string? Language { get; set; }
}

/// <summary>The type of a shared item.</summary>
public enum OZRIFriendReqType
{
    /// <summary>
    /// The following members count up from here, to 10004 for Friend_REQ_VIDEO. Inserting one in
    /// between would shift the numbers after it.
    /// </summary>
    Friend_REQ_TEXT = 10000,
    Friend_REQ_LINK,
    Friend_REQ_IMAGE,
    Friend_REQ_INVITE,
    Friend_REQ_VIDEO,
}
