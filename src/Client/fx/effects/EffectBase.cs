using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Scenes;
using PallixResource;

namespace Game;

/// <summary>
/// Something to be seen in the world for a while: an object made from a template and put into place each frame. The
/// <see cref="EffectManager"/> makes it; who asked for it says what it needs to know, then calls <see cref="Start"/>.
/// </summary>
[ForScripts]
public abstract class EffectBase : Dispatcher
{
    /// <summary>Seconds that the last particles have after the end.</summary>
    const float DelayRemoveEffectIntelval = 2;

    /// <summary>Particles of objects whose names begin with it vanish at once.</summary>
    const string Vanishing = "stop";

    static readonly int tint = ShaderValue.Number("_TintColor");

    readonly List<Renderer> meshRenderLst = [];
    readonly List<ParticleSystem> particleSystems = [];
    SceneObject? effectObj;
    bool[]? shownAtFirst;
    UnitBase? ownerUnit;
    Vector3? givenPosition;
    Vector3 givenScale = Vector3.One;
    float lifeTime;
    double startTime;
    bool isShown = true;

    /// <summary>None for an effect that was made by its template's name.</summary>
    public Rescli_effect? effectInfo { get; private set; }

    public string currentResPath { get; private set; } = "";

    /// <summary>The one that the edition for the home country prefers, if there is one.</summary>
    public string currentResPath_ss => currentResPath.Replace(".prefab", "_ss.prefab");

    /// <summary>None once it is gone.</summary>
    public UnitBase? OwnerUnit => ownerUnit is { Alive: true } ? ownerUnit : null;

    /// <summary>What is seen of it, from its start to its end.</summary>
    public SceneObject? EffectObj => effectObj is { Alive: true } ? effectObj : null;

    /// <summary>It has ended, and its last particles are gone.</summary>
    public bool poolDestroyed { get; private set; }

    /// <summary>It has ended; only its last particles are still to be seen.</summary>
    public bool DelayRemove { get; private set; }

    public float DelayRemoveTime { get; private set; }

    public bool HasParticleSystem => particleSystems.Count > 0;

    public Color CurrentEffectColor { get; private set; } = Color.White;

    /// <summary>In degrees, for those that don't turn to the camera.</summary>
    public Vector3 AulerAngles { get; set; }

    /// <summary>How high above its place it is, seen by the camera.</summary>
    public float currentEffectHeight { get; set; }

    /// <summary>Its place counts from there.</summary>
    public Transform? RelativeTransformRoot { get; set; }

    /// <summary>Where it was put; each kind has its own place as long as it wasn't.</summary>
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
            if (EffectObj is { } shown)
                shown.Active = value;
        }
    }

    /// <summary>By which the manager finds it again.</summary>
    internal (uint Owner, int Id)? Number { get; set; }

    protected static Transform? CameraTransf => GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf;

    protected bool IsPlaced => givenPosition != null;

    /// <summary>Seconds; 0 and less have no end.</summary>
    protected float LifeTime => lifeTime;

    /// <summary>Seconds since it was started.</summary>
    protected float Age => (float)(Clock.GameTime - startTime);

    /// <summary>Turns its picture to the camera, unless its row keeps it as it is.</summary>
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
        givenScale = scale;
        if (EffectObj is { } shown)
            shown.Transform.LocalScale = scale;
        return this;
    }

    public virtual void Start()
    {
        if (OwnerUnit == null)
        {
            Destroy();
            return;
        }
        Load(UnitSkinBase.IsDomesticVersion ? GameApp.Instance.PrefabManager.GetPrefab(currentResPath_ss, out _) : null);
        if (effectInfo is { Sound.Length: > 0 } row)
            SoundManager.Instance.PlaySound(row.Sound, effectObj, 1);
    }

    /// <summary>One frame.</summary>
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

    /// <summary>Ends it. Its last particles fade out where they are.</summary>
    public virtual void Destroy()
    {
        if (DelayRemove || poolDestroyed)
            return;
        SetEffectColor(Color.White);
        if (!HasParticleSystem)
        {
            DelayRemoveEffectObj();
            return;
        }
        (DelayRemove, DelayRemoveTime) = (true, DelayRemoveEffectIntelval);
        foreach (var particles in particleSystems)
        {
            particles.Stop();
            if (particles.Object.Name.StartsWith(Vanishing, StringComparison.Ordinal))
                particles.Clear(withChildren: false);
        }
    }

    /// <summary>Ends it with its last particles.</summary>
    public void DelayRemoveEffectObj()
    {
        poolDestroyed = true;
        meshRenderLst.Clear();
        particleSystems.Clear();
        if (EffectObj is { } shown)
        {
            // The next effect with this object would be invisible, or show one of its variants.
            shown.Active = true;
            for (int i = 0; i < shownAtFirst?.Length; i++)
                shown.Transform.Children[i].Object.Active = shownAtFirst[i];
            GameApp.Instance.PrefabManager.Push(shown);
        }
        effectObj = null;
    }

    public void SetEffectColor(Color color)
    {
        if (color == CurrentEffectColor || meshRenderLst.Count == 0)
            return;
        CurrentEffectColor = color;
        foreach (var renderer in meshRenderLst)
            renderer.Values().Set(tint, color);
    }

    /// <summary>Shows that one of its variants which the row names so, and no other.</summary>
    public void EffectBaseChangeEffectWithParam(string condition)
    {
        if (EffectObj is not { } shown || effectInfo?.ConditionMapping?.LastIndexOf(condition) is not (>= 0 and var variant))
            return;
        var children = shown.Transform.Children;
        shownAtFirst ??= [.. children.Select(static child => child.Object.Active)];
        for (int i = 0; i < children.Count; i++)
            children[i].Object.Active = i == variant;
    }

    internal void Initial(string template, Rescli_effect? row, UnitBase? owner)
    {
        currentResPath = $"Effect/1001/Prefabs/{template}.prefab";
        effectInfo = row;
        SetOwner(owner);
    }

    protected virtual void SetOwner(UnitBase? owner) => ownerUnit = owner;

    /// <summary>Called once its object is there.</summary>
    protected virtual void InitObj(SceneObject loaded) { }

    /// <param name="other">Shown instead of its usual object.</param>
    protected void Load(SceneObject? other = null)
    {
        startTime = Clock.GameTime;
        var loaded = effectObj = other ?? GameApp.Instance.PrefabManager.GetPrefab(currentResPath);
        loaded.Transform.SetParent(GameApp.Instance.EffectManager.RootObj.Transform);
        loaded.CollectInChildren(meshRenderLst);
        loaded.CollectInChildren(particleSystems);
        SyncTransformInfo();
        SetScale(givenScale);
        InitObj(loaded);
    }

    /// <summary>Puts the object where the effect is now.</summary>
    protected virtual void SyncTransformInfo()
    {
        if (EffectObj is not { } shown)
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

    /// <summary>The place seen so high above a point, and a little in front of it.</summary>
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

    /// <summary>Where the row wants it: on the middle of its owner's figure or above it.</summary>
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
