using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Scenes;
using PallixResource;

namespace Game;

/// <summary>
/// An effect in the world: an object that is created from a template and placed in each frame. The <see cref="EffectManager"/>
/// creates it; the caller sets its properties, then calls <see cref="Start"/>.
/// </summary>
[ForScripts]
public abstract class EffectBase : Dispatcher
{
    /// <summary>Seconds that the last particles have to fade out.</summary>
    const float DelayRemoveEffectIntelval = 2;

    /// <summary>Particle systems whose names start with this disappear at once.</summary>
    const string Vanishing = "stop";

    static readonly int tint = ShaderValue.Id("_TintColor");

    readonly List<Renderer> meshRenderLst = [];
    readonly List<ParticleSystem> particleSystems = [];
    SceneObject? effectObj;
    bool[]? defaultVisibility;
    UnitBase? ownerUnit;
    Vector3? givenPosition;
    float lifeTime;
    double startTime;
    bool isShown = true;

    /// <summary>The table row of the effect. Null if the effect was created by the name of its template.</summary>
    public Rescli_effect? effectInfo { get; private set; }

    public string currentResPath { get; private set; } = "";

    /// <summary>The Chinese edition uses this template instead, if it exists.</summary>
    public string currentResPath_ss => currentResPath.Replace(".prefab", "_ss.prefab");

    /// <summary>The unit to which the effect belongs. Null if there is none, or if it is gone.</summary>
    public UnitBase? OwnerUnit => ownerUnit is { Alive: true } ? ownerUnit : null;

    /// <summary>The visible object. Null before the start and after the end.</summary>
    public SceneObject? EffectGameObjectRoot => effectObj is { Alive: true } ? effectObj : null;

    /// <summary>The effect has ended, and its last particles are gone.</summary>
    public bool poolDestroyed { get; private set; }

    /// <summary>The effect has ended, but its last particles are still visible.</summary>
    public bool DelayRemove { get; private set; }

    public float DelayRemoveTime { get; private set; }

    public bool HasParticleSystem => particleSystems.Count > 0;

    public Color CurrentEffectColor { get; private set; } = Color.White;

    /// <summary>In degrees, for effects that don't face the camera.</summary>
    public Vector3 AulerAngles { get; set; }

    /// <summary>The height above its position, as seen by the camera.</summary>
    public float currentEffectHeight { get; set; }

    /// <summary>The position is relative to this object.</summary>
    public Transform? RelativeTransformRoot { get; set; }

    /// <summary>Until it is set, subclasses use a position of their own.</summary>
    public virtual Vector3 Position
    {
        get => givenPosition ?? Vector3.Zero;
        set => givenPosition = value;
    }

    public bool Show
    {
        get => isShown;
        set
        {
            isShown = value;
            if (EffectGameObjectRoot is { } shown)
                shown.Active = value;
        }
    }

    /// <summary>The unit and table row by which the manager finds the effect.</summary>
    internal (uint Owner, int Id)? Key { get; set; }

    protected static Transform? CameraTransf => GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf;

    /// <summary>The scale that the caller has set. Subclasses may stretch the object further.</summary>
    protected Vector3 Scale { get; private set; } = Vector3.One;

    protected bool IsPlaced => givenPosition != null;

    /// <summary>In seconds; 0 or less for an effect without end.</summary>
    protected float LifeTime => lifeTime;

    /// <summary>Seconds since the start.</summary>
    protected float Age => (float)(Clock.GameTime - startTime);

    /// <summary>Faces the camera, unless the table row forbids it.</summary>
    protected virtual bool TurnsToCamera => false;

    public EffectBase SetLifeTime(float seconds)
    {
        lifeTime = seconds;
        return this;
    }

    public EffectBase SetHeight(float height)
    {
        currentEffectHeight = height;
        return this;
    }

    public virtual EffectBase SetScale(Vector3 scale)
    {
        Scale = scale;
        if (EffectGameObjectRoot is { } shown)
            shown.Transform.LocalScale = scale;
        return this;
    }

    public virtual void Start()
    {
        if (OwnerUnit == null)
            Destroy();
        else
            LoadWithSound();
    }

    public virtual void Update()
    {
        if (!DelayRemove)
        {
            SyncTransformInfo();
            return;
        }
        DelayRemoveTime -= Clock.FrameTime;
        if (DelayRemoveTime <= 0)
            DelayRemoveEffectObj();
    }

    /// <summary>Ends the effect. Its last particles fade out.</summary>
    public virtual void Destroy()
    {
        if (DelayRemove || poolDestroyed)
            return;
        if (!HasParticleSystem)
        {
            DelayRemoveEffectObj();
            return;
        }
        ResetEffectColor();
        (DelayRemove, DelayRemoveTime) = (true, DelayRemoveEffectIntelval);
        foreach (var particles in particleSystems)
        {
            particles.Stop();
            if (particles.Object.Name.StartsWith(Vanishing, StringComparison.Ordinal))
                particles.Clear(withChildren: false);
        }
    }

