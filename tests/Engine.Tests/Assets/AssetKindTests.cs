/*
 * Checks what comes out of a bundle when templates, scenes, materials and shaders are written as
 * JSON or shader text. Most tests hand such text to Pack, which writes it to the temporary file
 * with a fixed picture, atlas and material, and returns the opened bundle. They then load an
 * asset, instantiate it and look at the objects and at the captured errors. The component classes
 * at the end exist to be named in templates, and have to be registered with ComponentTypes.Add
 * before a template that names them is loaded. Each test unloads its bundle last, before Dispose
 * deletes the file.
 */
using System.Numerics;
using System.Text;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tests.Scenes;

namespace Engine.Tests.Assets;

public sealed class AssetKindTests : WorldTest, IDisposable
{
    /// <summary>
    /// Paths are relative to the asset that contains them, so "../art/glow.mat" in
    /// things/lantern.prefab means art/glow.mat. The part after "#" picks one sprite of the atlas.
    /// Pack supplies the assets named here, so the names must match those in Pack.
    /// </summary>
    const string Lantern = """
        {
          // Comments are allowed, because people write these files.
          "Name": "lantern", "Layer": "Default", "Position": [1, 2, 3], "Angles": [0, 90, 0],
          "Components": {
            "SpriteRenderer": { "Sprite": "../art/lights.spriteatlas#lamp", "Color": "#ff0000", "SortingOrder": 7 },
            "ParticleSystem": { "Bursts": [{ "Time": 1, "Count": 5 }], "Materials": ["../art/glow.mat"], "Rate": 3 }
          },
          "Children": [{ "Name": "shadow", "Active": false, "Scale": [2, 2, 2] }]
        }
        """;

    /// <summary>
    /// GetTempFileName already creates an empty file, which Pack overwrites. A second call of Pack
    /// in the same test would therefore replace the file of the first bundle.
    /// </summary>
    readonly string path = Path.GetTempFileName();
    /// <summary>
    /// Collects logged errors, so that tests can demand exactly one or none.
    /// </summary>
    readonly CapturedLog errors = new(LogLevel.Error);

    public void Dispose()
    {
        errors.Dispose();
        File.Delete(path);
    }

    [Fact]
    public void Template_CreatesObjectsWithTheirAssets() => InWorld(() =>
    {
        var bundle = Pack(("things/lantern.prefab", AssetKind.Template, Lantern));
        var loading = bundle.LoadAsync("things/lantern.prefab");
        // The test occupies the engine's thread, so it has to run the waiting work itself until
        // the request is done.
        while (!loading.Done)
            MainThread.Run();
        var template = (ObjectTemplate)loading.Result!;
        // Two objects are made because the second one shows whether the template survives its
        // first use, and whether the copies share anything.
        var first = template.Instantiate();
        var second = template.Instantiate();
        Assert.Equal(new Vector3(1, 2, 3), second.Transform.Position);
        Assert.Equal(90, second.Transform.EulerAngles.Y);
        Assert.False(second.Transform.Find("shadow")!.Object.Active);

        var sprite = second.Get<SpriteRenderer>()!;
        Assert.Equal((7, new Color(1, 0, 0), "lamp"), (sprite.SortingOrder, sprite.Color, sprite.Sprite!.Name));
        // This is the area that the atlas in Pack gives to "lamp", not the whole picture of 2 by 2
        // pixels.
        Assert.Equal(new Box(1, 0, 1, 2), sprite.Sprite.Area);
        var sparks = second.Get<ParticleSystem>()!;
        Assert.Equal(new Burst(1, 5), Assert.Single(sparks.Bursts));
        // With a shared list, changing the bursts of one object would change those of the other.
        Assert.NotSame(first.Get<ParticleSystem>()!.Bursts, sparks.Bursts);

        // The template has already loaded this material by a relative path. Loading it by its full
        // name must give the same instance, not a second copy.
        var glow = (Material)bundle.Load("art/glow.mat")!;
        Assert.Same(glow, sparks.Material);
        Assert.Equal("Sprite", glow.Shader.Name);
        Assert.Equal(Blend.Add, glow.State.Blend);
        // The file gives only two numbers, [1, 2], and the rest of the vector is filled with
        // zeros.
        Assert.Equal(new Vector4(1, 2, 0, 0), glow.Values.GetVector("_Drift"));
        // A value of true in the material file arrives as the number 1.
        Assert.Equal(1, glow.Values.GetFloat("_SOFT_ON"));
        // The picture is reached in two ways, through the atlas and through the material, but must
        // become a single texture.
        Assert.Same(sprite.Sprite.Texture, glow.Values.GetTexture("_MainTex"));
        Assert.Equal(TextureWrap.Repeat, sprite.Sprite.Texture.Wrap);
        Assert.Empty(errors);
        bundle.Unload(withAssets: true);
        Assert.False(sprite.Sprite.Texture.Alive);
    });

