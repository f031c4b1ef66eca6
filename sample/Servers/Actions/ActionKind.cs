using Tovrin;

namespace Servers;

/// <summary>How one does something that takes time, stroke by stroke. Times are in seconds.</summary>
sealed record ActionKind
{
    /// <summary>Of the player's figure.</summary>
    public required string Animation { get; init; }

    public game_action_type Type { get; init; }

    /// <summary>From one stroke to the next.</summary>
    public double Seconds { get; init; }

    /// <summary>When it strikes.</summary>
    public double Strike { get; init; }

    /// <summary>One goes on until there is no more to do.</summary>
    public bool Lasts { get; init; }

    /// <summary>Bare hands won't do.</summary>
    public bool Tool { get; init; }
}
