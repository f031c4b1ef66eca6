/*
 * Checks that the manager loads queued sound banks one per frame, and that a bank stays loaded
 * while something refers to it. Start puts a list of events into the asset folders, starts the
 * client and discards the errors of the start, so tests see only the errors they cause. The banks
 * of the first test don't exist, so each attempt to load one shows up as exactly one error.
 */
using Engine;
using Engine.Audio;

namespace Game.Tests;

public sealed class SoundBankTests
{
    /// <summary>
    /// The event "/b" is in two banks, and the first one keeps it. The empty bank and the null
    /// entry must not prevent the others from being read.
    /// </summary>
    const string Events = """
        { "SoundEventDatas": [
          { "bankName": "one", "soundEventsName": ["/a", "/b"] },
          { "bankName": "none", "soundEventsName": [] },
          { "bankName": "two", "soundEventsName": ["/b", "/c"] },
          null] }
        """;

    [Fact]
    public void SoundBanks_AreLoadedOnePerFrame() => FreshClient.Run(static () =>
    {
        Start();
        var banks = new SoundBankManager();
        int complete = 0;
        banks.AddEventListener("event_complete", _ => complete++);
        foreach (string name in new[] { "A", "B", "C" })
            banks.addBank(name);
        banks.StartLoad();
        Assert.Equal([("/a", "one"), ("/b", "one"), ("/c", "two")], banks.EventsOfBank.Select(item => (item.Key, item.Value)));

        // "The JSON file of the sound banks is invalid"
        Assert.Contains("没有正确加载音效bank的json文件", Assert.Single(Headless.Errors));

        // The bank that was added last is loaded first.
        foreach (string name in new[] { "C", "B", "A" })
        {
            Headless.Frame(0.03);
            Assert.Equal($"There is no sound bank Fmod/{name}", Assert.Single(Headless.Errors));
            Assert.Equal(0, complete);
        }
        // Completion is only reported in the frame after the last bank, even though none could be
        // loaded.
        Headless.Frame(0.03);
        Assert.Equal(1, complete);
    });

    [Fact]
    public void SoundBank_StaysLoadedUntilItsLastReference() => FreshClient.Run(static () =>
    {
        Start();
        AssetFolders.PutFile(Folders.Packaged, "Fmod/Steps.bank", Bank("event:/old"));
        AssetFolders.PutFile(Folders.Persistent, "Fmod/Steps.bank", Bank("event:/new"));
        var first = SoundBank.New("Steps");
        var second = SoundBank.New("Steps");
        // The file in the persistent folder replaces the packaged one, so only its event exists.
        Assert.Null(Banks.Create("event:/old"));
        SoundBank.Delete(first);
        Assert.NotNull(Banks.Create("event:/new"));
        SoundBank.Delete(second);
        Assert.Null(Banks.Create("event:/new"));
        Assert.Empty(Headless.Errors);
        SoundBank.Delete(SoundBank.New("Gone"));
        Assert.Contains("Fmod/Gone", Assert.Single(Headless.Errors));

        static byte[] Bank(string path) => BankFile.Write(
            new BankText { Events = [new() { Paths = [path], Clips = ["step"], Group = "vca:/steps" }] },
            [KeyValuePair.Create("step", new byte[1])]);
    });

    /// <summary>Ignores the errors about missing banks at the start.</summary>
    static void Start()
    {
        AssetFolders.Start(("common/1003:common/1003/config/sounds.bytes", Events));
        GCore.Instance!.GCoreStart(Headless.WithoutWindows());
        for (int i = 0; i < 8; i++)
            Headless.Frame(0.03);
        // Reading the property empties the list of errors.
        _ = Headless.Errors;
    }
}
