using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>How a picture appears while its fill amount grows from 0 to 1.</summary>
[ForScripts]
public enum FillMethod
{
    None,
    Horizontal,
    Vertical,

    /// <summary>Round its middle, like the hand of a clock.</summary>
    Radial,
}

/// <summary>Where the filling of a picture begins.</summary>
[ForScripts]
public enum FillOrigin
{
    Left,
    Top,
    Right,
    Bottom,
}

/// <summary>Draws the part of a picture that its fill amount shows.</summary>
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
            AddStraight(mesh, texture, area, method, origin, amount);
    }

    static void AddStraight(Mesh mesh, UITexture texture, Rect area, FillMethod method, FillOrigin origin, float amount)
    {
        bool fromEnd = origin is FillOrigin.Right or FillOrigin.Bottom;
        float start = fromEnd ? 1 - amount : 0;
        var share = method == FillMethod.Horizontal ? new Rect(start, 0, amount, 1) : new Rect(0, start, 1, amount);
        mesh.AddPicture(texture, Part(area, share), Part(new Rect(0, 0, texture.Width, texture.Height), share));
    }

    static Rect Part(Rect whole, Rect share) => new(
        whole.X + whole.Width * share.X, whole.Y + whole.Height * share.Y,
        whole.Width * share.Width, whole.Height * share.Height);

    static void AddRadial(Mesh mesh, UITexture texture, Rect area, FillOrigin origin, bool clockwise, float amount)
    {
        float start = origin switch
        {
            FillOrigin.Top => 0,
            FillOrigin.Right => 0.25f,
            FillOrigin.Bottom => 0.5f,
            _ => 0.75f,
        };
        int middle = mesh.VertexCount;
        Add(new Vector2(0.5f));
        AddAt(0);
        // The edge of the area bends at each eighth of the way round that is a corner.
        for (int eighth = 1; eighth < 9; eighth++)
        {
            float corner = eighth / 8f;
            if (corner >= amount)
                break;
            AddAt(corner);
        }
        AddAt(amount);
        for (int i = middle + 1; i < mesh.VertexCount - 1; i++)
            mesh.AddTriangle(middle, i, i + 1);

        void AddAt(float way)
        {
            float turn = (start + (clockwise ? way : -way)) * MathF.Tau;
            var direction = new Vector2(MathF.Sin(turn), -MathF.Cos(turn));
            float reach = 0.5f / Math.Max(Math.Abs(direction.X), Math.Abs(direction.Y));
            Add(new Vector2(0.5f) + direction * reach);
        }

        void Add(Vector2 share) =>
            mesh.AddVertex(area.Position + area.Size * share, Color.White, texture.UvAt(texture.OriginalSize * share));
    }
}