    /// <summary>
    /// The cases are text that ends too early, an unknown property, an unknown component, an
    /// unknown setting, a value of the wrong type, and a path that climbs too far: from things/,
    /// "../../" ends one folder above the root of the bundle.
    /// </summary>
    [Theory]
    [InlineData("{ \"Name\": \"a\", ", "can't be loaded")]
    [InlineData("{ \"Nmae\": \"a\" }", "Nmae")]
    [InlineData("{ \"Components\": { \"SpriteRendrer\": {} } }", "there is no component \"SpriteRendrer\"")]
    [InlineData("{ \"Components\": { \"Camera\": { \"Depht\": 1 } } }", "Camera has no setting \"Depht\"")]
    [InlineData("{ \"Components\": { \"Camera\": { \"Depth\": \"deep\" } } }", "\"Depth\" can't be \"deep\"")]
    [InlineData("{ \"Components\": { \"SpriteRenderer\": { \"Sprite\": \"../../up.png\" } } }", "leads out of the bundle")]
    public void MistakeInATemplate_IsReported(string text, string error) => InWorld(() =>
    {
        var bundle = Pack(("things/broken.prefab", AssetKind.Template, text));
        Assert.Null(bundle.Load("things/broken.prefab"));
        Assert.Contains(error, Assert.Single(errors));
        // A broken template must not spoil the bundle for its other assets.
        Assert.NotNull(bundle.Load("art/glow.mat"));
        bundle.Unload(withAssets: true);
    });

    [Fact]
    public void MissingAsset_DoesNotAffectOthers() => InWorld(() =>
    {
        // The first template names a material that isn't in the bundle. The second one names
        // itself, since "loop.prefab" is resolved within things/.
        var bundle = Pack(
            ("things/bare.prefab", AssetKind.Template, Lantern.Replace("glow.mat", "gone.mat")),
            ("things/loop.prefab", AssetKind.Template, """{ "Components": { "Spawner": { "Template": "loop.prefab" } } }"""));
        var sparks = ((ObjectTemplate)bundle.Load("things/bare.prefab")!).Instantiate().Get<ParticleSystem>()!;
        Assert.Null(sparks.Material);
        Assert.Contains("has no art/gone.mat", Assert.Single(errors));

        // The error about the missing material has to go, or the next Assert.Single would find
        // two.
        errors.Clear();
        ComponentTypes.Add(typeof(Spawner).Assembly, typeof(Spawner).Namespace!);
        var loop = ((ObjectTemplate)bundle.Load("things/loop.prefab")!).Instantiate();
        Assert.Null(loop.Get<Spawner>()!.Template);
        Assert.Contains("it refers to itself", Assert.Single(errors));
        bundle.Unload(withAssets: true);
    });

    [Fact]
    public void ComponentsOfATemplate_CanReferToEachOther() => InWorld(() =>
    {
        // Templates name components by text, so the types of this namespace must be registered
        // before the template is loaded.
        ComponentTypes.Add(typeof(Follower).Assembly, typeof(Follower).Namespace!);
        var bundle = Pack(("things/pair.prefab", AssetKind.Template, """
            { "Components": { "Follower": { "Leader": "front" } }, "Children": [{ "Name": "front", "Components": { "Camera": {} } }] }
            """));
        var template = (ObjectTemplate)bundle.Load("things/pair.prefab")!;
        // The first object stays in the world on purpose: the second one must refer to its own
        // child, not to the child of the first.
        template.Instantiate();
        var pair = template.Instantiate();
        Assert.Same(pair.Transform.Find("front")!.Object.Get<Camera>(), pair.Get<Follower>()!.Leader);
        Assert.Empty(errors);
        bundle.Unload(withAssets: true);
    });

    [Fact]
    public void SettingOfATemplate_CanChangeAComponentThatFollows() => InWorld(() =>
    {
        ComponentTypes.Add(typeof(Dye).Assembly, typeof(Dye).Namespace!);
        // The order matters here. Setting the color of Dye adds a SpriteRenderer before the
        // template comes to its own entry for one. That entry must then configure the existing
        // component, or either the color or the sorting order would be lost.
        var bundle = Pack(("things/flag.prefab", AssetKind.Template, """
            { "Components": { "Dye": { "Color": "#ff0000" }, "SpriteRenderer": { "SortingOrder": 7 } } }
            """));
        var sprite = ((ObjectTemplate)bundle.Load("things/flag.prefab")!).Instantiate().Get<SpriteRenderer>()!;
        Assert.Equal((7, new Color(1, 0, 0)), (sprite.SortingOrder, sprite.Color));
        bundle.Unload(withAssets: true);
    });

