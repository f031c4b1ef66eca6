/*
 * Measures the time and memory it takes to change, lay out and draw 1,000 labels. The budgets hold
 * delegates, so nothing is measured until a caller runs them. Change gives the shared labels new
 * texts, and Fill adds them to the shared mesh with the texts they were last given.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Text;

namespace Bench;

/// <summary>A thousand short labels, like in a large list.</summary>
static class Text
{
    const int Count = 1000;

    static readonly TextStyle style = new();
    static readonly TextLayout[] labels = [.. Enumerable.Range(0, Count).Select(_ => new TextLayout())];
    static readonly string[][] texts = [MakeTexts("berries"), MakeTexts("torches")];
    static readonly Mesh mesh = new();
    static int change;

    public static readonly Budget[] Budgets =
    [
        new("text: 1,000 changed labels laid out", "ms", () => Budget.Milliseconds(Change)),
        new("text: 1,000 changed labels filled into a mesh", "ms", () => Budget.Milliseconds(Fill)),
        new("text: 1,000 changed labels, allocated", 0, "B", () => Budget.Bytes(() =>
        {
            Change();
            Fill();
        })),
    ];

    static string[] MakeTexts(string what) => [.. Enumerable.Range(0, Count).Select(i => $"{i * 7} ripe {what}")];

    static void Change()
    {
        // Switches between the two sets of texts, so that each label gets another text than last
        // time: label 3 goes from "21 ripe torches" to "21 ripe berries" and back.
        change++;
        for (int i = 0; i < Count; i++)
        {
            labels[i].SetText(texts[change % 2][i], style);
            _ = labels[i].Size; // Lays out the text.
        }
    }

    static void Fill()
    {
        // The mesh is shared by all runs and would otherwise grow with each.
        mesh.Clear();
        for (int i = 0; i < Count; i++)
            labels[i].AddTo(mesh, new Vector2(0, i * 20));
    }
}
