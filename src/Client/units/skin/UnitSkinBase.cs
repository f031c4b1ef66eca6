using System.Numerics;
using Engine.Audio;
using Engine.Scenes;

namespace Game;

/// <summary>
/// How one unit looks: its objects in the scene, with the renderer that plays its animations. Until the first files are
/// there it is locked, and what it is told to show waits.
/// </summary>
[ForScripts]
public partial class UnitSkinBase : Dispatcher, IObjectPoolItem, IPooledOnce
{
    /// <summary>Units are drawn larger than they are shown.</summary>
    internal const float ModelScale = 0.6f;

    bool isInPool;

    public UnitSkinBase() => Reset();

    /// <summary>None in the pool.</summary>
    public UnitBase? Parent { get; protected set; }

    /// <summary>Stands where the unit is.</summary>
    public SceneObject? SkinObj { get; private set; }

    /// <summary>Below <see cref="SkinObj"/>: the picture, turned to the camera.</summary>
    public SceneObject? PrefabRootObj { get; private set; }

    public bool HasPrefabRootObj => PrefabRootObj != null;

    /// <summary>Draws the unit.</summary>
    public JAnimRender? WexaAnimRender { get; protected set; }

    /// <summary>The picture that is shown on the unit as a sign.</summary>
    public SceneObject? DrawObj { get; set; }

    /// <summary>It waits for its first files.</summary>
    public bool FirstLoadLock { get; protected set; }

    /// <summary>Another unit carries it, or will as soon as it is there.</summary>
    public bool HasOwner => Parent?.Data is { OwnerID: not 0 };

    public virtual bool HasParticleSystem { get; set; }

    /// <summary>For scripts: it belongs to a weapon of some level.</summary>
    public bool IsWeaponEffect() => Parent?.Data?.Prefab.Contains("_level") == true;

    bool IPooledOnce.InPool => isInPool;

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
        MakeObjects();
        WexaAnimRender = PrefabRootObj!.GetOrAdd<JAnimRender>();
        WexaAnimRender.Clear();
        WexaAnimRender.ResetData();

        // What the one before had chosen for itself.
        WexaAnimRender.OverSymbolsColor.Clear();
        WexaAnimRender.ClearHideLayers();
        WexaAnimRender.ClearHideSymbols();
        ChooseLoading();
        Subscribe(WexaAnimRender);
        if (!IsFlat)
            CastShadow.AddTo(PrefabRootObj);
    }

    public virtual void Destroy()
    {
        if (SkinObj == null)
            return;
        SoundManager.Instance.StopAll(SkinObj, StopMode.AllowFadeout);
        ReleaseCarried();
        GiveBackObjects();
    }

    /// <summary>Shows what the unit's data says now.</summary>
    public void Refresh()
    {
        OnUpdate();
        RefreshAnimData();
        DoData();
    }

    /// <summary>Each frame.</summary>
    public virtual void OnUpdate()
    {
        SetupOwner();
        if (IsNothingToLoad)
            WexaAnimRender_LoadAssetsComplete();
        if (FirstLoadLock || isInPool || PrefabRootObj == null)
            return;
        if (RotOffset != Vector3.Zero)
            PrefabRootObj.Transform.Rotate(RotOffset);
        if (Parent?.Data is { AnimOffset: not 0 })
            UpdatePosition();
        LearpScaleAnim();
        LearpColorAnim();
    }

    /// <summary>Takes its two objects from the pool; whoever used them before may have left them inactive.</summary>
    protected void MakeObjects()
    {
        var data = Parent!.Data!;
        SkinObj = Objects.PopEmptyGameObject(PrefabManager.GAMEOBJECT_TYPE.DEFAULT_EMPTY);
        SkinObj.Name = $"{data.UserObjId}_{data.Prefab}";
        SkinObj.Active = true;
        SkinObj.Transform.SetParent(GameApp.Instance.UnitManager.Root.Transform, keepWorldPlace: false);
        PrefabRootObj = Objects.PopEmptyGameObject(PrefabManager.GAMEOBJECT_TYPE.JRENDER_ROOT);
        PrefabRootObj.Name = JAnimRenderAttachSymbols.FigureName;
        PrefabRootObj.Active = true;
        PrefabRootObj.Transform.SetParent(SkinObj.Transform, keepWorldPlace: false);
        PrefabRootObj.Transform.Reset();
        UpdateAnimScalar();
    }

    /// <summary>What others hung on them goes; the next unit must not wear it.</summary>
    protected void GiveBackObjects()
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
        FirstLoadLock = HasFindModel = dressed = DisableTransformChange = false;
        runFrameIndex = -1;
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
