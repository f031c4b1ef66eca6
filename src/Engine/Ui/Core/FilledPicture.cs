/*
 * Draws only the revealed share of an image into a mesh. AddFilled clamps the amount and settles
 * both ends itself, nothing at 0 and the whole image at 1, so AddLinear and AddRadial only handle
 * amounts in between. Both work in fractions of the area and apply the same fractions to the
 * image, so the picture is uncovered in place and not squeezed.
 */
using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>How an image is revealed as its fill amount grows from 0 to 1.</summary>
[ForScripts]
public enum FillMethod
{
    None,
    Horizontal,
    Vertical,

    /// <summary>Around its centre, like the hand of a clock.</summary>
    Radial,
}

[ForScripts]
public enum FillOrigin
{
    Left,
    Top,
    Right,
    Bottom,
}

static class FilledPicture
{
    public static void AddFilled(
        this Mesh mesh, UITexture texture, Rect area, FillMethod method, FillOrigin origin, bool clockwise, float amount)
    {
        amount = Math.Clamp(amount, 0, 1);
        if (amount == 0)
            return;
        if (amount == 1)
            mesh.AddPicture(texture, area);
        else if (method == FillMethod.Radial)
            AddRadial(mesh, texture, area, origin, clockwise, amount);
        else
            AddLinear(mesh, texture, area, method, origin, amount);
    }

    static void AddLinear(Mesh mesh, UITexture texture, Rect area, FillMethod method, FillOrigin origin, float amount)
    {
        // Right and Bottom both mean the far end, whichever axis is filled. With an amount of 0.25
        // the start becomes 0.75, so the last quarter is shown.
        bool fromEnd = origin is FillOrigin.Right or FillOrigin.Bottom;
        float start = fromEnd ? 1 - amount : 0;
        var fraction = method == FillMethod.Horizontal ? new Rect(start, 0, amount, 1) : new Rect(0, start, 1, amount);
        mesh.AddPicture(texture, ScaleTo(area, fraction), ScaleTo(new Rect(0, 0, texture.Width, texture.Height), fraction));
    }

    static Rect ScaleTo(Rect whole, Rect fraction) => new(
        whole.X + whole.Width * fraction.X, whole.Y + whole.Height * fraction.Y,
        whole.Width * fraction.Width, whole.Height * fraction.Height);

    static void AddRadial(Mesh mesh, UITexture texture, Rect area, FillOrigin origin, bool clockwise, float amount)
    {
        // In turns, clockwise from the middle of the top side.
        float start = origin switch
        {
            FillOrigin.Top => 0,
            FillOrigin.Right => 0.25f,
            FillOrigin.Bottom => 0.5f,
            _ => 0.75f,
        };
        int center = mesh.VertexCount;
        Add(new Vector2(0.5f));
        AddAt(0);
        // The outline needs a vertex at each corner of the area. A vertex at each eighth of a full turn includes them all.
        for (int eighth = 1; eighth < 9; eighth++)
        {
            float corner = eighth / 8f;
            // The end point is added after the loop. An amount of 0.3 puts outline vertices at 0,
            // 0.125, 0.25 and 0.3, which makes three triangles.
            if (corner >= amount)
                break;
            AddAt(corner);
        }
        AddAt(amount);
        for (int i = center + 1; i < mesh.VertexCount - 1; i++)
            mesh.AddTriangle(center, i, i + 1);

        void AddAt(float progress)
        {
            float angle = (start + (clockwise ? progress : -progress)) * MathF.Tau;
            var direction = new Vector2(MathF.Sin(angle), -MathF.Cos(angle));
            // Lengthens the direction until its larger component is 0.5, so the point lies on the
            // edge of the unit square. An eighth of a turn from the top gives (1, 0), the top
            // right corner.
            float distance = 0.5f / Math.Max(Math.Abs(direction.X), Math.Abs(direction.Y));
            Add(new Vector2(0.5f) + direction * distance);
        }

        void Add(Vector2 fraction) =>
            mesh.AddVertex(area.Position + area.Size * fraction, Color.White, texture.UvAt(texture.OriginalSize * fraction));
    }
}
