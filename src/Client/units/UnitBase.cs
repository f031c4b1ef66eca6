using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// A player, creature or object in the world: its data, appearance and behaviour. It listens to the changes of its own
/// properties.
/// </summary>
[ForScripts]
public partial class UnitBase : DispatcherPoolItem
{
    /// <summary>The distance of units without a position: farther away than anything else.</summary>
    public const float NoDistance = float.MaxValue;

    const float DissolveSpeed = 0.5f;

    /// <summary>The collision types of units that dissolve when they die.</summary>
    const int DissolvingColliders = MapColliders.COLLISION_ALLMOBS;

    readonly (ValueType Type, Action<GEvent> Listener)[] propListeners;

    public UnitBase() => propListeners =
    [
        (ValueType.PropRotation, OnNetRotationChange),
        (ValueType.PropCollisionMask, UpdateCollisionmask),
        (ValueType.PropCollisionType, UpdateCollisionType),
        (ValueType.PropFightCamp, UpdatePropFightCamp),
        (ValueType.PropCompFlag, UpdatePropCompFlag),
        (ValueType.PropHide, OnHeroHidden),
        (ValueType.PropSpeed, UpdateSpeed),
        (ValueType.PropInvisableCamp, UpdateInvisableCamp),
        (ValueType.PropColorCamp, UpdateColorCamp),
        (ValueType.PropOwner, UpdateOwnerInfo),
        (ValueType.PropShadowsize, OnShadowChange),
        (ValueType.PropStatename, UpdatePrefabState),
        (ValueType.PropAnimPause, UpdateAnimPause),
        (ValueType.PropBodyState, UpdateBodyState),
        (ValueType.PropSullbeckBubbleHeigh, OnUpdateHeadupPosition),
        (ValueType.PropMoistureIswet, UpdateLocalIswet),
        (ValueType.PropBubbleCurrent, OnBubbleChange),
    ];

    /// <summary>Null before the unit is linked and after it is destroyed.</summary>
    public UnitData? Data { get; private set; }

    /// <summary>Null before the unit is initialized and after it is destroyed.</summary>
    public UnitSkinBase? Skin { get; protected set; }

    public UnitComponent? Component { get; private set; }

    public UnitSoundEmitter? Sound { get; private set; }

    /// <summary>Moves the unit as the server requests. Null for units that only exist in the client.</summary>
    public NetPathfindingCompoment? netPathfindingCompoment { get; protected set; }

    /// <summary>Whether the unit is complete and not destroyed. Check this before you use a unit that you have stored.</summary>
    [MemberNotNullWhen(true, nameof(Data), nameof(Skin))]
    public bool Alive => !poolDestroyed() && Data != null && Skin != null;

    /// <summary>The squared distance to the local player in the latest frame.</summary>
    public float SqrLengthWithHost { get; set; } = NoDistance;

    /// <summary><see cref="SqrLengthWithHost"/> at the latest range check by <see cref="UnitUptMgr"/>; 0 before the first one.</summary>
    public float BufferedDistance2PlayerSelf { get; set; }

    /// <summary>Whether the unit is part of a home, and therefore not tinted in the colours of its camp.</summary>
    public bool isHome { get; set; }

    /// <summary>Whether the unit is dissolving. It is removed afterwards.</summary>
    public bool NeedDestroyAfterDissolved { get; private set; }

    /// <summary>How far the unit has dissolved, from 0 to 1.</summary>
    public float dissolveFactor { get; private set; }

    public UnitType GetUnitType => Data?.Type ?? 0;

    public static bool IsDestroyed([NotNullWhen(false)] UnitBase? unit) => unit is not { Alive: true };

    /// <summary>Registers this unit if it is the local player.</summary>
    public void SetPlayerSelfLink(Common_Creature data)
    {
        if (this is PlayerSelf player)
            (GameApp.Instance.UnitManager.Self, GameApp.Instance.UnitManager.UserObjId) = (player, data.UserObjId);
    }

