using Tovrin;

namespace Servers;

/// <summary>An action that takes time, such as chopping. It consists of strokes. Times are in seconds.</summary>
sealed record ActionKind
{
    public required string Animation { get; init; }

    public game_action_type Type { get; init; }

    /// <summary>The duration of a stroke.</summary>
    public double Seconds { get; init; }

    /// <summary>When the stroke hits, counted from its start.</summary>
    public double Strike { get; init; }

    /// <summary>Whether the action continues until there is nothing left to do.</summary>
    public bool Lasts { get; init; }

    /// <summary>Whether the action requires a tool.</summary>
    public bool Tool { get; init; }
}
