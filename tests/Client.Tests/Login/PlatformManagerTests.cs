/*
 * Checks PlatformManager's answers about the device, and what it and the notices do when no
 * platform is there to answer.
 */
namespace Game.Tests;

public sealed class PlatformManagerTests
{
    [Fact]
    public void ThePlayersDeviceIsDescribed() => FreshClient.Run(static () =>
    {
        Headless.Start();
        var platform = PlatformManager.Instance;
        // Names are compared with their case: "Google" is known, but "google" gets the same "255"
        // as other unknown names.
        Assert.Equal(["GC", "GG", "255", "255"], new[] { "GameCenter", "Google", "google", "" }.Select(platform.GetGameAppId));

        Assert.Equal(156, platform.GetRegCountry());
        platform.Country = "JP";
        Assert.Equal(392, platform.GetRegCountry());
        // A code in lower case isn't recognised and gives 9999, not the 156 from before a country
        // was set.
        platform.Country = "jp";
        Assert.Equal(9999, platform.GetRegCountry());
        // Once set, the region code takes precedence over the country.
        platform.RegionCode = 81;
        Assert.Equal(81, platform.GetRegCountry());
        Assert.Equal(platform.GetDeviceId(), platform.GetDeviceId());
    });

    [Fact]
    public void WithoutAPlatformNobodyAnswers() => FreshClient.Run(static () =>
    {
        Headless.Start();
        PlatformManager.Instance.RequestQuarvInfo("3", _ => Assert.Fail("There is no directory"));
        Assert.Empty(PlatformManager.Instance.LoadNoticeData(NoticeType.patFaceNotice));
        NoticeManager.Instance.AddLocalFaceNoticeList(1, "", "", "", 1, 1);
        NoticeManager.Instance.InitFaceNoticeList();
        Assert.Null(NoticeManager.Instance.GetFaceNoticeData());
    });
}
