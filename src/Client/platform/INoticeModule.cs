namespace Game;

/// <summary>Brings the notices that are shown around the login.</summary>
[ForScripts]
public interface INoticeModule : IPlatformModule
{
    /// <summary>Asks for them; they can be had from <see cref="GetAssignTypeNotices"/> when they have come.</summary>
    void NoticeReport(string noticeGroup, string language, int region, string regionStr, string partition, string extraJson);

    List<PlatformNoticeData> GetAssignTypeNotices(NoticeType noticeType);

    /// <summary>A picture of the platform's own, if it has one; notices bring theirs.</summary>
    string GetFaceImgUrl();
}

/// <summary>There are no notices.</summary>
public sealed class EmptyNoticeModule : EmptyModule<EmptyNoticeModule>, INoticeModule
{
    public void NoticeReport(
        string noticeGroup, string language, int region, string regionStr, string partition, string extraJson) { }

    public List<PlatformNoticeData> GetAssignTypeNotices(NoticeType noticeType) => [];

    public string GetFaceImgUrl() => "";
}
