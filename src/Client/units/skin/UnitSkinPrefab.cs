/*
 * Attaches a copy of the unit's prefab below PrefabRootObj and controls it through the mesh
 * renderers and particle systems found in it. Initial creates the scene objects and passes the
 * copy to LoadCompleteDB, which collects these parts. Particles start there for a free unit, but
 * for a carried one only in AttachSymbolsComplete. Destroy resets the tint and gives up the copy
 * before the base class clears the scene objects.
 */
using Engine.Audio;
using Engine.Graphics;
using Engine.Scenes;
using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>Shows a unit as a copy of an object template, such as a fire, instead of an animated figure.</summary>
[ForScripts]
public sealed class UnitSkinPrefab : UnitSkinBase
{
    /// <summary>How long particles remain after their unit is destroyed.</summary>
    const int FramesOfFading = 120;

    static readonly int tint = ShaderValue.Id("_TintColor");

    /// <summary>
    /// Both lists hold parts of shownObj, so they are filled and cleared together with it.
    /// </summary>
    readonly List<MeshRenderer> meshRenderLst = [];
    readonly List<ParticleSystem> particleSystems = [];
    SceneObject? shownObj;

    /// <summary>
    /// The tint last applied, which SetEffectColor compares with to skip repeated writes.
    /// </summary>
    public Color CurrentEffectColor { get; private set; } = Color.White;

    /// <summary>
    /// Lowercases only the prefab's name: "Fire" leads to "Effect/1002/Prefabs/fire.prefab".
    /// </summary>
    public string ResPath => $"Effect/1002/Prefabs/{Parent?.Data?.Prefab.ToLowerInvariant()}.prefab";

    public override bool HasParticleSystem => particleSystems.Count > 0;

    public override ActorFaceEnum FaceDirection
    {
        get => ActorFaceEnum.FACING_DOWN;
        set { }
    }

    public override Vector3 HeadUpPosition => Vector3.Zero;

    /// <summary>
    /// Doesn't call the base method, so there is no loading mode, no subscription to the renderer
    /// and no added shadow.
    /// </summary>
    public override void Initial(UnitBase parent)
    {
        Parent = parent;
        CreateObjects();
        WexaAnimRender = PrefabRootObj!.GetOrAdd<JAnimRender>();
        LoadCompleteDB(GameApp.Instance.PrefabManager.GetPrefab(ResPath));
    }

    /// <summary>Called with the copy when it is loaded.</summary>
    public void LoadCompleteDB(SceneObject copy)
    {
        // OnUpdate holds back turning and scaling until this is false.
        FirstLoadLock = false;
        // The skin may be back in the pool or have lost its objects, and then the copy has no
        // place to go but its own pool.
        if (poolDestroyed() || PrefabRootObj == null)
        {
            GameApp.Instance.PrefabManager.Push(copy);
            return;
        }
        shownObj = copy;
        copy.Name = ResPath;
        copy.Active = true;
        copy.Transform.SetParent(PrefabRootObj.Transform, keepWorldPlace: false);
        copy.Transform.Reset();
        // Inactive parts are included so that they have the right tint if they are switched on
        // later.
        copy.CollectInChildren(meshRenderLst, inactiveToo: true);
        copy.CollectInChildren(particleSystems, inactiveToo: true);
        if (!HasOwner)
            PlayParticleSystem(play: true);
        Parent!.UpdateColorCamp(null);
    }

    public void PlayParticleSystem(bool play)
    {
        foreach (var particles in particleSystems)
        {
            if (play)
                particles.Play();
            else
                particles.Stop();
        }
    }

    public override void SetMutiColor(Color color) => SetEffectColor(color);

    public void SetEffectColor(Color color)
    {
        if (color == CurrentEffectColor)
            return;
        CurrentEffectColor = color;
        foreach (var renderer in meshRenderLst)
            renderer.Values().Set(tint, color);
    }

    public void ResetEffectColor() => SetEffectColor(Color.White);

    public override void AttachSymbolsComplete()
    {
        if (HasOwner)
            PlayParticleSystem(play: true);
        base.AttachSymbolsComplete();
    }

    /// <summary>Carried particles turn with their carrier.</summary>
    public override void Face2Camera()
    {
        // A carried copy without particles still faces the camera.
        if (!HasOwner || !HasParticleSystem)
            base.Face2Camera();
    }

    public override void Destroy()
    {
        if (SkinObj == null)
            return;
        // Needs the renderers, so it comes before the list is cleared. It also keeps the tint from
        // staying on a copy that returns to the pool.
        ResetEffectColor();
        SoundManager.Instance.StopAll(SkinObj, StopMode.AllowFadeout);
        // Stopped particle systems get 120 frames for their remaining particles. A copy without
        // any goes straight back to the pool.
        if (shownObj != null && HasParticleSystem)
        {
            PlayParticleSystem(play: false);
            GameApp.Instance.EffectManager.DelayDestoryGameObj(shownObj, FramesOfFading);
        }
        else
            GameApp.Instance.PrefabManager.Push(shownObj);
        shownObj = null;
        meshRenderLst.Clear();
        particleSystems.Clear();
        // Comes last because it destroys what is still below PrefabRootObj and sets SkinObj to
        // null, which makes a second Destroy return early.
        base.Destroy();
    }

    // The following methods only apply to animated figures.
    public override void RefreshAnimData() { }

    public override void UpdateSymbolsPos() { }

    public override void SetBuild(string build) { }

    public override void SetBank(string bank) { }

    public override void ON_Server_AnimState_Update(Server_AnimState_Update message) { }

    public override void AdaptFaceDirecton(bool ignorePlayerSelf) { }

    /// <summary>
    /// Returns true for any request, though nothing is played.
    /// </summary>
    public override bool DoAction(string anim, bool loop, string build, string bank, int percent, float speed) => true;
}
