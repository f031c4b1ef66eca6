using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>A text that is only ever added to. When it is too long, its oldest lines go.</summary>
public sealed class UnconstrainedTextContainer : Component
{
    const int Limit = 5000;
    const int SubStart = 700;

    Output output = null!;

    public void AddText(string text)
    {
        string all = output.Text + text;
        if (all.Length >= Limit)
        {
            // Texts of many lines would pile up if only the usual part went.
            int start = Math.Max(SubStart, all.Length - Limit);
            all = all[(all.IndexOf('\n', start) is var end and >= 0 ? end + 1 : start)..];
        }
        output.Text = all;
    }

    public void CleanTexts() => output.Text = "";

    protected override void OnWake() => output = Object.GetOrAdd<Output>();
}
