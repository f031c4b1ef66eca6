namespace Game;

/// <summary>When a notice is shown.</summary>
[ForScripts]
public enum NoticeType
{
    commonNotice,

    /// <summary>With an image, before the player enters the game.</summary>
    patFaceNotice,

    forcedUpdateNotice,
}

/// <summary>A notice to the players.</summary>
[ForScripts]
public sealed class PlatformNoticeData
{
    public int noticeId { get; set; }

    public string? appId { get; set; }

    public string? appNoticeId { get; set; }

    public int status { get; set; }

    public int startTime { get; set; }

    public int endTime { get; set; }

    public int updateTime { get; set; }

    public string? areaList { get; set; }

    public string? extraJson { get; set; }

    public PlatformNoticeExtraData? extraInfo { get; set; }

    public List<PlatformNoticePictureInfo>? pictureList { get; set; }

    public List<PlatformNoticeContentInfo>? contentInfos { get; set; }
}

/// <summary>The notices of one response.</summary>
[ForScripts]
public sealed class PlatformNoticeDataList
{
    public string? seqID { get; set; }

    public List<PlatformNoticeData>? platformNoticeDataList { get; set; }
}

/// <summary>How often a notice is shown, and what opens when it is clicked.</summary>
[ForScripts]
public sealed class PlatformNoticeExtraData
{
    public string? notice_type { get; set; }

    public string? notice_seq { get; set; }

    public string? notice_group { get; set; }

    public string? notice_frequency { get; set; }

    public string? notice_skiptype { get; set; }

    public string? notice_skipid { get; set; }

    public string? notice_ID { get; set; }
}

/// <summary>An image of a notice.</summary>
[ForScripts]
public sealed class PlatformNoticePictureInfo
{
    public string? picUrl { get; set; }

    public string? picHash { get; set; }

    public string? picRedirectUrl { get; set; }

    public string? extraData { get; set; }
}

/// <summary>A notice's text in one language.</summary>
[ForScripts]
public sealed class PlatformNoticeContentInfo
{
    public int contentId { get; set; }

    public string? appContentId { get; set; }

    public string? title { get; set; }

    public string? content { get; set; }

    public string? langType { get; set; }

    public int updateTime { get; set; }

    public string? extraData { get; set; }

    public List<PlatformNoticePictureInfo>? pictureInfos { get; set; }
}
