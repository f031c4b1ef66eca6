using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Covers the whole picture of the world, below the windows.</summary>
[ForScripts]
public class EffectAllScreen : EffectBase
{
    /// <summary>The layer that only the camera for these effects draws.</summary>
    public const int Layer = 27;

    /// <summary>The proportions for which the templates were made.</summary>
    const float DefaultAspectRatio = 16 / 9f;

    float lastAspectRatio;
    float hideTime;

    /// <summary>The origin, which is in front of the camera for these effects.</summary>
    public override Vector3 Position => Vector3.Zero;

    internal static void AddCamera(SceneObject root)
    {
        var camera = new SceneObject("EffectAllScreenCamera", root.Transform).Add<Camera>();
        camera.Transform.LocalPosition = new Vector3(0, 0, -1);
        (camera.Clear, camera.FieldOfView, camera.CullingMask, camera.Depth) = (ClearMode.Depth, 35, 1 << Layer, 1);
    }

    /// <summary>
    /// How much of the lifetime has passed, from 0 to 1. Afterwards, how much of the fading. Always 1 for an endless effect.
    /// </summary>
    public float Step => LifeTime <= 0 ? 1 : Age <= LifeTime ? Age / LifeTime : hideTime > 0 ? (Age - LifeTime) / hideTime : 1;

    /// <summary>Only used by scripts.</summary>
    /// <param name="seconds">How long the effect fades out after its lifetime; 0 ends it without fading.</param>
    public EffectAllScreen SetHideTime(float seconds)
    {
        hideTime = seconds;
        return this;
    }

    public override EffectBase SetScale(Vector3 scale)
    {
        lastAspectRatio = Camera.Main?.Aspect ?? DefaultAspectRatio;
        base.SetScale(scale);
        EffectGameObjectRoot?.Transform.LocalScale = scale with { X = scale.X * lastAspectRatio / DefaultAspectRatio };
        return this;
    }

    /// <summary>Called in each frame while the effect fades out.</summary>
    public virtual void SetTransparent(float alpha) => SetEffectColor(Color.White with { A = alpha });

    public override void Start() => LoadWithSound();

    public override void Update()
    {
        if (LifeTime > 0 && Age > LifeTime)
        {
            if (Step < 1)
                SetTransparent(1 - Step);
            else if (hideTime > 0)
                DelayRemoveEffectObj(); // It is already invisible.
            else
                Destroy();
        }
        base.Update();
        if (Camera.Main is { } camera && Math.Abs(camera.Aspect - lastAspectRatio) > 0.01f)
            SetScale(Scale);
    }

    protected override void InitObj(SceneObject loaded)
    {
        if (Camera.Main is { } camera)
            camera.CullingMask &= ~(1 << Layer);
    }
}

/// <summary>Ice that grows from the edges into the picture.</summary>
[ForScripts]
public sealed class ColdEffect : EffectAllScreen
{
    const float HeavyStretchTime = 0.5f;

    static readonly int reachProperty = ShaderValue.Id("_Dis");

    ShaderValues? heavyMaterial;
    float heavyStretchStart = -1;
    float heavyStretchEnd = -1;
    double stretchStartTime;

    /// <param name="level">How far the ice grows; 0 for ice only at the edges.</param>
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
        heavyMaterial?.Set(reachProperty, Reach);
    }

    protected override void InitObj(SceneObject loaded)
    {
        base.InitObj(loaded);
        heavyMaterial = loaded.Transform.Find("bing1")?.Object.Get<Renderer>()?.Values();

        // The object is reused, and would show the ice of the previous effect until the first update.
        heavyMaterial?.Set(reachProperty, Reach);
    }

    float Reach => float.Lerp(
        heavyStretchStart, heavyStretchEnd, Math.Clamp((float)(Clock.GameTime - stretchStartTime) / HeavyStretchTime, 0, 1));
}
