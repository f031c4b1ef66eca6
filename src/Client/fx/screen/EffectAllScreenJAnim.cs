using System.Numerics;

namespace Game;

/// <summary>For scripts: plays an animation over the whole picture.</summary>
[ForScripts]
public sealed class EffectAllScreenJAnim : EffectAllScreen
{
    JAnimRender? anim;
    Vector3 position;

    public override Vector3 Position
    {
        get => position;
        set => position = value;
    }

    /// <summary>Loads the animation. Call <see cref="EffectBase.Start"/> first.</summary>
    /// <param name="name">The assets to load.</param>
    /// <param name="build">The set of images.</param>
    /// <param name="bank">The set of animations.</param>
    public void LoadJAnim(string name, string build, string bank)
    {
        if (EffectGameObjectRoot is not { } shown)
            return;
        shown.Layer = Layer;
        anim = shown.GetOrAdd<JAnimRender>();
        anim.AddAssets(name);
        anim.SetBank(bank);
        anim.SetBuild(build);
        (anim.NoLight, anim.PlayLoop) = (true, true);
        anim.ShowAtOnce();
    }

    public void Play(string? animation)
    {
        if (!string.IsNullOrEmpty(animation) && anim?.AnimName != animation)
            anim?.Play(animation);
    }
}
