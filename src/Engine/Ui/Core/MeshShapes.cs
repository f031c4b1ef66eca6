/*
 * Builds the triangles for plain areas, images and polygons by appending them to a mesh, so shapes
 * added later keep the earlier ones. Rectangular shapes end in AddQuad, and the image variants
 * reach it through AddPicture, which turns points of the image into texture coordinates. Round and
 * polygonal shapes reserve their space first, then append rings of vertices and join them by
 * index. Those indices count from the value that Reserve returned, so nothing else may add
 * vertices in between.
 */
using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>Adds the shapes of the UI to meshes.</summary>
public static class MeshShapes
{
    /// <summary>The width of the transparent border that anti-aliases slanted edges.</summary>
    const float Feather = 0.7f;

    public static void AddVertex(this Mesh mesh, Vector2 position, Color color, Vector2 uv)
    {
        // Reserve gives the index of the next free vertex. The count is raised here, so a larger
        // reservation made beforehand by a caller is filled one vertex at a time.
        int at = mesh.Reserve(vertices: 1, indices: 0);
        mesh.Vertices[at] = new Vertex(new Vector3(position, 0), uv, color.Packed);
        mesh.VertexCount++;
    }

    public static void AddTriangle(this Mesh mesh, int a, int b, int c)
    {
        mesh.Reserve(vertices: 0, indices: 3);
        mesh.Indices[mesh.IndexCount++] = (uint)a;
        mesh.Indices[mesh.IndexCount++] = (uint)b;
        mesh.Indices[mesh.IndexCount++] = (uint)c;
    }

    public static void AddArea(this Mesh mesh, Rect area, Color color)
    {
        uint packed = color.Packed;
        mesh.AddQuad(
            Corner(area.X, area.Y), Corner(area.Right, area.Y), Corner(area.Right, area.Bottom), Corner(area.X, area.Bottom));

        Vertex Corner(float x, float y) => new(new Vector3(x, y, 0), default, packed);
    }

    /// <summary>Stretches a part of the image over an area.</summary>
    public static void AddPicture(this Mesh mesh, UITexture texture, Rect area, Rect part)
    {
        // Each corner is converted on its own, because an image that is rotated in the atlas swaps
        // its axes. Two opposite corners wouldn't be enough to tell.
        var topLeft = texture.UvAt(part.Position);
        var topRight = texture.UvAt(new Vector2(part.Right, part.Y));
        var bottomRight = texture.UvAt(new Vector2(part.Right, part.Bottom));
        var bottomLeft = texture.UvAt(new Vector2(part.X, part.Bottom));
        mesh.AddQuad(
            new Vertex(new Vector3(area.X, area.Y, 0), topLeft),
            new Vertex(new Vector3(area.Right, area.Y, 0), topRight),
            new Vertex(new Vector3(area.Right, area.Bottom, 0), bottomRight),
            new Vertex(new Vector3(area.X, area.Bottom, 0), bottomLeft));
    }

    /// <summary>Stretches the whole image over an area. The transparent borders that the atlas trimmed stay empty.</summary>
    public static void AddPicture(this Mesh mesh, UITexture texture, Rect area)
    {
        // Scales the trimmed content like the untrimmed image. If a 100 pixel wide image has
        // content from 10 to 60 and the area is 200 wide, the content covers 20 to 120.
        var stretch = area.Size / texture.OriginalSize;
        var content = texture.Content;
        var shown = new Rect(
            area.X + content.X * stretch.X, area.Y + content.Y * stretch.Y,
            content.Width * stretch.X, content.Height * stretch.Y);
        mesh.AddPicture(texture, shown, content);
    }

