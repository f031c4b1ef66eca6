/*
 * Runs sound tests on the engine thread with a manual clock and a device that records what is
 * played. Run prepares the clock, the error log and the speakers, and cleans up even if the test
 * fails. Within it, a test loads a bank with Load, starts sounds with Play, and then uses Step and
 * Hear to advance frames and examine the output.
 */
using Engine.Audio;
using Engine.Scenes;

namespace Engine.Tests.Audio;

/// <summary>The base of tests that check every played sample. A frame takes 10 milliseconds.</summary>
[Collection(nameof(EngineThread))]
public abstract class SoundTest
{
    protected const string Bank = "test";

    /// <summary>
    /// Filled by Play, so that Run can stop sounds that a test leaves playing.
    /// </summary>
    readonly List<SoundInstance> started = [];

    protected RecordingDevice Device { get; } = new();

    /// <summary>
    /// Null until Run sets it, and it collects nothing more once Run has ended.
    /// </summary>
    private protected CapturedLog Errors { get; private set; } = null!;

    protected void Run(Action test) => EngineThread.Run(() =>
    {
        Clock.Source = new ManualTime(DateTime.UnixEpoch);
        using var errors = Errors = new CapturedLog(LogLevel.Error);
        Speakers.Open(Device);
        try
        {
            test();
        }
        finally
        {
            // The order matters: the sounds stop and a frame passes before the bank with their
            // clips is unloaded.
            started.ForEach(sound => sound.Stop(StopMode.Immediate));
            Step();
            Banks.Unload(Bank);
            Speakers.Close();
        }
    });

    protected static void Load(BankText text, params (string Name, byte[] File)[] clips) =>
        Assert.True(Banks.Load(Bank, BankFile.Write(text, clips.Select(clip => KeyValuePair.Create(clip.Name, clip.File)))));

    /// <summary>Returns a WAV file with a single channel and a constant value.</summary>
    protected static byte[] ConstantSound(float value, float seconds = 10)
    {
        var samples = new short[(int)(seconds * Mixer.Rate)];
        // A value of 1 becomes 32767, so values must lie between -1 and 1.
        Array.Fill(samples, (short)MathF.Round(value * short.MaxValue));
        return WavFile.Write(new Clip(samples, channels: 1, Mixer.Rate));
    }

    protected SoundInstance Play(string path, Action<SoundInstance>? prepare = null)
    {
        var sound = Banks.Create(path)!;
        prepare?.Invoke(sound);
        started.Add(sound);
        sound.Start();
        Step();
        // Waits without advancing the clock. Clearing before each update discards the output of
        // the previous round, so the wait leaves no varying amount of recorded sound.
        while (sound.State == PlaybackState.Starting)
        {
            Device.Clear();
            Speakers.Update();
            Thread.Yield();
        }
        return sound;
    }

    /// <summary>
    /// Works only within Run, because the cast needs the manual clock.
    /// </summary>
    protected static void Step(int frames = 1)
    {
        for (int i = 0; i < frames; i++)
        {
            ((ManualTime)Clock.Source).Advance(0.01);
            Clock.NextFrame();
            World.Frame();
            Speakers.Update();
        }
    }

    /// <summary>Returns the final left and right sample of a frame, after volume changes have finished.</summary>
    protected (float Left, float Right) Hear()
    {
        Step(2);
        // The device records interleaved stereo, so the last two values are one left and one right
        // sample.
        return (MathF.Round(Device.Heard[^2], 3), MathF.Round(Device.Heard[^1], 3));
    }
}
