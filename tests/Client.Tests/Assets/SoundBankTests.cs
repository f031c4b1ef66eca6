/*
 * Checks the loading of sound banks with a recorder in place of the real sound system.
 * Recorder.Heard runs a function when a method is called, Recorder.Answers sets what it returns,
 * and Recorder.Take returns the calls since the last Take and forgets them. Both tests begin with
 * Start, which loads the event list and starts the game.
 */
using Engine;

namespace Game.Tests;

public sealed class SoundBankTests
{
    /// <summary>
    /// The event "/b" is in two banks, and the first one keeps it. The bank "none" has an empty
    /// list, which is valid, but "damaged" has no list and causes the one expected error.
    /// </summary>
    const string Events = """
        { "SoundEventDatas": [
          { "bankName": "one", "soundEventsName": ["/a", "/b"] },
          { "bankName": "none", "soundEventsName": [] },
          { "bankName": "two", "soundEventsName": ["/b", "/c"] },
          { "bankName": "damaged" }] }
        """;

    [Fact]
    public void BanksLoadOneAFrameTheLastFirst() => FreshClient.Run(static () =>
    {
        Start();
        var banks = new SoundBankManager();
        banks.AddEventListener("event_complete", _ => Recorder.Calls.Add("complete"));
        Recorder.Heard["ISoundManager.LoadSoundBank"] = values => Recorder.Calls.Add((string)values[0]!);
        foreach (string name in new[] { "A", "B", "C", "D" })
            banks.addBank(name);
        banks.StartLoad();
        // StartLoad itself loads no bank; that begins with the next frame.
        Assert.Equal("", Recorder.Take());
        Assert.Equal([("/a", "one"), ("/b", "one"), ("/c", "two")], banks.EventsOfBank.Select(item => (item.Key, item.Value)));
        Assert.Contains("没有正确加载音效bank的json文件", Assert.Single(Headless.Errors));
        // One entry per frame: four banks, the end of loading, the initialization, and then
        // nothing more.
        string[] frames =
        [
            "ISoundManager.LoadSoundBank D", "ISoundManager.LoadSoundBank C", "ISoundManager.LoadSoundBank B",
            "ISoundManager.LoadSoundBank A", "complete ISoundManager.GetGameSoundBankVCAs", "ISoundManager.Init", "",
        ];
        foreach (string calls in frames)
        {
            Headless.Frame(0.03);
            Assert.Equal(calls, Recorder.Take().Replace("IPlatformManager.PostFrameTimeInSession", "").Trim());
        }
    });

    [Fact]
    public void ABankStaysAsLongAsSomebodyHoldsIt() => FreshClient.Run(static () =>
    {
        Start();
        var loaded = new List<byte>();
        // The first byte tells the files apart: 1 is the packaged bank, 2 the one in the
        // persistent folder, which is preferred.
        Recorder.Heard["ISoundBanks.Load"] = values => loaded.Add(((byte[])values[1]!)[0]);
        Recorder.Answers["ISoundBanks.Load"] = () => true;
        AssetFolders.PutFile(Folders.Packaged, "Fmod/Steps.bank", [1]);
        AssetFolders.PutFile(Folders.Persistent, "Fmod/Steps.bank", [2]);
        var first = SoundBank.New("Steps");
        var second = SoundBank.New("Steps");
        Assert.Equal([2], loaded);
        SoundBank.Delete(first);
        // Only the load from the beginning is recorded, so the second New loaded nothing and the
        // first Delete unloaded nothing.
        Assert.Equal("ISoundBanks.Load", Recorder.Take());
        SoundBank.Delete(second);
        Assert.Equal("ISoundBanks.Unload", Recorder.Take());
        // A bank without a file is never loaded, so deleting it must not unload anything.
        SoundBank.Delete(SoundBank.New("Gone"));
        Assert.Equal("", Recorder.Take());
        Assert.Contains("Fmod/Gone", Assert.Single(Headless.Errors));
    });

    static void Start()
    {
        AssetFolders.Start(("common/1003:common/1003/config/sounds.bytes", Events));
        GCore.Instance!.GCoreStart(new GameApp(Recorder.Of<IGameParts>()));
        Headless.Frame(0.03);
        Recorder.Answers["IFairyUtils.Paused"] = () => true;
        // Drops the calls made during the start, so that tests see only their own.
        Recorder.Take();
    }
}