    [Fact]
    public void LoadingScene_ReplacesTheOldOneWhenComplete() => InWorld(() =>
    {
        var bundle = Pack(("meadow.scene", AssetKind.Scene, $$"""[{ "Name": "Main Camera", "Components": { "Camera": {} } }]"""));
        Assert.True(bundle.HasScenes);
        var old = new SceneObject("old");
        var load = SceneLoader.Load("meadow.scene", bundle.LoadAsync("meadow.scene"));
        // A frame passes before the request is complete, and the old scene must survive it.
        World.Frame();
        Assert.True(old.Alive);
        while (!load.Done)
        {
            MainThread.Run();
            World.Frame();
        }
        Assert.True(load.Succeeded);
        Assert.False(old.Alive);
        Assert.NotNull(Camera.Main);

        // A scene that can't be loaded must leave the current one in place, so the camera of the
        // meadow is still there afterwards.
        load = SceneLoader.Load("gone.scene", bundle.LoadAsync("gone.scene"));
        while (!load.Done)
        {
            MainThread.Run();
            World.Frame();
        }
        Assert.False(load.Succeeded);
        Assert.NotNull(Camera.Main);
        bundle.Unload(withAssets: true);
    });

    [Fact]
    public void ObjectFromATemplate_IsDrawnWithItsShader() => PictureCheck.Offscreen(64, 64, () =>
    {
        // The wall is 2 by 2 units and covers the view from its left to its right edge. Its
        // material finds the shader by name, and the shader includes paint.glsl from the bundle.
        // The left half gets _Paint, the right half white.
        var bundle = Pack(
            ("eye.prefab", AssetKind.Template, """
                { "Position": [0, 0, -5], "Components": { "Camera": { "Orthographic": true, "OrthographicSize": 1 } } }
                """),
            ("wall.prefab", AssetKind.Template, """
                { "Components": { "SpriteRenderer": { "Sprite": "art/lights.png", "Size": [2, 2], "Materials": ["wall.mat"] } } }
                """),
            ("wall.mat", AssetKind.Material, """{ "Shader": "Test/Wall", "Values": { "_Paint": "#ff8000" } }"""),
            ("wall.shader", AssetKind.Shader, "#include paint.glsl\nvoid main() { color = paint(uv); }"),
            ("paint.glsl", AssetKind.Data, """
                uniform vec4 _Paint;
                vec4 paint(vec2 at) { return at.x < 0.5 ? _Paint : vec4(1); }
                """));
        // The material says "Test/Wall", which is no path in the bundle, so this hook has to be
        // set before the wall is loaded. It is static and holds on to the bundle, hence it is
        // cleared before unloading.
        Shaders.FindElsewhere = name => name == "Test/Wall" ? (Shader?)bundle.Load("wall.shader") : null;
        ((ObjectTemplate)bundle.Load("eye.prefab")!).Instantiate();
        ((ObjectTemplate)bundle.Load("wall.prefab")!).Instantiate();
        var picture = PictureCheck.TakePicture(2);
        // "#ff8000" is 255, 128, 0. A pixel has four bytes, so the last one of the first row,
        // number 63, starts at byte 252.
        Assert.Equal([255, 128, 0], picture.Pixels[..3]);
        Assert.Equal([255, 255, 255], picture.Pixels[(63 * 4)..(63 * 4 + 3)]);
        Shaders.FindElsewhere = null;
        bundle.Unload(withAssets: true);
    });

    /// <summary>Creates a bundle with the given assets and some others to which they can refer.</summary>
    Bundle Pack(params (string Name, AssetKind Kind, string Text)[] assets)
    {
        // Four pixels of four bytes make 16.
        var picture = new Picture(2, 2, new byte[16]);
        const string Atlas = """
            { "Textures": ["lights.png"], "Sprites": { "lamp": { "Area": { "X": 1, "Y": 0, "Width": 1, "Height": 2 } } } }
            """;
        const string Glow = """
            { "Shader": "Sprite", "State": { "Blend": "Add" },
              "Values": { "_MainTex": "lights.png", "_Drift": [1, 2], "_SOFT_ON": true } }
            """;
        // The block closes the file before Bundle.Open reads it.
        using (var file = File.Create(path))
        {
            BundleFile.Write(file, [
                .. assets.Select(asset => (asset.Name, asset.Kind, Encoding.UTF8.GetBytes(asset.Text))),
                ("art/lights.png", AssetKind.Picture, PictureReader.Pack(picture, TextureWrap.Repeat)),
                ("art/lights.spriteatlas", AssetKind.Atlas, Encoding.UTF8.GetBytes(Atlas)),
                ("art/glow.mat", AssetKind.Material, Encoding.UTF8.GetBytes(Glow)),
            ]);
        }
        return Bundle.Open(path)!;
    }
}

/// <summary>A component that refers to another one.</summary>
public sealed class Follower : Component
{
    /// <summary>
    /// A template gives the name of an object here, and the property receives the Camera of that
    /// object.
    /// </summary>
    public Camera? Leader { get; set; }
}

/// <summary>A component that changes another one, and adds it if necessary.</summary>
public sealed class Dye : Component
{
    public Color Color
    {
        // Even reading the color adds a SpriteRenderer if there is none.
        get => Object.GetOrAdd<SpriteRenderer>().Color;
        set => Object.GetOrAdd<SpriteRenderer>().Color = value;
    }
}

/// <summary>A component that refers to a template.</summary>
public sealed class Spawner : Component
{
    public ObjectTemplate? Template { get; set; }
}
