using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Shows all new lines of the log.</summary>
public sealed class LogView : Component
{
    /// <summary>Despite its type's name, it removes the oldest lines when the text gets too long.</summary>
    UnconstrainedTextContainer lines = null!;

    public bool IsRunning { get; set; } = true;

    protected override void OnWake()
    {
        lines = Object.GetOrAdd<UnconstrainedTextContainer>();
        Log.Written += AddLine;
    }

    protected override void OnDestroy() => Log.Written -= AddLine;

    void AddLine(LogLevel level, string line) => MainThread.Post(() =>
    {
        if (Alive && IsRunning)
            lines.AddText(level == LogLevel.Info ? $"{line}\n" : $"<color=#a02818>{line}</color>\n");
    });
}
