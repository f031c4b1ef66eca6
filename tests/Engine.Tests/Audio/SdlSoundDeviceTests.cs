/*
 * Plays a short silent clip through SdlSoundDevice and runs frames until the sound has stopped,
 * which must also happen on a machine without sound hardware.
 */
using Engine.Audio;

namespace Engine.Tests.Audio;

public sealed class SdlSoundDeviceTests : SoundTest
{
    [Fact]
    public void SoundWithoutASoundCard_StillEnds() => Run(() =>
    {
        var bell = new EventText { Paths = ["event:/a"], Clips = ["bell.wav"], Group = "vca:/one" };
        Load(new BankText { Events = [bell] }, ("bell.wav", ConstantSound(0, seconds: 0.05f)));
        // Replaces the recording device that Run has opened. Run closes the speakers afterwards.
        Speakers.Open(new SdlSoundDevice());
        var sound = Banks.Create("event:/a")!;
        sound.Start();
        Assert.True(SpinWait.SpinUntil(
            () =>
            {
                Step();
                return sound.State == PlaybackState.Stopped;
            },
            TimeSpan.FromMinutes(2)));
        Assert.Empty(Errors);
    });
}
