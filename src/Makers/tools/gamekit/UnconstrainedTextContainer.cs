using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>A text to which lines are added. When it gets too long, the oldest lines are removed.</summary>
public sealed class UnconstrainedTextContainer : Component
{
    const int MaxLength = 5000;
    const int MinRemoved = 700;

    Output output = null!;

    public void AddText(string text)
    {
        string all = output.Text + text;
        if (all.Length >= MaxLength)
        {
            // After an addition of many lines, removing the usual number of characters wouldn't be enough.
            int start = Math.Max(MinRemoved, all.Length - MaxLength);
            all = all[(all.IndexOf('\n', start) is var end and >= 0 ? end + 1 : start)..];
        }
        output.Text = all;
    }

    public void CleanTexts() => output.Text = "";

    protected override void OnWake() => output = Object.GetOrAdd<Output>();
}
