namespace Engine.Audio;

/// <summary>The loaded sound banks with their events.</summary>
public static class Banks
{
    static readonly Dictionary<string, Dictionary<string, BankEvent>> loaded = [];
    static readonly Dictionary<string, VolumeGroup> groups = [];

    /// <summary>The groups of all banks loaded so far. A group keeps its volume when its bank is unloaded.</summary>
    public static IReadOnlyCollection<VolumeGroup> Groups => groups.Values;

    /// <param name="path">The path of the bank. A bank that was loaded with the same path is replaced.</param>
    /// <param name="file">The content is copied, so the caller can reuse the memory.</param>
    /// <returns>False if the bank is damaged. This is also logged.</returns>
    public static bool Load(string path, ReadOnlySpan<byte> file)
    {
        try
        {
            var (text, clips) = BankFile.Read(file.ToArray());
            var events = new Dictionary<string, BankEvent>();
            foreach (var eventText in text.Events)
            {
                var bankEvent = new BankEvent(eventText, clips, GetGroup(eventText.Group));
                foreach (string name in eventText.Paths)
                    events[name] = bankEvent;
            }
            loaded[path] = events;
            return true;
        }
        // Damaged files can cause any type of exception.
        catch (Exception e)
        {
            Log.Error($"The sound bank {path} can't be used: {e.Message}");
            return false;
        }
    }

    /// <summary>Unloads a bank. Sounds that are playing continue.</summary>
    public static void Unload(string path) => loaded.Remove(path);

    /// <returns>A sound that can be started, or null if no loaded bank has the event.</returns>
    public static SoundInstance? Create(string eventPath)
    {
        foreach (var events in loaded.Values)
        {
            if (events.TryGetValue(eventPath, out var found))
                return new SoundInstance(found);
        }
        return null;
    }

    /// <summary>Creates a sound that isn't part of a bank, such as that of a video.</summary>
    public static SoundInstance CreateFrom(Clip clip, string group) => new(new BankEvent(
        new EventText { Clips = ["clip"] }, new Dictionary<string, ClipFile> { ["clip"] = new(clip) }, GetGroup(group)));

    static VolumeGroup GetGroup(string path)
    {
        if (!groups.TryGetValue(path, out var group))
            groups[path] = group = new VolumeGroup(path);
        return group;
    }
}