    /// <summary>Adds an image, cropped to the largest ellipse that fits into it. The image must have premultiplied alpha.</summary>
    public static void AddRoundPicture(this Mesh mesh, UITexture texture, Vector2 size)
    {
        const int steps = 64;
        var center = size / 2;
        // One centre, then an inner and an outer vertex per step. Each step needs three triangles:
        // one for the filled middle and two for the border.
        int first = mesh.Reserve(vertices: steps * 2 + 1, indices: steps * 9);
        Add(center, Color.White);
        for (int i = 0; i < steps; i++)
        {
            var direction = new Vector2(MathF.Cos(i * MathF.Tau / steps), MathF.Sin(i * MathF.Tau / steps));
            // The border fades from opaque to clear across 1.4 units inside the ellipse. For a
            // size of 100, the radii are 48.6 and 50.
            Add(center + direction * (center - new Vector2(Feather * 2)), Color.White);
            Add(center + direction * center, Color.Clear);
        }
        for (int i = 0; i < steps; i++)
        {
            int inner = first + 1 + i * 2;
            // The remainder is taken before the doubling, so the last step joins up with the first
            // pair of vertices.
            int next = first + 1 + (i + 1) % steps * 2;
            mesh.AddTriangle(first, inner, next);
            mesh.AddTriangle(inner, inner + 1, next);
            mesh.AddTriangle(next, inner + 1, next + 1);
        }

        void Add(Vector2 at, Color color) => mesh.AddVertex(at, color, texture.UvAt(at));
    }

    /// <summary>Stretches an image, except for its corners (9-slice scaling).</summary>
    public static void AddSliced(this Mesh mesh, UITexture texture, Rect area, Margin slice)
    {
        // Shrink the corners if they don't fit into the area.
        float squeezeX = Math.Min(1, area.Width / Math.Max(1, slice.Left + slice.Right));
        // The lower limit of 1 avoids a division by zero when there are no margins. Margins of 20
        // and 20 in a height of 30 give 0.75, so both corners become 15 high and nothing is left
        // between them.
        float squeezeY = Math.Min(1, area.Height / Math.Max(1, slice.Top + slice.Bottom));
        ReadOnlySpan<float> toX = [area.X, area.X + slice.Left * squeezeX, area.Right - slice.Right * squeezeX, area.Right];
        ReadOnlySpan<float> toY = [area.Y, area.Y + slice.Top * squeezeY, area.Bottom - slice.Bottom * squeezeY, area.Bottom];
        // These edges aren't squeezed: corners that have to shrink still show their whole part of
        // the image.
        ReadOnlySpan<float> fromX = [0, slice.Left, texture.Width - slice.Right, texture.Width];
        ReadOnlySpan<float> fromY = [0, slice.Top, texture.Height - slice.Bottom, texture.Height];
        for (int row = 0; row < 3; row++)
        {
            for (int column = 0; column < 3; column++)
            {
                var to = Rect.FromEdges(toX[column], toY[row], toX[column + 1], toY[row + 1]);
                var from = Rect.FromEdges(fromX[column], fromY[row], fromX[column + 1], fromY[row + 1]);

                // If the area is smaller than the image, crop the parts between the corners. Shrinking would blur them, and
                // cropping isn't visible, because these parts look the same everywhere.
                if (column == 1 && from.Width > to.Width)
                    from = new Rect(from.X + (from.Width - to.Width) / 2, from.Y, to.Width, from.Height);
                // A middle part 60 high that goes into 40 loses 10 at the top and 10 at the
                // bottom.
                if (row == 1 && from.Height > to.Height)
                    from = new Rect(from.X, from.Y + (from.Height - to.Height) / 2, from.Width, to.Height);
                // Squeezed corners leave no room for the middle parts, and a margin of 0 leaves
                // none for its corners.
                if (to.Width > 0 && to.Height > 0)
                    mesh.AddPicture(texture, to, from);
            }
        }
    }

    /// <summary>Repeats the image to fill the area.</summary>
    public static void AddTiled(this Mesh mesh, UITexture texture, Rect area)
    {
        // A step of zero would keep the loops below from ending.
        if (texture.Width <= 0 || texture.Height <= 0)
            return;
        for (float y = 0; y < area.Height; y += texture.Height)
        {
            // The last row and column are cropped, not squeezed. An image of 40 fills 100 as 40,
            // 40 and 20.
            float height = Math.Min(texture.Height, area.Height - y);
            for (float x = 0; x < area.Width; x += texture.Width)
            {
                float width = Math.Min(texture.Width, area.Width - x);
                mesh.AddPicture(texture, new Rect(area.X + x, area.Y + y, width, height), new Rect(0, 0, width, height));
            }
        }
    }

