namespace Game;

/// <summary>Says which of the player's volumes counts, and how long a sound may last.</summary>
[ForScripts]
public enum SoundType
{
    musicBGM,

    /// <summary>Interface sounds too.</summary>
    effect,

    /// <summary>Everything that units and the world let hear.</summary>
    environment,
}

/// <summary>What a new sound does about those that were started before.</summary>
[ForScripts]
public enum SoundPlayType
{
    /// <summary>Plays beside them.</summary>
    mutual,

    /// <summary>Replaces the same event on the same owner.</summary>
    exclusion,

    /// <summary>Replaces the same event on every owner.</summary>
    exclusionAll,

    /// <summary>Leaves the field to the same event on the same owner.</summary>
    hold,

    /// <summary>Leaves the field to the same event on any owner.</summary>
    holdAll,
}
