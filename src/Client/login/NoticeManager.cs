using System.Globalization;

namespace Game;

/// <summary>The notices with images that are shown to the player, one after the other.</summary>
[ForScripts]
public sealed class NoticeManager : Singleton<NoticeManager>
{
    /// <summary>The id of notices that the game has created itself.</summary>
    const int LocalNotice = 9999;

    /// <summary>Whether the platform has responded to the latest request for notices.</summary>
    public bool m_bNoticeIsGet { get; set; }

    public List<PlatformNoticeData> mFaceNoticeList { get; } = [];

    /// <summary>Replaces all notices with those from the platform.</summary>
    public void InitFaceNoticeList()
    {
        mFaceNoticeList.Clear();
        mFaceNoticeList.AddRange(PlatformManager.Instance.LoadNoticeData(NoticeType.patFaceNotice));
    }

    /// <summary>Adds a notice about a gift after all others.</summary>
    /// <param name="times">How often the notice is shown.</param>
    public void AddLocalFaceNoticeList(int gift, string picture, string title, string subtitle, int times, int priority) =>
        mFaceNoticeList.Add(new PlatformNoticeData
        {
            noticeId = LocalNotice,
            appId = "",
            appNoticeId = "",
            areaList = "",
            extraJson = "",
            extraInfo = new PlatformNoticeExtraData
            {
                notice_type = "2",
                notice_seq = Text(priority),
                notice_group = "1",
                notice_frequency = Text(times),
                notice_skiptype = "ShopMall",
                notice_skipid = Text(gift),
                notice_ID = Text(LocalNotice),
            },
            pictureList =
            [
                new PlatformNoticePictureInfo { picUrl = picture, picHash = picture, picRedirectUrl = "", extraData = "" },
            ],
            contentInfos =
            [
                new PlatformNoticeContentInfo
                {
                    title = title,
                    content = subtitle,
                    appContentId = "",
                    langType = "",
                    extraData = "",
                    pictureInfos = [],
                },
            ],
        });

    /// <summary>Removes and returns the next notice; null if there is none.</summary>
    public PlatformNoticeData? GetFaceNoticeData()
    {
        var next = mFaceNoticeList.FirstOrDefault();
        RemoveFaceNoticeData();
        return next;
    }

    public void RemoveFaceNoticeData()
    {
        if (mFaceNoticeList.Count > 0)
            mFaceNoticeList.RemoveAt(0);
    }

    /// <summary>Sorts null first, and then the latest notice.</summary>
    public int NoticeDataCompare(PlatformNoticeData? a, PlatformNoticeData? b)
    {
        if (a == null)
            return -1;
        return b == null ? 1 : b.startTime.CompareTo(a.startTime);
    }

    static string Text(int number) => number.ToString(CultureInfo.InvariantCulture);
}
