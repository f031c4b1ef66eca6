using System.Numerics;

namespace Engine.Audio;

/// <summary>What is in a bank, as people write it.</summary>
public sealed record BankText
{
    public EventText[] Events { get; init; } = [];
}

/// <summary>A sound that can be asked for by its path.</summary>
public sealed record EventText
{
    /// <summary>Such as "event:/steps/grass"; several when the same sound is known by several.</summary>
    public string[] Paths { get; init; } = [];

    /// <summary>Files; each time one of them is chosen by chance, never the same twice in a row.</summary>
    public string[] Clips { get; init; } = [];

    /// <summary>Path of the volume group, such as "vca:/set_sfx".</summary>
    public string Group { get; init; } = "";

    public float Volume { get; init; } = 1;

    public bool Loop { get; init; }

    /// <summary>Seconds until it is at its full volume, for what begins in the middle, like wind.</summary>
    public float FadeIn { get; init; }

    /// <summary>How many seconds it takes to stop when it needn't stop at once.</summary>
    public float FadeOut { get; init; } = 0.2f;

    /// <summary>How far off it is heard, in world units; 0 when it comes from nowhere, like music.</summary>
    public float Reach { get; init; }

    /// <summary>Who asks for it again within so many seconds tells nothing new: it stays silent until nobody has asked for so long.</summary>
    public float Rest { get; init; }

    public ParameterText[] Parameters { get; init; } = [];
}

/// <summary>A number by which the game changes how an event sounds.</summary>
public sealed record ParameterText
{
    public string Name { get; init; } = "";

    /// <summary>Its value until the game gives it another.</summary>
    public float Start { get; init; }

    /// <summary>It is the number of the clip to play, from 0.</summary>
    public bool ChoosesClip { get; init; }

    /// <summary>Points (value, volume) with straight lines between them.</summary>
    public Vector2[] Volume { get; init; } = [];

    /// <summary>Points (value, speed) with straight lines between them; 2 is an octave up.</summary>
    public Vector2[] Pitch { get; init; } = [];
}
