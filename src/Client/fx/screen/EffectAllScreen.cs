using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Lies over the whole picture of the world, below the windows.</summary>
[ForScripts]
public class EffectAllScreen : EffectBase
{
    /// <summary>Of what only the camera for such effects sees.</summary>
    public const int Layer = 27;

    /// <summary>For which their templates are drawn.</summary>
    const float DefaultAspectRatio = 16 / 9f;

    float lastAspectRatio;
    Vector3 scale = Vector3.One;
    float hideTime;

    /// <summary>Whatever is in front of that camera.</summary>
    public override Vector3 Position => Vector3.Zero;

    internal static void AddCamera(SceneObject root)
    {
        var camera = new SceneObject("EffectAllScreenCamera", root.Transform).Add<Camera>();
        camera.Transform.LocalPosition = new Vector3(0, 0, -1);
        (camera.Clear, camera.FieldOfView, camera.CullingMask, camera.Depth) = (ClearMode.Depth, 35, 1 << Layer, 1);
    }

    /// <summary>For scripts.</summary>
    /// <param name="seconds">How long it takes to fade, after its time; 0 ends it at once.</param>
    public EffectAllScreen SetHideTime(float seconds)
    {
        hideTime = seconds;
        return this;
    }

    public override EffectBase SetScale(Vector3 scale)
    {
        this.scale = scale;
        lastAspectRatio = Camera.Main?.Aspect ?? DefaultAspectRatio;
        return base.SetScale(scale with { X = scale.X * lastAspectRatio / DefaultAspectRatio });
    }

    public override void Start() => Load();

    public override void Update()
    {
        if (LifeTime > 0 && Age > LifeTime)
            Hide();
        base.Update();
        if (Camera.Main is { } camera && Math.Abs(camera.Aspect - lastAspectRatio) > 0.01f)
            SetScale(scale);
    }

    protected override void InitObj(SceneObject loaded)
    {
        if (Camera.Main is { } camera)
            camera.CullingMask &= ~(1 << Layer);
    }

    void Hide()
    {
        float left = hideTime > 0 ? 1 - (Age - LifeTime) / hideTime : 0;
        if (left > 0)
            SetEffectColor(Color.White with { A = left });
        else
            Destroy();
    }
}

/// <summary>Ice that grows in from the edges, the farther the colder it is.</summary>
[ForScripts]
public sealed class ColdEffect : EffectAllScreen
{
    const float HeavyStretchTime = 0.5f;

    static readonly int reach = ShaderValue.Number("_Dis");

    ShaderValues? heavyMaterial;
    float heavyStretchStart = -1;
    float heavyStretchEnd = -1;
    double stretchStartTime;

    /// <param name="level">0: only at the edges.</param>
    public void SetHeavyStretch(int level)
    {
        heavyStretchStart = Reach;
        stretchStartTime = Clock.GameTime;
        heavyStretchEnd = level switch
        {
            0 => -1,
            1 => -0.3f,
            2 => 0,
            _ => 1,
        };
    }

    public override void Update()
    {
        base.Update();
        heavyMaterial?.Set(reach, Reach);
    }

    protected override void InitObj(SceneObject loaded)
    {
        base.InitObj(loaded);
        heavyMaterial = loaded.Transform.Find("bing1")?.Object.Get<Renderer>()?.Values();
    }

    float Reach => float.Lerp(
        heavyStretchStart, heavyStretchEnd, Math.Clamp((float)(Clock.GameTime - stretchStartTime) / HeavyStretchTime, 0, 1));
}
