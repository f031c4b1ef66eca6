using System.Numerics;

namespace Engine.Audio;

/// <summary>The content of a sound bank, as written in JSON.</summary>
public sealed record BankText
{
    public EventText[] Events { get; init; } = [];
}

/// <summary>A sound that can be played by its path.</summary>
public sealed record EventText
{
    /// <summary>For example, "event:/steps/grass". Several paths can lead to the same sound.</summary>
    public string[] Paths { get; init; } = [];

    /// <summary>The sound files. Each playback uses a random one, but never the same file twice in a row.</summary>
    public string[] Clips { get; init; } = [];

    /// <summary>The path of the volume group, such as "vca:/set_sfx".</summary>
    public string Group { get; init; } = "";

    public float Volume { get; init; } = 1;

    public bool Loop { get; init; }

    /// <summary>
    /// The time until the full volume is reached, in seconds. For sounds without a beginning, such as wind.
    /// </summary>
    public float FadeIn { get; init; }

    /// <summary>The time for fading out, in seconds.</summary>
    public float FadeOut { get; init; } = 0.2f;

    /// <summary>
    /// The maximum distance at which the sound can be heard, in world units. 0 for sounds without a position, such as music.
    /// </summary>
    public float Reach { get; init; }

    /// <summary>The minimum time since the previous request, in seconds. Sounds that are requested sooner aren't played.</summary>
    public float Rest { get; init; }

    public ParameterText[] Parameters { get; init; } = [];
}

/// <summary>A value with which the game changes how an event sounds.</summary>
public sealed record ParameterText
{
    public string Name { get; init; } = "";

    /// <summary>The initial value.</summary>
    public float Start { get; init; }

    /// <summary>Whether the value is the index of the clip to play.</summary>
    public bool ChoosesClip { get; init; }

    /// <summary>Points (value, volume), which are interpolated linearly.</summary>
    public Vector2[] Volume { get; init; } = [];

    /// <summary>Points (value, speed), which are interpolated linearly. A speed of 2 is an octave higher.</summary>
    public Vector2[] Pitch { get; init; } = [];
}
