/*
 * Plays sounds through the mixer and checks what reaches the recording device. Each test loads a
 * bank made from a variant of the event "steady", starts sounds with Play or Banks.Create, and
 * moves time on with Step, whose frames last 0.01 seconds. Most clips have a constant level, so
 * the loudness heard shows directly which volumes, fades and clips took effect.
 */
using System.Numerics;
using Engine.Audio;
using Engine.Scenes;

namespace Engine.Tests.Audio;

public sealed class PlayingTests : SoundTest
{
    /// <summary>
    /// Tests change copies of this with "with". The fade-out of 0.1 seconds lasts 10 frames.
    /// </summary>
    static readonly EventText steady = new()
    {
        Paths = ["event:/a", "event:/b"],
        Clips = ["a.wav"],
        Group = "vca:/one",
        FadeOut = 0.1f,
    };

    [Fact]
    public void PlayedSound_ContainsEachSampleOnce() => Run(() =>
    {
        // The 600 values all differ, from 20 to 12000, so a lost, repeated or swapped sample would
        // show. At the mixer's own rate they needn't be resampled.
        short[] samples = [.. Enumerable.Range(1, 600).Select(i => (short)(i * 20))];
        Load(new BankText { Events = [steady] }, ("a.wav", WavFile.Write(new Clip(samples, channels: 2, Mixer.Rate))));
        var sound = Play("event:/b");
        Step(2);
        Assert.Equal(samples, Device.Heard.Take(600).Select(value => (short)MathF.Round(value * short.MaxValue)));
        Assert.All(Device.Heard.Skip(600), value => Assert.Equal(0, value));
        Assert.Equal(PlaybackState.Stopped, sound.State);
        Assert.Equal(0, Speakers.Playing);
    });

    [Fact]
    public void Volumes_AreMultipliedWhilePlaying() => Run(() =>
    {
        Load(new BankText { Events = [steady with { Volume = 0.5f }] }, ("a.wav", ConstantSound(0.8f)));
        var sound = Play("event:/a");
        Assert.Equal((0.4f, 0.4f), Hear());
        var group = Banks.Groups.Single(group => group.Path == "vca:/one");
        group.Volume = 0.5f;
        sound.Volume = 0.25f;
        // 0.8 from the clip, times 0.5 each from the event and the group, times 0.25 from the
        // sound, is 0.05.
        Assert.Equal((0.05f, 0.05f), Hear());
        // Other tests use the same group, so its volume is put back.
        group.Volume = 1;
    });

    [Fact]
    public void StoppedSound_EndsImmediatelyOrFadesOut() => Run(() =>
    {
        Load(new BankText { Events = [steady with { FadeIn = 0.1f }] }, ("a.wav", ConstantSound(0.5f)));
        var sound = Play("event:/a");
        Step(4);
        // After about 4 of the 10 frames of the fade-in, the level is a little under half of 0.5.
        Assert.InRange(Device.Heard[^1], 0.2f, 0.3f);
        Step(6);
        sound.Stop(StopMode.AllowFadeout);
        Step(4);
        Assert.Equal(PlaybackState.Stopping, sound.State);
        // About 6 tenths of the level remain after 4 of 10 frames, which is 0.3.
        Assert.InRange(Device.Heard[^1], 0.2f, 0.4f);
        // Together with the 4 frames before, this exceeds the 10 of the fade-out.
        Step(8);
        Assert.Equal(PlaybackState.Stopped, sound.State);
        sound.Start();
        Step(10);
        Assert.Equal((0.5f, 0.5f), Hear());
        sound.Stop(StopMode.Immediate);
        Step();
        Assert.Equal((PlaybackState.Stopped, 0), (sound.State, Device.Heard[^1]));

        // A sound can be stopped before its first sample was played.
        sound.Start();
        // Nothing has been heard that could fade, so the sound stops at once, without a step.
        sound.Stop(StopMode.AllowFadeout);
        Assert.Equal(PlaybackState.Stopped, sound.State);
        Assert.Equal((0, 0), Hear());
    });

    [Fact]
    public void StoppedMusic_FadesOutWhenTheNextTrackIsReady() => Run(() =>
    {
        var music = steady with { Loop = true };
        // Both tracks loop, so the first can't simply reach its end. The second is made from
        // notes, not from finished samples.
        Load(new BankText { Events = [music with { Paths = ["event:/a"] }, music with { Paths = ["event:/b"], Clips = ["b.json"] }] },
            ("a.wav", ConstantSound(0.5f)), ("b.json", """{ "Instruments": [{ "Notes": ["C4:60"], "Volume": 0.1 }] }"""u8.ToArray()));
        var first = Play("event:/a");
        Step(2);
        first.Stop(StopMode.AllowFadeout);
        Play("event:/b");
        Assert.Equal(PlaybackState.Stopping, first.State);
        // 12 frames are 0.12 seconds, a little longer than the fade-out.
        Step(12);
        Assert.Equal(PlaybackState.Stopped, first.State);
    });

    [Fact]
    public void SoundThatIsReadyTooLate_IsSkipped() => Run(() =>
    {
        Load(new BankText { Events = [steady with { Clips = ["a.json"] }] },
            ("a.json", """{ "Instruments": [{ "Notes": ["C4:8"] }] }"""u8.ToArray()));
        var sound = Banks.Create("event:/a")!;
        sound.Start();
        Step();
        Step(50); // Longer than a sound may take to load.
        // The state leaves Starting only when the clip is ready or given up, and how many frames
        // that takes isn't fixed.
        while (sound.State == PlaybackState.Starting)
            Step();
        Assert.Equal(PlaybackState.Stopped, sound.State);
        Assert.All(Device.Heard, value => Assert.Equal(0, value));
    });

