/*
 * Requests notices from the platform and keeps them in three lists, one for each type. The answer
 * to NoticeReport arrives later in OnNoticeResultEvent, which refills the lists through
 * ConvertToNoticeData and then raises KELB_NOTICEDATA_BACK. Listeners of that event fetch the
 * lists with GetAssignTypeNotices. The type comes from the JSON in a notice's extra data, so
 * ReadExtra decides whether a notice can be stored at all.
 */
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>Stores the platform's notices by type, until the next ones arrive.</summary>
[ForScripts]
public sealed class OzriNoticeModule : OzriModule<OzriNoticeModule>, INoticeModule
{
    /// <summary>The notices by type. The platform's types start at 1.</summary>
    readonly List<PlatformNoticeData>[] notices = [[], [], []];

    public override void Init() => OZRIResults.Notices.Add(OnNoticeResultEvent);

    public override void Dispose() => OZRIResults.Notices.Remove(OnNoticeResultEvent);

    public void NoticeReport(
        string noticeGroup, string language, int region, string regionStr, string partition, string extraJson)
    {
        // This only sends the request, so the log line below says nothing about the answer.
        OZRIAPI.Adapter.RequestNoticeData(regionStr, language, extraJson);
        GLogFile.LogFile("OZRI OzriNoticeModule NoticeReport success language = {0}, regionStr ={1}\r\n", language, regionStr);
    }

    /// <summary>
    /// The value of noticeType is used as an index from 0 to 2; others give a new empty list.
    /// Otherwise the stored list itself is returned, so the next result changes it in the caller's
    /// hands. Copy it to keep the notices.
    /// </summary>
    public List<PlatformNoticeData> GetAssignTypeNotices(NoticeType noticeType) =>
        notices.ElementAtOrDefault((int)noticeType) ?? [];

    public string GetFaceImgUrl() => "";

    public void OnNoticeResultEvent(OZRINoticeResult result)
    {
        ConvertToNoticeData(result);
        // Raised after the lists are filled, so that listeners read the new notices. The return
        // code is only logged: a failed result raises the event as well.
        GameEvents.KELB_NOTICEDATA_BACK.Raise();
        GLogFile.LogFile(
            "OzriNoticeModule：OnNoticeResultEvent noticeRet RetCode = {0}, commonNotice Num = {1}, patFaceNotice Num = {2}, "
            + "forcedUpdateNotice Num = {3}\r\n", result.RetCode, notices[0].Count, notices[1].Count, notices[2].Count);
    }

    /// <summary>
    /// Empties the lists first, so notices of earlier results don't pile up. A result without a
    /// list leaves them empty.
    /// </summary>
    public void ConvertToNoticeData(OZRINoticeResult result)
    {
        foreach (var list in notices)
            list.Clear();
        foreach (var info in result.NoticeInfoList ?? [])
        {
            // Notices whose extra data is missing, unreadable or without a type are dropped here
            // without a further log entry.
            if (Convert(info) is { extraInfo.notice_type: { } type } notice)
            {
                // The platform's type "1" goes to index 0 and "3" to index 2, as '3' - '1' is 2.
                // Comparing the whole text first keeps the index in range and stops a type such as
                // "12" from landing in the first list.
                if (type is "1" or "2" or "3")
                    notices[type[0] - '1'].Add(notice);
                else
                    GLogFile.LogFile("019 - ConvertToNoticeData default Notice item Error\r\n");
            }
        }
    }

    /// <summary>
    /// Missing texts become "" and missing lists become empty, so readers needn't check them for
    /// null. extraInfo is the exception: its null means that the notice has no usable extra data.
    /// </summary>
    static PlatformNoticeData Convert(OZRINoticeInfo info) => new()
    {
        noticeId = info.NoticeId,
        appId = info.AppId ?? "",
        appNoticeId = info.AppNoticeId ?? "",
        status = info.Status,
        startTime = info.StartTime,
        endTime = info.EndTime,
        updateTime = info.UpdateTime,
        areaList = info.AreaList ?? "",
        extraJson = info.ExtraData ?? "",
        extraInfo = ReadExtra(info),
        pictureList = Convert(info.PictureList),
        contentInfos =
        [
            .. (info.ContentList ?? []).Select(content => new PlatformNoticeContentInfo
            {
                contentId = content.ContentId,
                appContentId = content.AppContentId ?? "",
                title = content.Title ?? "",
                content = content.Content ?? "",
                langType = content.Language ?? "",
                updateTime = content.UpdateTime,
                extraData = content.ExtraData ?? "",
                pictureInfos = Convert(content.PictureList),
            }),
        ],
    };

    static List<PlatformNoticePictureInfo> Convert(List<OZRINoticePicture>? pictures) =>
    [
        .. (pictures ?? []).Select(picture => new PlatformNoticePictureInfo
        {
            picUrl = picture.Url ?? "",
            picHash = picture.Hash ?? "",
            picRedirectUrl = picture.RedirectUrl ?? "",
            extraData = picture.ExtraData ?? "",
        }),
    ];

    /// <summary>Notices without valid extra data aren't shown.</summary>
    static PlatformNoticeExtraData? ReadExtra(OZRINoticeInfo info)
    {
        // An empty text isn't valid JSON, so it would otherwise cause a warning for each notice
        // without extra data.
        if (string.IsNullOrEmpty(info.ExtraData))
            return null;
        try
        {
            // Some services write numbers instead of texts.
            var values = Json.Read<Dictionary<string, JsonElement>>(info.ExtraData) ?? [];
            return new PlatformNoticeExtraData
            {
                notice_type = Text("notice_type"),
                notice_seq = Text("notice_seq"),
                notice_group = Text("notice_group"),
                notice_frequency = Text("notice_frequency"),
                notice_skiptype = Text("notice_skiptype"),
                notice_skipid = Text("notice_skipid"),
                notice_ID = Text("notice_ID"),
            };

            // Both 2 and "2" give "2". A missing name and a JSON null give null; without the
            // check, a JSON null would become "" and count as an unknown type instead of none.
            string? Text(string name) => values.TryGetValue(name, out var value) && value.ValueKind != JsonValueKind.Null ? value.ToString() : null;
        }
        catch (JsonException e)
        {
            // Caught for each notice separately, so one broken notice doesn't cost the player the
            // others.
            Log.Warning($"Notice {info.NoticeId} isn't shown, because its extra data can't be read: {e.Message}");
            return null;
        }
    }
}
