namespace Engine.Audio;

/// <summary>A sound of a loaded bank, with the clips that it chooses from.</summary>
sealed class BankEvent
{
    readonly ClipFile[] clips;

    /// <summary>The clip that must not be chosen next. -1 if there is only one clip, or if none has been played.</summary>
    int lastIndex = -1;

    double lastRequest = double.NegativeInfinity;

    /// <exception cref="InvalidDataException">One of the event's clips is missing in the bank.</exception>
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

    /// <summary>Called each time the game wants to play the event.</summary>
    /// <returns>False if the previous request was too recent. See <see cref="EventText.Rest"/>.</returns>
    public bool TryRequest()
    {
        double previousRequest = lastRequest;
        lastRequest = Clock.RealTime;
        return lastRequest - previousRequest >= Text.Rest;
    }

    /// <param name="clipIndex">The index of the clip. Too high values mean the last one, and null a random one.</param>
    public ClipFile Choose(float? clipIndex)
    {
        if (clipIndex is { } index)
            return clips[(int)Math.Clamp(index, 0, clips.Length - 1)];

        // Skip the previous clip, so that none is played twice in a row. Don't use the game's random numbers (Dice): they must not
        // depend on when a bank was loaded.
        int nextIndex = Random.Shared.Next(lastIndex < 0 ? clips.Length : clips.Length - 1);
        if (lastIndex >= 0 && nextIndex >= lastIndex)
            nextIndex++;
        lastIndex = clips.Length > 1 ? nextIndex : -1;
        return clips[nextIndex];
    }
}
