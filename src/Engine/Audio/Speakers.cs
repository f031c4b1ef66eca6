namespace Engine.Audio;

/// <summary>The sound output, through which everything is heard. Until a device is opened nobody hears it.</summary>
public static class Speakers
{
    static readonly Mixer mixer = new();
    static readonly List<SoundInstance> playing = [];
    static ISoundDevice device = Connect(new SilentDevice());

    /// <summary>How many sounds are playing or about to.</summary>
    public static int Playing => playing.Count;

    /// <summary>Makes this the program's sound device, and closes the one before. What was playing goes on.</summary>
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

    /// <summary>Whether a loop of that group is about to begin: the one before goes on until then, so that no silence lies between.</summary>
    internal static bool AwaitsLoop(VolumeGroup group)
    {
        foreach (var sound in playing)
        {
            if (sound.IsAwaitedLoop && sound.Group == group)
                return true;
        }
        return false;
    }

    /// <summary>Called by the frame loop alone, once everything stands where it will be seen.</summary>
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