    [Fact]
    public void SoundRepeatedTooSoon_IsNotPlayed() => Run(() =>
    {
        Load(new BankText { Events = [steady with { Rest = 0.1f }] }, ("a.wav", ConstantSound(0.5f, seconds: 0.01f)));
        var heard = new List<bool>();

        // A frame takes 0.01 seconds. The second pause of 8 frames is too short as well, because skipped sounds count.
        foreach (int frames in new[] { 0, 8, 8, 12 })
        {
            Step(frames);
            Device.Clear();
            Play("event:/a");
            heard.Add(Device.Heard.Any(static sample => sample > 0));
        }
        Assert.Equal([true, false, false, true], heard);
    });

    [Fact]
    public void PositionedSound_DependsOnDistanceAndDirection() => Run(() =>
    {
        Load(new BankText { Events = [steady with { Reach = 20 }] }, ("a.wav", ConstantSound(0.5f)));
        var source = new SceneObject("source") { Transform = { Position = new Vector3(10, 0, 0) } };
        var sound = Play("event:/a", sound => sound.Place(source.Transform));
        // Without a listener in the scene, the position has no effect.
        Assert.Equal((0.5f, 0.5f), Hear());
        var ears = new SceneObject("ears");
        ears.Add<SoundListener>();
        var (left, right) = Hear();
        // The source is 10 units to the right, half of its reach, so the right side is louder but
        // still below half of the full level.
        Assert.True(right > 2 * left && right < 0.25f, $"{left} {right}");
        ears.Transform.EulerAngles = new Vector3(0, 180, 0);
        // Turned around, the listener has the source on its left, so the sides are exactly
        // exchanged.
        Assert.Equal((right, left), Hear());
        ears.Transform.Position = new Vector3(10, 0, 0);
        Assert.Equal((0.5f, 0.5f), Hear());
        ears.Transform.Position = new Vector3(10, 0, 30);
        // 30 units are beyond the reach of 20. The sound is silent but goes on, so it is heard
        // again when the source follows.
        Assert.Equal((0, 0), Hear());
        source.Transform.Position = new Vector3(10, 0, 30);
        Assert.Equal((0.5f, 0.5f), Hear());
        Assert.Equal(PlaybackState.Playing, sound.State);
    });

    [Fact]
    public void Parameters_ChangeClipVolumeAndPitch() => Run(() =>
    {
        // "who" is used as the index of a clip: 2 means c.wav with its level of 0.4. "calm" goes
        // from 0 to 1, where it halves the volume to 0.2 and doubles the speed.
        var voices = steady with
        {
            Clips = ["a.wav", "b.wav", "c.wav"],
            Parameters =
            [
                new ParameterText { Name = "who", ChoosesClip = true },
                new ParameterText { Name = "calm", Volume = [new(0, 1), new(1, 0.5f)], Pitch = [new(0, 1), new(1, 2)] },
            ],
        };
        Load(
            new BankText { Events = [voices] },
            ("a.wav", ConstantSound(0.1f)), ("b.wav", ConstantSound(0.2f)), ("c.wav", ConstantSound(0.4f, seconds: 1)));
        var sound = Play("event:/a", sound => sound.SetParameter("who", 2));
        Assert.Equal((0.4f, 0.4f), Hear());
        Assert.True(sound.SetParameter("calm", 1));
        Assert.Equal((0.2f, 0.2f), Hear());
        Step(60); // At double speed, the clip lasts half a second.
        Assert.Equal(PlaybackState.Stopped, sound.State);
        // Values that aren't numbers and unknown names are refused with false, not with an
        // exception.
        Assert.False(sound.SetParameter("calm", float.NaN));
        Assert.False(sound.SetParameter("unknown", 1));
    });

    [Fact]
    public void RandomClip_DiffersFromThePreviousOne() => Run(() =>
    {
        // Different levels make it possible to tell from the loudness which clip was chosen.
        Load(new BankText { Events = [steady with { Clips = ["a.wav", "b.wav", "c.wav"] }] },
            ("a.wav", ConstantSound(0.1f)), ("b.wav", ConstantSound(0.2f)), ("c.wav", ConstantSound(0.3f)));
        var heard = new List<float>();
        for (int i = 0; i < 30; i++)
        {
            var sound = Play("event:/a");
            heard.Add(Hear().Left);
            sound.Stop(StopMode.Immediate);
            Step();
        }
        Assert.Equal(3, heard.Distinct().Count());
        // Pairs each clip with the one after it.
        Assert.DoesNotContain(heard.Zip(heard.Skip(1)), pair => pair.First == pair.Second);
    });

    [Fact]
    public void HundredSounds_PlayWithoutAllocating() => Run(() =>
    {
        // A hundred sounds of 0.005 add up to 0.5. The clip lasts 1.3 frames, so its repetitions
        // begin in the middle of frames too.
        Load(new BankText { Events = [steady with { Loop = true }] }, ("a.wav", ConstantSound(0.005f, seconds: 0.013f)));
        for (int i = 0; i < 100; i++)
            Play("event:/a");
        Assert.Equal(0.5f, Hear().Left, tolerance: 0.01f);
        // The recording device keeps what it hears, which would need memory itself.
        Speakers.Open(new SilentDevice());
        // A few frames go first, so that one-time allocations aren't counted.
        Step(10);
        long before = GC.GetAllocatedBytesForCurrentThread();
        Step(100);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        Assert.Equal(100, Speakers.Playing);
    });
}
