/*
 * Checks the image that draws minimap icons: its look against a stored picture, and its mesh
 * through a NullGpu that keeps the passes of the last frame. The second test opens the screen
 * itself, adds the image to GRoot and calls GameLoop.Step to have it drawn.
 */
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Tests;
using Engine.Ui;
using Play.Scenes;

namespace Game.Tests;

public sealed class MinimapImageTests
{
    [Fact]
    public void MinimapIcons_LookAsStored() => FreshClient.Run(static () =>
        PictureCheck.Scene(new Signs(), frames: 2, width: 1280, height: 720));

    [Fact]
    public void ManyMinimapIcons_AreDrawnInOrderWithOneCall() => FreshClient.Run(static () =>
    {
        const int icons = 500;
        var gpu = new NullGpu();
        Screen.Open(new ScriptedWindow(1280, 720, gpu));
        var corners = new LinkedList<GMinimapImage.MeshInfo>();
        // Four corners make an icon. Corner 7 belongs to icon 1, whose number serves as x and as
        // priority, so x later tells which icon was drawn.
        for (int corner = 0; corner < icons * 4; corner++)
        {
            var added = new GMinimapImage.MeshInfo();
            added.SetArgs(Vector2.Zero, x: corner / 4, y: 0, u: 0, v: 0, priority: corner / 4);
            corners.AddLast(added);
        }

        // An incomplete icon at the end is ignored.
        corners.AddLast(new GMinimapImage.MeshInfo());
        var atlas = gpu.CreateTexture(8, 8, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
        var image = new GMinimapImage { Size = new Vector2(2048), Texture = new UITexture(atlas), customMeshInfo = corners };
        GRoot.Instance.AddChild(image);
        GameLoop.Step();
        var drawn = Assert.Single(gpu.LastFrame.SelectMany(pass => pass.Items));
        // Two triangles per icon take 6 indices, so 500 icons give 3000; the extra corner adds
        // none.
        Assert.Equal(icons * 6, drawn.Count);
        var order = drawn.Mesh.Indices.AsSpan(drawn.First, drawn.Count).ToArray()
            .Select(index => (int)drawn.Mesh.Vertices[index].Position.X);
        Assert.Equal(Enumerable.Range(0, icons * 6).Select(index => index / 6), order);

        image.customMeshInfo = null;
        GameLoop.Step();
        Assert.Empty(gpu.LastFrame.SelectMany(pass => pass.Items));
    });
}
