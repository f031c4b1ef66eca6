/*
 * Draws whole scenes and compares the result with expected pixels. PictureCheck does the drawing
 * and the comparison with stored images, to which the tests contribute a scene name and, for the
 * controls, simulated input. The last test builds its own objects and examines a single pixel.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;
using InputEvent = Engine.Display.InputEvent;

namespace Engine.Tests.Graphics;

[Collection(nameof(EngineThread))]
public sealed class SceneTests
{
    [Theory]
    [InlineData("shapes")]
    [InlineData("materials")]
    [InlineData("targets")]
    [InlineData("pictures")]
    public void Scene_LooksLikeTheStoredImage(string scene) => PictureCheck.Scene(scene);

    [Fact]
    public void Controls_ReactToInput() => PictureCheck.Scene("controls", simulateInput: window =>
    {
        // The key and the text are separate events, as a text field needs the latter. The button
        // isn't released, so the picture shows the controls while it is held.
        window.Enqueue(new InputEvent(InputKind.KeyDown, Code: (int)Key.W));
        window.Enqueue(new InputEvent(InputKind.Text, Text: "w"));
        window.Enqueue(new InputEvent(InputKind.PointerDown, 400, 200, Code: 1, Clicks: 1));
    });

    /// <summary>The figure in an open bag must not hide parts of a figure in a window above it.</summary>
    [Fact]
    public void LaterSceneObject_CoversTheOneBelowIt() => PictureCheck.Offscreen(16, 16, static () =>
    {
        // Both quads cover the same pixels at different depths. The red one is added to the UI
        // later and must win.
        Show(Color.White, z: 0);
        Show(new Color(1, 0, 0), z: 10);
        Assert.Equal([255, 0, 0, 255], PictureCheck.TakePicture(frames: 2).Pixels[..4]);

        static void Show(Color color, float z)
        {
            var mesh = new Mesh();
            // The quad extends downwards from its origin. Together with the factor of 2000 below,
            // it covers far more than the 16 x 16 picture, including the pixel that is checked.
            mesh.AddQuad(new Vertex(default, default), new Vertex(Vector3.UnitX, default),
                new Vertex(new Vector3(1, -1, 0), default), new Vertex(-Vector3.UnitY, default));
            var renderer = new SceneObject("figure").Add<MeshRenderer>();
            var material = new Material(Shaders.Find("Solid"));
            material.Values.Set("_Color", color);
            (renderer.Mesh, renderer.Material) = (mesh, material);
            var graph = new GGraph();
            GRoot.Instance.AddChild(graph);
            graph.ShowSceneObject(renderer.Object, new Vector3(0, 0, z), new Vector3(2000));
        }
    });
}
