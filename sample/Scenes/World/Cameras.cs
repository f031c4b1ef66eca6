using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Scenes;

/// <summary>
/// Three cameras: one draws the whole meadow into a texture, the main one draws the meadow and that texture on
/// a board, and the last one draws a badge over everything, without perspective.
/// </summary>
public sealed class Cameras : TestScene
{
    const int BoardLayer = 9;
    const int OverlayLayer = 10;

    protected override void Build()
    {
        var main = Meadow.AddCamera();
        main.CullingMask = ~(1 << OverlayLayer);
        var (tree, stone) = (Ink.Tree(), Ink.Stone());
        for (int i = 0; i < 8; i++)
            Meadow.Stand(i % 3 == 0 ? stone : tree, 4 * MathF.Cos(i * 0.8f) - 1, 3 * MathF.Sin(i * 0.8f));
        Meadow.Lay(Ink.Paving(), -1, -1, new Vector2(3, 2));

        var map = Screen.Gpu.CreateTexture(256, 256, TextureKind.DepthTarget, TextureWrap.Clamp, smooth: true, []);
        var above = new SceneObject("map camera").Add<Camera>();
        (above.Depth, above.Target, above.Background) = (-1, map, Ink.Earth);
        (above.Orthographic, above.OrthographicSize, above.CullingMask) = (true, 4.8f, main.CullingMask & ~(1 << BoardLayer));
        above.Transform.Position = new Vector3(-1, 20, -13);
        above.Transform.LookAt(new Vector3(-1, 0.7f, 0));

        var board = Meadow.Stand(new Sprite(map, map.Area) { Pivot = new Vector2(0.5f, 0) }, 4.2f, -2.5f);
        board.SortingOrder = 5;
        Meadow.Frame(board);
        board.Object.SetLayerOfAll(BoardLayer);

        var overlay = new SceneObject("overlay camera").Add<Camera>();
        (overlay.Depth, overlay.Clear, overlay.CullingMask) = (1, ClearMode.Depth, 1 << OverlayLayer);
        // In narrow windows, the view is higher, so that the badge at its left edge stays visible.
        (overlay.Orthographic, overlay.OrthographicSize) = (true, 3.6f * Meadow.HeightFactor(overlay));
        var badge = Meadow.Stand(Ink.Leaf(), -5, 2.2f);
        badge.Object.Layer = OverlayLayer;
        badge.Transform.Position = new Vector3(-5.2f, 2, 5);
        badge.Transform.EulerAngles = Vector3.Zero;
        badge.Size = new Vector2(1.2f);
    }
}
