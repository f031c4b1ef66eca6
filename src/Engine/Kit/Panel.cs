using Engine.Graphics;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A background for other widgets. It blocks the pointer.</summary>
public sealed class Panel : Widget<GGraph>
{
    public Panel() => Paint(KitColors.Paper, KitColors.Ink);

    /// <param name="edge">The border has no width if this colour is transparent.</param>
    public void Paint(Color color, Color edge = default, float edgeWidth = 3, float radius = 14) =>
        View.DrawRect(edge.A > 0 ? edgeWidth : 0, edge, color, edge.A > 0 ? radius : 0);
}
