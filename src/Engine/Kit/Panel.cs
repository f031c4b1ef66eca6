using Engine.Graphics;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A plain area with an edge, for others to lie on. The pointer doesn't pass through it.</summary>
public sealed class Panel : Widget<GGraph>
{
    public Panel() => Paint(KitColors.Paper, KitColors.Ink);

    /// <param name="edge">None if it is clear.</param>
    public void Paint(Color color, Color edge = default, float edgeWidth = 3, float radius = 14) =>
        View.DrawRect(edge.A > 0 ? edgeWidth : 0, edge, color, edge.A > 0 ? radius : 0);
}
