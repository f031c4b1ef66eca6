/*
 * Models a reply to a notice request as a tree that is filled from JSON. OZRIResults routes the
 * reply to its Notices kind with OZRINoticeResult as the type; below it stand the notices, and
 * each notice holds its pictures and its texts by language. A text can hold pictures of its own as
 * well. The lists and texts are nullable, so readers must check each level before going deeper.
 */
namespace Game;

/// <summary>The requested notices.</summary>
[NotReplaceable]
public sealed class OZRINoticeResult : OZRIBaseResult
{
    [JsonProp("notice_list")]
    public List<OZRINoticeInfo>? NoticeInfoList { get; set; }

    [JsonProp("seq")]
    public string? SeqID { get; set; }
}

/// <summary>A notice as the platform sends it.</summary>
[NotReplaceable]
public sealed class OZRINoticeInfo : JsonSerializable
{
    [JsonProp("id")]
    public int NoticeId { get; set; }

    [JsonProp("app_id")]
    public string? AppId { get; set; }

    [JsonProp("app_notice_id")]
    public string? AppNoticeId { get; set; }

    [JsonProp("status")]
    public int Status { get; set; }

    /// <summary>
    /// An int, like the other times here, so its largest value is 2147483647; a count of
    /// milliseconds since 1970 wouldn't fit.
    /// </summary>
    [JsonProp("start_time")]
    public int StartTime { get; set; }

    [JsonProp("end_time")]
    public int EndTime { get; set; }

    [JsonProp("update_time")]
    public int UpdateTime { get; set; }

    /// <summary>
    /// A single text despite its name, unlike the picture and content lists, which are read as JSON
    /// arrays.
    /// </summary>
    [JsonProp("area_list")]
    public string? AreaList { get; set; }

    [JsonProp("picture_list")]
    public List<OZRINoticePicture>? PictureList { get; set; }

    [JsonProp("content_list")]
    public List<OZRINoticeContent>? ContentList { get; set; }

    [JsonProp("extra_data")]
    public string? ExtraData { get; set; }
}

/// <summary>The text of a notice in one language.</summary>
[NotReplaceable]
public sealed class OZRINoticeContent : JsonSerializable
{
    [JsonProp("id")]
    public int ContentId { get; set; }

    [JsonProp("app_content_id")]
    public string? AppContentId { get; set; }

    [JsonProp("title")]
    public string? Title { get; set; }

    [JsonProp("content")]
    public string? Content { get; set; }

    [JsonProp("language")]
    public string? Language { get; set; }

    [JsonProp("update_time")]
    public int UpdateTime { get; set; }

    [JsonProp("extra_data")]
    public string? ExtraData { get; set; }

    /// <summary>
    /// Separate from the PictureList of the notice; nothing here merges the two.
    /// </summary>
    [JsonProp("picture_list")]
    public List<OZRINoticePicture>? PictureList { get; set; }
}

/// <summary>An image of a notice.</summary>
[NotReplaceable]
public sealed class OZRINoticePicture : JsonSerializable
{
    [JsonProp("url")]
    public string? Url { get; set; }

    [JsonProp("hash")]
    public string? Hash { get; set; }

    [JsonProp("redirect_url")]
    public string? RedirectUrl { get; set; }

    [JsonProp("extra_data")]
    public string? ExtraData { get; set; }
}