    /// <summary>Adds an anti-aliased convex polygon. Its points must be in clockwise order.</summary>
    public static void AddConvex(this Mesh mesh, ReadOnlySpan<Vector2> points, Color color)
    {
        int count = points.Length;
        if (count < 3)
            return;
        // Slightly more indices than needed: the inside takes two triangles fewer than there are
        // points, and the border takes two per edge.
        int first = mesh.Reserve(vertices: count * 2, indices: count * 9);
        for (int i = 0; i < count; i++)
        {
            var normal = CornerNormal(points[(i + count - 1) % count], points[i], points[(i + 1) % count]);
            // The true edge runs through the middle of the fade, 0.35 inside its outer rim. Inner
            // vertices get even offsets from the first one, and outer vertices odd ones.
            mesh.AddVertex(points[i] - normal * Feather / 2, color, default);
            mesh.AddVertex(points[i] + normal * Feather / 2, color.WithAlpha(0), default);
        }
        for (int i = 0; i < count; i++)
        {
            int inner = first + i * 2;
            int next = first + (i + 1) % count * 2;
            // The inside is a fan around the first point. The first and last edges touch that
            // point and would only add triangles without an area.
            if (i > 0 && i < count - 1)
                mesh.AddTriangle(first, inner, next);
            mesh.AddTriangle(inner, inner + 1, next);
            mesh.AddTriangle(next, inner + 1, next + 1);
        }
    }

    /// <summary>Adds a closed line along the inside of a polygon. Its points must be in clockwise order.</summary>
    public static void AddOutline(this Mesh mesh, ReadOnlySpan<Vector2> points, float width, Color color)
    {
        int count = points.Length;
        if (count < 3 || width <= 0)
            return;
        int first = mesh.Reserve(vertices: count * 4, indices: count * 18);
        for (int i = 0; i < count; i++)
        {
            var normal = CornerNormal(points[(i + count - 1) % count], points[i], points[(i + 1) % count]);
            // Four vertices per point, from the outside in: clear, opaque, opaque, clear. With a
            // width of 2 they lie at 0.35, -0.35, -1.65 and -2.35 along the normal. The three
            // bands between them are the outer fade, the line and the inner fade.
            mesh.AddVertex(points[i] + normal * Feather / 2, color.WithAlpha(0), default);
            mesh.AddVertex(points[i] - normal * Feather / 2, color, default);
            mesh.AddVertex(points[i] - normal * (width - Feather / 2), color, default);
            mesh.AddVertex(points[i] - normal * (width + Feather / 2), color.WithAlpha(0), default);
        }
        for (int i = 0; i < count; i++)
        {
            for (int band = 0; band < 3; band++)
            {
                int here = first + i * 4 + band;
                int next = first + (i + 1) % count * 4 + band;
                mesh.AddTriangle(here, next, next + 1);
                mesh.AddTriangle(here, next + 1, here + 1);
            }
        }
    }

    /// <summary>The direction in which a corner moves when both of its edges move outwards by 1.</summary>
    static Vector2 CornerNormal(Vector2 before, Vector2 at, Vector2 after)
    {
        var first = Normal(before, at);
        var second = Normal(at, after);
        var sum = first + second;
        float length = sum.LengthSquared();
        // Dividing by the squared length makes the corner move further than its edges do. At a
        // right angle, the normals (0, -1) and (1, 0) give (1, -1). If the edges almost fold back
        // on each other, the result would become a long spike, so the second edge's normal is
        // used.
        return length < 0.1f ? second : sum * (2 / length);
    }

    static Vector2 Normal(Vector2 from, Vector2 to)
    {
        var along = to - from;
        float length = along.Length();
        // Points outwards for clockwise points, as y grows downwards: an edge to the right gives
        // (0, -1). Points that coincide give zero, since dividing by their distance would yield
        // NaN.
        return length == 0 ? Vector2.Zero : new Vector2(along.Y, -along.X) / length;
    }
}
