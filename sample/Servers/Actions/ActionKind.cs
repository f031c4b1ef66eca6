using Tovrin;

namespace Servers;

/// <summary>An action that takes time, such as chopping. It consists of strokes. Times are in seconds.</summary>
/// <param name="Seconds">The duration of a stroke.</param>
/// <param name="Strike">When the stroke hits, counted from its start.</param>
/// <param name="Lasts">Whether the action continues until there is nothing left to do.</param>
/// <param name="Tool">Whether the action requires a tool.</param>
sealed record ActionKind(string Animation, game_action_type Type, double Seconds, double Strike, bool Lasts = false, bool Tool = false);