    /// <summary>Ends the effect at once, without letting its last particles fade out.</summary>
    public void DelayRemoveEffectObj()
    {
        poolDestroyed = true;
        ResetEffectColor();
        meshRenderLst.Clear();
        particleSystems.Clear();
        if (EffectGameObjectRoot is { } shown)
        {
            // The object is reused: otherwise the next effect could be invisible, or show the wrong variant.
            shown.Active = true;
            for (int i = 0; i < defaultVisibility?.Length; i++)
                shown.Transform.Children[i].Object.Active = defaultVisibility[i];
            GameApp.Instance.PrefabManager.Push(shown);
        }
        effectObj = null;
    }

    public void ResetEffectColor() => SetEffectColor(Color.White);

    public void SetEffectColor(Color color)
    {
        if (color == CurrentEffectColor || meshRenderLst.Count == 0)
            return;
        CurrentEffectColor = color;
        foreach (var renderer in meshRenderLst)
            renderer.Values().Set(tint, color);
    }

    /// <summary>Shows only the variant that the table row defines for a condition.</summary>
    public void EffectBaseChangeEffectWithParam(string condition)
    {
        if (EffectGameObjectRoot is not { } shown || effectInfo?.ConditionMapping?.LastIndexOf(condition) is not (>= 0 and var variant))
            return;
        var children = shown.Transform.Children;
        defaultVisibility ??= [.. children.Select(static child => child.Object.Active)];
        for (int i = 0; i < children.Count; i++)
            children[i].Object.Active = i == variant;
    }

    public virtual EffectBase SetOwner(UnitBase? owner)
    {
        ownerUnit = owner;
        return this;
    }

    internal void Initial(string template, Rescli_effect? row, UnitBase? owner)
    {
        currentResPath = $"Effect/1001/Prefabs/{template}.prefab";
        effectInfo = row;
        SetOwner(owner);
    }

    /// <summary>Called once the object is loaded.</summary>
    protected virtual void InitObj(SceneObject loaded) { }

    /// <summary>Loads the template of the current edition, and plays the sound of the table row.</summary>
    protected void LoadWithSound()
    {
        Load(UnitSkinBase.IsDomesticVersion ? GameApp.Instance.PrefabManager.GetPrefab(currentResPath_ss, out _) : null);
        if (effectInfo is { Sound.Length: > 0 } row)
            SoundManager.Instance.PlaySound(row.Sound, effectObj, 1);
    }

    /// <param name="other">Shown instead of an object from the template.</param>
    protected void Load(SceneObject? other = null)
    {
        startTime = Clock.GameTime;
        var loaded = effectObj = other ?? GameApp.Instance.PrefabManager.GetPrefab(currentResPath);
        loaded.Transform.SetParent(GameApp.Instance.EffectManager.RootObj.Transform);
        loaded.CollectInChildren(meshRenderLst);
        loaded.CollectInChildren(particleSystems);
        SyncTransformInfo();
        SetScale(Scale);
        InitObj(loaded);
    }

    /// <summary>Moves the object to the current position of the effect.</summary>
    protected virtual void SyncTransformInfo()
    {
        if (EffectGameObjectRoot is not { } shown)
            return;
        var position = Position;
        if (RelativeTransformRoot is { } root)
            position += root.Position;
        float height = HeightOnOwner() ?? currentEffectHeight;
        shown.Transform.LocalPosition = height == 0 ? position : trasPos(position, height);
        if (TurnsToCamera && effectInfo?.AnimOrientation != 1 && CameraTransf is { } camera)
            shown.Transform.LocalRotation = camera.Rotation;
        else
            shown.Transform.LocalEulerAngles = AulerAngles;
    }

    /// <summary>Moves a position up as seen by the camera, and slightly towards the camera.</summary>
    protected static Vector3 trasPos(Vector3 position, float height)
    {
        const float inFront = 0.1f;
        if (CameraTransf is not { } camera)
            return position;
        var forward = camera.Forward;
        forward.Y = 0;
        if (forward != Vector3.Zero)
            forward = Vector3.Normalize(forward);
        return position - forward * inFront + camera.Up * (height / 2);
    }

    /// <summary>The height that the table row defines: in the middle of the owner, or above it. Null if it defines none.</summary>
    float? HeightOnOwner()
    {
        const int middle = 1;
        const int top = 2;
        if (effectInfo is not { Effectpoint: middle or top } row || OwnerUnit?.Skin?.WexaAnimRender is not { Alive: true } figure)
            return null;
        currentEffectHeight = figure.mBoundBox.Max.Y * (row.Effectpoint == top ? 1 : 0.5f);
        return currentEffectHeight;
    }
}
