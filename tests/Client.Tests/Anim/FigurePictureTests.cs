/*
 * Draws scenes with animated figures in a fresh client and hands them to PictureCheck, and checks
 * that the shaders can be loaded and prepared. Most tests just name a scene and the number of
 * frames or the size. ResetColors_RestoreTheOriginalImage compares its own pictures with each
 * other instead, and Shaders_Compile needs no scene.
 */
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tests;
using Play.Scenes;

namespace Game.Tests;

public sealed class FigurePictureTests
{
    [Fact]
    public void Creatures_LookAsExpected() => FreshClient.Run(static () => PictureCheck.Scene(new Lineup(), width: 1280, height: 720));

    [Fact]
    public void Creatures_TurnAndRun() => FreshClient.Run(static () => PictureCheck.Scene(new Figures(), frames: 100));

    [Fact]
    public void Players_ChangeTheirClothes() => FreshClient.Run(static () => PictureCheck.Scene(new Wardrobe()));

    [Fact]
    public void FadingPlayer_ShowsNoOverlaps() => FreshClient.Run(static () => PictureCheck.Scene(new Fading()));

    /// <summary>Changed colours must also appear while the animation is paused.</summary>
    [Fact]
    public void ResetColors_RestoreTheOriginalImage() => FreshClient.Run(static () => PictureCheck.Offscreen(320, 180, static () =>
    {
        var scene = new Lineup();
        scene.Open();
        // OfType drops the objects without a renderer. The array keeps the same figures for all
        // later steps.
        var figures = World.Objects.Select(static shown => shown.Get<JAnimRender>()).OfType<JAnimRender>().ToArray();
        // Paused before the first picture, because a moving figure would change the pixels by
        // itself and hide the effect of the colours.
        Array.ForEach(figures, static figure => figure.Pause = true);
        PictureCheck.TakePicture(frames: 2);

        // Disabled figures stay visible, but aren't updated. The same happens when an animation has ended.
        byte[] before = Look(static figure => figure.Enabled = false);
        byte[] red = Look(static figure => figure.AddColor = new Color(0.5f, 0, 0));
        // The added red is still set, so this picture differs from the last one by the
        // transparency alone.
        byte[] faded = Look(static figure => figure.ModelColor = Color.White.WithAlpha(0.5f));
        Assert.NotEqual(before, red);
        Assert.NotEqual(red, faded);
        // Adding black and multiplying by opaque white change nothing, so both settings are
        // neutral again. The pixels must match exactly, although the figures are still disabled.
        Assert.Equal(before, Look(static figure => (figure.AddColor, figure.ModelColor) = (Color.Black, Color.White)));
        scene.Close();

        // Applies a change to all figures and returns the pixels after two more frames. Changes
        // accumulate from call to call, so the order of the calls matters.
        byte[] Look(Action<JAnimRender> change)
        {
            Array.ForEach(figures, change);
            return PictureCheck.TakePicture(frames: 2).Pixels;
        }
    }));

    [Fact]
    public void Players_AreShownInWindows() => FreshClient.Run(static () => PictureCheck.Scene(new Portraits(), frames: 30));

    [Fact]
    public void CharacterCreation_ShowsASmallWorld() => FreshClient.Run(static () => PictureCheck.Scene(new SmallWorld(), frames: 8));

    [Fact]
    public void Shaders_Compile() => FreshClient.Run(static () => PictureCheck.Offscreen(16, 16, static () =>
    {
        // The folders must exist before the shaders are loaded from them.
        AssetFolders.SetUp();
        var shaders = ShaderConst.Instance.LoadAll().ToArray();
        // Needed because Assert.All also passes for an empty list.
        Assert.NotEmpty(shaders);
        // The name is the failure message, so that a shader that can't be prepared can be
        // identified.
        Assert.All(shaders, static shader => Assert.True(Screen.Gpu.Prepare(shader), shader.Name));
        Assert.All(names, static name => Assert.NotNull(ShaderConst.Instance.LoadShader(name)));
        Assert.NotNull(ShaderConst.Instance.LoadShader("Sprite"));
        // An unknown name gives null instead of an exception, which is what makes the checks for
        // null above meaningful.
        Assert.Null(ShaderConst.Instance.LoadShader("Tovrin/Unknown"));
    }));

    /// <summary>The shaders that materials and scripts use.</summary>
    static readonly string[] names =
    [
        "Tovrin/NewUnitShaderXrayNoLight", "Tovrin/3DObjectUnlitTex", "Velmora/BlitCopyShader", "Tovrin/Combine_ColorCube",
        "Tovrin/GroundUIShader", "Tovrin/NewUnitShader", "Tovrin/NewUnitShaderAlpha", "Tovrin/NewUnitShaderGround",
        "Tovrin/Particle/NewUnitShaderIndication", "Tovrin/NewUnitShaderNoLight", "Tovrin/NewUnitShaderXray",
        "Tovrin/RectangleLightMask", "Tovrin/ScreenEffMaskFlow", "Tovrin/ShadowShader", "Tovrin/Particle/Additive",
        "Tovrin/Particle/AlphaBlended", "Tovrin/Particle/AlphaBlendedAlphaCull", "Tovrin/TerrainFalloffShader",
        "Tovrin/TerrainOceanFloorShader", "Tovrin/TerrainOceanShader", "Tovrin/TerrainPathShader", "Tovrin/TerrainRoadShader",
        "Tovrin/TerrainShader", "Tovrin/TerrainWebShader", "Tovrin/UnitLight", "Tovrin/UnitShaderDepth", "Tovrin/UnitShaderLight",
        "Tovrin/Particle/UV_Effect_Base_Mask", "Tovrin/Particle/UV_Effect_Dynamatic_Mask", "Tovrin/WaterShader",
    ];
}
