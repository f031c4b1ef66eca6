namespace Engine.Audio;

/// <summary>The loaded banks, and all events in them by path.</summary>
public static class Banks
{
    static readonly Dictionary<string, Dictionary<string, BankEvent>> loaded = [];
    static readonly Dictionary<string, VolumeGroup> groups = [];

    /// <summary>Those of all banks loaded so far; a group keeps its volume when its bank goes.</summary>
    public static IReadOnlyCollection<VolumeGroup> Groups => groups.Values;

    /// <param name="path">Stands for the bank from now on; one that was loaded under it is replaced.</param>
    /// <param name="file">Copied, so that the caller may use the memory again.</param>
    /// <returns>False, with a line in the log, when it is damaged.</returns>
    public static bool Load(string path, ReadOnlySpan<byte> file)
    {
        try
        {
            var (text, clips) = BankFile.Read(file.ToArray());
            var events = new Dictionary<string, BankEvent>();
            foreach (var item in text.Events)
            {
                var found = new BankEvent(item, clips, GetGroup(item.Group));
                foreach (string name in item.Paths)
                    events[name] = found;
            }
            loaded[path] = events;
            return true;
        }
        // A damaged list can fail in any way.
        catch (Exception e)
        {
            Log.Error($"The sound bank {path} can't be used: {e.Message}");
            return false;
        }
    }

    /// <summary>What plays from it plays to its end.</summary>
    public static void Unload(string path) => loaded.Remove(path);

    /// <returns>A sound ready to be placed and started; none when no loaded bank has the event.</returns>
    public static SoundInstance? Create(string eventPath)
    {
        foreach (var events in loaded.Values)
        {
            if (events.TryGetValue(eventPath, out var found))
                return new SoundInstance(found);
        }
        return null;
    }

    /// <summary>A sound that lies in no bank, such as that of a video.</summary>
    public static SoundInstance CreateFrom(Clip clip, string group) => new(new BankEvent(
        new EventText { Clips = ["clip"] }, new Dictionary<string, ClipFile> { ["clip"] = new(clip) }, GetGroup(group)));

    static VolumeGroup GetGroup(string path)
    {
        if (!groups.TryGetValue(path, out var group))
            groups[path] = group = new VolumeGroup(path);
        return group;
    }
}
