namespace Engine.Audio;

/// <summary>Plays sounds on the current device.</summary>
public static class Speakers
{
    static readonly Mixer mixer = new();
    static readonly List<SoundInstance> playing = [];
    static ISoundDevice device = Connect(new SilentDevice());

    /// <summary>The number of sounds that are playing or loading.</summary>
    public static int Playing => playing.Count;

    /// <summary>Replaces the sound device. Sounds that are playing continue.</summary>
    public static void Open(ISoundDevice next)
    {
        device.Dispose();
        device = Connect(next);
    }

    public static void Close() => Open(new SilentDevice());

    internal static void Add(SoundInstance sound)
    {
        if (!playing.Contains(sound))
            playing.Add(sound);
    }

    /// <summary>
    /// Whether another loop of this group is loading. The previous loop continues until the new one starts, to avoid
    /// silence.
    /// </summary>
    internal static bool AwaitsLoop(VolumeGroup group)
    {
        foreach (var sound in playing)
        {
            if (sound.IsAwaitedLoop && sound.Group == group)
                return true;
        }
        return false;
    }

    /// <summary>Called once per frame, after objects have reached their final positions.</summary>
    public static void Update()
    {
        for (int i = playing.Count - 1; i >= 0; i--)
        {
            if (!playing[i].Update(mixer))
                playing.RemoveAt(i);
        }
        device.Update();
    }

    static ISoundDevice Connect(ISoundDevice device)
    {
        device.Start(mixer);
        return device;
    }
}
