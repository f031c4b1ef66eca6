namespace Game;

/// <summary>Determines which volume setting applies to a sound, and how long it may play.</summary>
[ForScripts]
public enum SoundType
{
    musicBGM,

    /// <summary>Includes the sounds of the user interface.</summary>
    effect,

    /// <summary>The sounds of units and of the world.</summary>
    environment,
}

/// <summary>How a new sound affects those that are already playing.</summary>
[ForScripts]
public enum SoundPlayType
{
    /// <summary>All play together.</summary>
    mutual,

    /// <summary>Stops the same sound of the same owner.</summary>
    exclusion,

    /// <summary>Stops the same sound of all owners.</summary>
    exclusionAll,

    /// <summary>Doesn't play if the owner is already playing the same sound.</summary>
    hold,

    /// <summary>Doesn't play if any owner is already playing the same sound.</summary>
    holdAll,
}
