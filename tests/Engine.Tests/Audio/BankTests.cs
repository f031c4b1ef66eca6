/*
 * Checks that damaged sound banks and clips are refused with an error instead of being played.
 * Banks are built in memory with BankFile.Write, damaged, and passed to Banks.Load. Damage to the
 * structure makes loading fail, while damage to a clip shows only when its sound is played.
 */
using Engine.Audio;

namespace Engine.Tests.Audio;

public sealed class BankTests : SoundTest
{
    static readonly BankText bankText = new() { Events = [new() { Paths = ["event:/a"], Clips = ["bell.wav"], Group = "vca:/one" }] };

    [Fact]
    public void DamagedBank_IsReportedByName() => Run(() =>
    {
        byte[] file = BankFile.Write(bankText, [KeyValuePair.Create("bell.wav", ConstantSound(0.5f, seconds: 0.1f))]);
        var noPaths = new BankText { Events = [new() { Paths = null!, Clips = null! }] };
        // In order: an empty file, nonsense, two files cut short, a bank without the clip that its
        // event names, and one whose lists are null.
        byte[][] damaged =
            [[], [1, 2, 3, 4, 5], file[..40], file[..^10], BankFile.Write(bankText, []), BankFile.Write(noPaths, [])];
        foreach (byte[] bytes in damaged)
            Assert.False(Banks.Load(Bank, bytes));
        Assert.Equal(damaged.Length, Errors.Count);
        Assert.All(Errors, error => Assert.Contains($"sound bank {Bank} ", error));
        // A refused bank must not leave its events behind.
        Assert.Null(Banks.Create("event:/a"));
        Assert.True(Banks.Load(Bank, file));
        Assert.NotNull(Banks.Create("event:/a"));
        Banks.Unload(Bank);
        Assert.Null(Banks.Create("event:/a"));
    });

    [Fact]
    public void DamagedClip_IsReportedOnce() => Run(() =>
    {
        byte[] file = BankFile.Write(bankText, [KeyValuePair.Create("bell.wav", ConstantSound(0.5f, seconds: 0.1f))]);
        // The last byte belongs to the clip, so the bank itself still loads.
        file[^1]++;
        Assert.True(Banks.Load(Bank, file));
        // The second attempt must stop as well, but without another error.
        for (int i = 0; i < 2; i++)
        {
            var sound = Play("event:/a");
            Step();
            Assert.Equal(PlaybackState.Stopped, sound.State);
        }
        Assert.Contains("bell.wav", Assert.Single(Errors));
    });

    /// <summary>
    /// Several cases claim enormous sizes: the WAV chunk says it has 2,147,483,647 bytes, and the
    /// notes last or repeat far too long. They must be rejected, not computed.
    /// </summary>
    [Theory]
    [InlineData("a.wav", "RIFF")]
    [InlineData("a.wav", "RIFF\0\0\0\0WAVEfmt \xff\xff\xff\x7f")]
    [InlineData("a.ogg", "OggS, but no more")]
    [InlineData("a.ogg", "")]
    [InlineData("a.mp3", "")]
    [InlineData("a.json", "{")]
    [InlineData("a.json", "{}")]
    [InlineData("a.json", """{ "Instruments": [{ "Notes": ["C4 H4"] }] }""")]
    [InlineData("a.json", """{ "Instruments": [{ "Notes": ["C4:1e9"] }] }""")]
    [InlineData("a.json", """{ "Instruments": [{ "Notes": ["C4"], "Times": 2000000000 }] }""")]
    [InlineData("a.json", """{ "Beats": 1, "Instruments": [{ "Notes": ["C4"], "Times": 2000000000 }] }""")]
    public void InvalidSoundFile_IsRejected(string name, string text) =>
        Assert.Throws<InvalidDataException>(() => Clip.Decode(name, text.Select(letter => (byte)letter).ToArray()));
}
