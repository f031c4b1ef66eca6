using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Game;

namespace Play.Scenes;

/// <summary>A plain ground with figures as the game shows them.</summary>
public abstract class FigureScene : GameScene
{
    /// <summary>The scale of all units in the game.</summary>
    public const float Scale = 0.6f;

    public static readonly string[] Creatures =
        ["player", "villager", "mossback", "dockhare", "barleytail", "gloombell", "bramblehog"];

    static Vector3 toCamera;
    static Texture? shade;

    /// <param name="width">The visible width of the ground.</param>
    protected static void AddCamera(float width)
    {
        shade = Shade();
        Color.TryParse("#8d9a63", out var grass);
        var camera = new SceneObject("Main Camera").Add<Camera>();
        (camera.FieldOfView, camera.Background) = (30, grass);
        float distance = width / 2 / camera.Aspect / MathF.Tan(float.DegreesToRadians(camera.FieldOfView / 2));
        camera.Transform.EulerAngles = toCamera = new Vector3(40, 0, 0);
        camera.Transform.Position = -camera.Transform.Forward * distance;
    }

    protected static JAnimRender Stand(string figure, float x, float z, ActorFaceEnum face, string animation = "idle_loop")
    {
        var standing = new SceneObject(figure);
        standing.Transform.Position = new Vector3(x, 0, z);
        standing.Transform.EulerAngles = toCamera;
        standing.Transform.LocalScale = new Vector3(Scale);
        AddShade(standing.Transform);
        return Animate(standing, figure, face, animation);
    }

    /// <summary>Gives an object the look and animation of a figure.</summary>
    public static JAnimRender Animate(SceneObject target, string figure, ActorFaceEnum face, string animation = "idle_loop")
    {
        var renderer = target.Add<JAnimRender>();

        // Screenshots must not depend on loading times.
        renderer.BLoadAsync = false;
        renderer.AddAssets(figure);
        renderer.SetBuild(figure);
        renderer.SetBank(figure);
        renderer.UpdateFace((int)face);
        renderer.Play(animation, face, isLoop: true);
        return renderer;
    }

    /// <summary>Hair is white by default, because players choose its colour.</summary>
    public static Color Hair(string color) => Color.TryParse(color, out var parsed) ? parsed : throw new FormatException(color);

    static void AddShade(Transform figure)
    {
        var shadow = new SceneObject("shade", figure).Add<SpriteRenderer>();
        shadow.Transform.EulerAngles = new Vector3(90, 0, 0);
        (shadow.Sprite, shadow.Size, shadow.SortingOrder) = (new Sprite(shade!, shade!.Area), new Vector2(2, 1.5f), -1);
    }

    /// <summary>A soft round shadow.</summary>
    static Texture Shade()
    {
        const int Size = 64;
        byte[] pixels = new byte[Size * Size * 4];
        for (int i = 0; i < Size * Size; i++)
        {
            var toMiddle = new Vector2(i % Size, i / Size) / (Size / 2f) - Vector2.One;
            pixels[i * 4 + 3] = (byte)(70 * Math.Clamp(3 - 3 * toMiddle.Length(), 0, 1));
        }
        return Screen.Gpu.CreateTexture(Size, Size, TextureKind.Color, TextureWrap.Clamp, smooth: true, pixels);
    }
}
