using System.Numerics;
using Engine.Audio;
using Engine.Scenes;

namespace Game;

/// <summary>
/// The appearance of a unit: its objects in the scene, with the renderer that plays its animations. Until the first files have
/// loaded, the server's messages wait.
/// </summary>
[ForScripts]
public partial class UnitSkinBase : Dispatcher, IObjectPoolItem, IPoolStatus
{
    /// <summary>The size of figures in the world, relative to their artwork.</summary>
    internal const float ModelScale = 0.6f;

    readonly FigureVisibility visibility;
    bool isInPool;

    public UnitSkinBase()
    {
        visibility = new FigureVisibility(this);
        Reset();
    }

    /// <summary>Null in the pool.</summary>
    public UnitBase? Parent { get; protected set; }

    /// <summary>The object at the unit's position.</summary>
    public SceneObject? SkinObj { get; private set; }

    /// <summary>The child of <see cref="SkinObj"/> that shows the figure and faces the camera.</summary>
    public SceneObject? PrefabRootObj { get; private set; }

    public bool HasPrefabRootObj => PrefabRootObj != null;

    /// <summary>Draws the figure.</summary>
    public JAnimRender? WexaAnimRender { get; protected set; }

    /// <summary>The image on the sign that the unit holds up.</summary>
    public SceneObject? DrawObj { get; set; }

    /// <summary>Whether the skin still waits for its first files.</summary>
    public bool FirstLoadLock { get; protected set; }

    /// <summary>Whether another unit carries this one, or will as soon as it appears.</summary>
    public bool HasOwner => Parent?.Data is { OwnerID: not 0 };

    public virtual bool HasParticleSystem { get; set; }

    /// <summary>For scripts: whether the unit is a weapon's effect. The prefabs of these effects contain the weapon's level.</summary>
    public bool IsWeaponEffect() => Parent?.Data?.Prefab.Contains("_level") == true;

    bool IPoolStatus.InPool => isInPool;

    static Transform? CameraTransf => GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf;

    static PrefabManager Objects => GameApp.Instance.PrefabManager;

    public virtual bool poolDestroyed() => isInPool;

    public virtual void poolInitial()
    {
        isInPool = false;
        FirstLoadLock = true;
    }

    public virtual void poolRecycle()
    {
        isInPool = true;
        ClearEvent();
        Reset();
    }

    public virtual void Initial(UnitBase parent)
    {
        Parent = parent;
        CreateObjects();
        WexaAnimRender = PrefabRootObj!.GetOrAdd<JAnimRender>();
        WexaAnimRender.Clear();
        WexaAnimRender.ResetData();

        // Remove what the previous unit with this object has set.
        WexaAnimRender.OverSymbolsColor.Clear();
        WexaAnimRender.ClearHideLayers();
        WexaAnimRender.ClearHideSymbols();
        SetLoadingMode();
        Subscribe(WexaAnimRender);
        if (!IsFlat)
            CastShadow.AddTo(PrefabRootObj);
    }

    public virtual void Destroy()
    {
        if (SkinObj == null)
            return;
        SoundManager.Instance.StopAll(SkinObj, StopMode.AllowFadeout);
        SoundManager.Instance.StopAll(PrefabRootObj, StopMode.AllowFadeout);
        ReleaseCarried();
        ReturnObjects();
    }

    /// <summary>Shows the current state of the unit's data.</summary>
    public void Refresh()
    {
        OnUpdate();
        RefreshAnimData();
        DoData();
    }

    /// <summary>Called each frame.</summary>
    public virtual void OnUpdate()
    {
        SetupOwner();
        if (IsNothingToLoad)
            WexaAnimRender_LoadAssetsComplete();
        if (!FirstLoadLock && !isInPool && PrefabRootObj != null)
        {
            if (RotOffset != Vector3.Zero)
                PrefabRootObj.Transform.Rotate(RotOffset);
            if (Parent?.Data is { AnimOffset: not 0 })
                UpdatePosition();
            LearpScaleAnim();
            LearpColorAnim();
        }
        visibility.Update();
    }

    /// <summary>Takes the objects from the pool, where they may be inactive.</summary>
    protected void CreateObjects()
    {
        var data = Parent!.Data!;
        SkinObj = Objects.PopEmptyGameObject(PrefabManager.GAMEOBJECT_TYPE.DEFAULT_EMPTY);
        SkinObj.Name = $"{data.UserObjId}_{data.Prefab}";
        visibility.Update();
        SkinObj.Transform.SetParent(GameApp.Instance.UnitManager.Root.Transform, keepWorldPlace: false);
        PrefabRootObj = Objects.PopEmptyGameObject(PrefabManager.GAMEOBJECT_TYPE.JRENDER_ROOT);
        PrefabRootObj.Name = JAnimRenderAttachSymbols.FigureName;
        PrefabRootObj.Active = true;
        PrefabRootObj.Transform.SetParent(SkinObj.Transform, keepWorldPlace: false);
        PrefabRootObj.Transform.Reset();
        UpdateAnimScalar();
    }

    /// <summary>Returns the objects to the pool, without anything that was attached to them.</summary>
    protected void ReturnObjects()
    {
        if (DrawObj != null)
            GameApp.Instance.LevelManager?.PushDrawObj(DrawObj);
        DrawObj = null;
        HideLoading();
        if (WexaAnimRender != null)
        {
            Unsubscribe(WexaAnimRender);
            WexaAnimRender.Clear();
            WexaAnimRender = null;
        }
        if (PrefabRootObj != null)
        {
            DestroyChildren(PrefabRootObj.Transform);
            Objects.PushEmptyGameObject(PrefabRootObj, PrefabManager.GAMEOBJECT_TYPE.JRENDER_ROOT);
        }
        if (SkinObj != null)
        {
            SkinObj.Get<JAnimRenderAttachSymbols>()?.Destroy();
            DestroyChildren(SkinObj.Transform);
            Objects.PushEmptyGameObject(SkinObj, PrefabManager.GAMEOBJECT_TYPE.DEFAULT_EMPTY);
        }
        SkinObj = PrefabRootObj = null;
    }

    void Reset()
    {
        Parent = null;
        SkinObj = PrefabRootObj = null;
        WexaAnimRender = null;
        FirstLoadLock = HasFindModel = isAnimDataSet = DisableTransformChange = false;
        waitingAppearance = null;
        runFrameIndex = -1;
        visibility.Reset();
        ResetPlace();
        ResetAvatar();
        ResetColors();
    }

    static void DestroyChildren(Transform parent)
    {
        while (parent.Children.Count > 0)
            parent.Children[^1].Object.DestroyNow();
    }
}
