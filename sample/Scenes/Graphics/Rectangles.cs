using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Graphics;

namespace Scenes;

/// <summary>Flat rectangles in the order in which they were added, for test scenes without scene objects.</summary>
sealed class Rectangles
{
    readonly List<DrawItem> items = [];

    public void Clear() => items.Clear();

    /// <param name="area">A negative width shows the back.</param>
    /// <param name="z">The distance from the viewer.</param>
    public void Add(
        Box area, Material material, Color? color = null, ShaderValues? values = null,
        float z = 0, Box? clip = null, float repeat = 1)
    {
        uint packed = (color ?? Color.White).Packed;
        var mesh = new Mesh();
        mesh.AddQuad(
            new Vertex(new Vector3(area.X, area.Y, z), new Vector2(0, repeat), packed),
            new Vertex(new Vector3(area.X + area.Width, area.Y, z), new Vector2(repeat, repeat), packed),
            new Vertex(new Vector3(area.X + area.Width, area.Y + area.Height, z), new Vector2(repeat, 0), packed),
            new Vertex(new Vector3(area.X, area.Y + area.Height, z), new Vector2(0, 0), packed));
        items.Add(new DrawItem
        {
            Mesh = mesh,
            Count = mesh.IndexCount,
            Material = material,
            Values = values,
            World = Matrix4x4.Identity,
            Clip = clip,
        });
    }

    /// <param name="target">If null, the window.</param>
    public void Draw(IGpu gpu, Texture? target, Box view, Color background)
    {
        var pass = DrawPass.Flat(target, view);
        pass.ClearColor = background;
        pass.ClearDepth = true;
        gpu.Draw(pass, CollectionsMarshal.AsSpan(items));
    }
}
