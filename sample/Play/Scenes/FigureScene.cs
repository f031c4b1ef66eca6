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

    /// <summary>Figures have the same rotation as the camera, so that they face it.</summary>
    static Vector3 cameraAngles;
    static Texture? shadow;

    /// <param name="width">The visible width of the ground.</param>
    protected static void AddCamera(float width)
    {
        shadow = CreateShadow();
        Color.TryParse("#8d9a63", out var grass);
        var camera = new SceneObject("Main Camera").Add<Camera>();
        (camera.FieldOfView, camera.Background) = (30, grass);
        float distance = width / 2 / camera.Aspect / MathF.Tan(float.DegreesToRadians(camera.FieldOfView / 2));
        camera.Transform.EulerAngles = cameraAngles = new Vector3(40, 0, 0);
        camera.Transform.Position = -camera.Transform.Forward * distance;
    }

    protected static JAnimRender Stand(string figure, float x, float z, ActorFaceEnum face, string animation = "idle_loop")
    {
        var standing = new SceneObject(figure);
        standing.Transform.Position = new Vector3(x, 0, z);
        standing.Transform.EulerAngles = cameraAngles;
        standing.Transform.LocalScale = new Vector3(Scale);
        AddShadow(standing.Transform);
        return Animate(standing, figure, face, animation);
    }

    /// <summary>Gives an object the look and animation of a figure.</summary>
    public static JAnimRender Animate(SceneObject target, string figure, ActorFaceEnum face, string animation = "idle_loop")
    {
        var renderer = target.Add<JAnimRender>();

        // Screenshots must not depend on loading times.
        renderer.BLoadAsync = false;
        renderer.AddAssets(figure);

        // A build contains the images of a figure, and a bank contains its animations.
        renderer.SetBuild(figure);
        renderer.SetBank(figure);
        renderer.UpdateFace((int)face);
        renderer.Play(animation, face, isLoop: true);
        return renderer;
    }

    /// <summary>Parses a colour for hair. In the images of figures, hair is white, because players choose its colour.</summary>
    public static Color HairColor(string color) => Color.TryParse(color, out var parsed) ? parsed : throw new FormatException(color);

    static void AddShadow(Transform figure)
    {
        var renderer = new SceneObject("shadow", figure).Add<SpriteRenderer>();
        renderer.Transform.EulerAngles = new Vector3(90, 0, 0);
        (renderer.Sprite, renderer.Size, renderer.SortingOrder) = (new Sprite(shadow!, shadow!.Area), new Vector2(2, 1.5f), -1);
    }

    /// <summary>A soft round shadow.</summary>
    static Texture CreateShadow()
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