    public void SetDataLink(UnitData data) => Data = data;

    public void Initial(UnitData data)
    {
        Data = data;
        Sound = ObjectPool<UnitSoundEmitter>.New();
        Sound.Initial(this);
        Component = ObjectPool<UnitComponent>.New();
        Component.Initial(this);
        SetSkinModule();
        OnInitial();
    }

    /// <summary>Called when the data is complete, before the property events are raised.</summary>
    public virtual void CreatureInitialComplete() { }

    public void Update()
    {
        Component?.Update();
        Skin?.OnUpdate();
        OnUpdate();
    }

    public void Destroy()
    {
        RemoveSelfFromOwner();

        // Each unit removes itself from the list.
        foreach (var carried in SubUnit.ToArray())
        {
            if (!IsDestroyed(carried))
                carried.Destroy();
        }
        GameApp.Instance.UnitManager.Remove(this);
        Component?.Destroy();
        ObjectPool<UnitComponent>.Delete(Component);
        Component = null;
        OnDestroy();
        RemoveSkinModule(disableSkinDestory: false);
        ObjectPool<UnitSoundEmitter>.Delete(Sound);
        Sound = null;
        ObjectPool<UnitData>.Delete(Data);
        Data = null;
    }

    public virtual void SetSkinModule()
    {
        Skin = Data!.Type == UnitType.Effect ? ObjectPool<UnitSkinPrefab>.New() : ObjectPool<UnitSkinBase>.New();
        Skin.Initial(this);
    }

    public virtual void RemoveSkinModule(bool disableSkinDestory)
    {
        if (Skin == null)
            return;
        Skin.Destroy();
        ObjectPool.Push(Skin);
        Skin = null;
    }

    public virtual void OnInitial()
    {
        foreach (var (type, listener) in propListeners)
            GameApp.Instance.AddOnePropChangeEventWithData(type, listener, Data!.UserObjId);
    }

    public virtual void OnDestroy()
    {
        if (Data == null)
            return;
        foreach (var (type, listener) in propListeners)
            GameApp.Instance.RemoveOnePropChangeEventStrict(type, listener, Data.UserObjId);
        GameApp.Instance.UnitManager.UnMarkCreateUnit(Data.UserObjId);
        UpdateSkillSelect(displayEffectID: -1, hightlightModel: false);
    }

    public virtual void OnUpdate()
    {
        if (NeedDestroyAfterDissolved && !ContinueDissolving() && Data != null)
            GameApp.Instance.LevelManager?.RemoveUnitById(Data.UserObjId);
    }

    /// <summary>Whether the unit can dissolve instead of disappearing at once.</summary>
    public bool CanDissolveAndDestroy() => Alive && GameApp.Instance.UnitManager.CheckFilterCanDissolve(Data.Prefab)
        && (Data.collidersType & DissolvingColliders) != 0 && Data.IsDied;

    public void StartDissolvingAndDestroy()
    {
        NeedDestroyAfterDissolved = true;
        dissolveFactor = 0;
        if (Data != null)
            Data.NewType = NewUnitType.UnKnown;
    }

    /// <returns>False once nothing is visible any more.</returns>
    public bool ContinueDissolving()
    {
        if (Skin == null)
            return false;
        dissolveFactor += Clock.FrameTime * DissolveSpeed;
        Skin.SetDissolveFactor(dissolveFactor);
        return dissolveFactor < 1;
    }

    public void MakeDistanceToPlayerSelf(UnitBase? host) => SqrLengthWithHost = host?.Skin == null || Skin == null
        ? NoDistance
        : Vector3.DistanceSquared(Skin.Position, host.Skin.Position);

    public void MakeCameraPosition() => Skin?.MakeCameraPosition();

    public Vector3 GetCameraPosition() => Skin?.CameraPosition ?? Vector3.Zero;
}
