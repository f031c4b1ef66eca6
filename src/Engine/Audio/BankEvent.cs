namespace Engine.Audio;

/// <summary>A sound of a loaded bank.</summary>
sealed class BankEvent
{
    readonly ClipFile[] clips;
    int last = -1;
    double asked = double.NegativeInfinity;

    /// <exception cref="InvalidDataException">The bank lacks one of its clips.</exception>
    public BankEvent(EventText text, Dictionary<string, ClipFile> files, VolumeGroup group)
    {
        (Text, Group) = (text, group);
        Parameters = [.. text.Parameters.Select(parameter => new Parameter(parameter))];
        clips = [.. text.Clips.Select(name => files.GetValueOrDefault(name)
            ?? throw new InvalidDataException($"it has no sound {name}"))];
        if (clips.Length == 0)
            throw new InvalidDataException($"{text.Paths.FirstOrDefault()} has no sounds");
    }

    public EventText Text { get; }

    public VolumeGroup Group { get; }

    public Parameter[] Parameters { get; }

    /// <summary>Called each time that it is asked for.</summary>
    /// <returns>False while it has its <see cref="EventText.Rest"/>.</returns>
    public bool Ask()
    {
        double before = asked;
        asked = Clock.RealTime;
        return asked - before >= Text.Rest;
    }

    /// <param name="wanted">A number beyond the last clip means that one; none leaves it to chance.</param>
    public ClipFile Choose(float? wanted)
    {
        if (wanted is { } number)
            return clips[(int)Math.Clamp(number, 0, clips.Length - 1)];

        // Not by the game's dice: banks are there sooner or later, and what is seen must not depend on it.
        int next = Random.Shared.Next(last < 0 ? clips.Length : clips.Length - 1);
        if (last >= 0 && next >= last)
            next++;
        last = clips.Length > 1 ? next : -1;
        return clips[next];
    }
}
