namespace Game;

/// <summary>Downloads the notices that are shown around the login.</summary>
[ForScripts]
public interface INoticeModule : IPlatformModule
{
    /// <summary>Requests the notices. When they have arrived, <see cref="GetAssignTypeNotices"/> returns them.</summary>
    void NoticeReport(string noticeGroup, string language, int region, string regionStr, string partition, string extraJson);

    List<PlatformNoticeData> GetAssignTypeNotices(NoticeType noticeType);

    /// <summary>The address of the platform's own image, if it has one. Notices have their own images.</summary>
    string GetFaceImgUrl();
}

public sealed class EmptyNoticeModule : EmptyModule<EmptyNoticeModule>, INoticeModule
{
    public void NoticeReport(
        string noticeGroup, string language, int region, string regionStr, string partition, string extraJson) { }

    public List<PlatformNoticeData> GetAssignTypeNotices(NoticeType noticeType) => [];

    public string GetFaceImgUrl() => "";
}
