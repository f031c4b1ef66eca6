namespace Game;

/// <summary>Loads the files of the unit's animations, and shows a placeholder meanwhile.</summary>
public partial class UnitSkinBase
{
    const string Placeholder = "noimage_small";

    static readonly string[] travelShop =
        ["cranese_pedlar", "cranese_pedlar_2", "cranese_pedlar_3", "cranese_pedlar_4", "cranese_pedlar_5"];

    JAnimRender? loadingAnim;

    /// <summary>Whether the renderer knows which files to load, if any.</summary>
    bool isAnimDataSet;

    /// <summary>Whether the unit's animations exist.</summary>
    public bool HasFindModel { get; private set; }

    /// <summary>Without any files, no completed load would ever reset <see cref="FirstLoadLock"/>.</summary>
    bool IsNothingToLoad => FirstLoadLock && isAnimDataSet && WexaAnimRender is { AssetList.Count: 0 };

    /// <summary>Passes the unit's data to the renderer.</summary>
    public virtual void RefreshAnimData()
    {
        if (WexaAnimRender == null || Parent?.Data is not { } data)
            return;
        SetLoadingMode();
        foreach (string asset in data.AssetsAnim)
            WexaAnimRender.AddAssets(asset);
        WexaAnimRender.SetBank(data.Bank);
        SetBuild(data.Build);
        isAnimDataSet = true;
    }

    /// <summary>Called when the first files have loaded. The appearance and the animations have waited for them.</summary>
    public virtual void WexaAnimRender_LoadAssetsComplete()
    {
        FirstLoadLock = false;
        if (WexaAnimRender == null || Parent?.Data is not { } data)
            return;
        WexaAnimRender.LoadAssetsComplete -= WexaAnimRender_LoadAssetsComplete;
        HasFindModel = WexaAnimRender.AssetList.Exists(WexaAnimRender.HasAsset);
        FaceDirection = ActorFaceEnum.FACING_NONE;
        AdaptFaceDirecton(ignorePlayerSelf: false);
        Parent.UpdateColorCamp(null);
        bool changes = waitingAppearance != null;
        if (changes)
            ChangeAppearance(waitingAppearance!);
        waitingAppearance = null;
        WexaAnimRender.WhenRefreshFrame += WhenRefreshFrame;
        DispatchEvent(GameMessage.AnimLoadCompleteMsg);

        // Not earlier: without an animation, the figure would load and play any.
        if (changes)
            ShowAppearance();
        if (travelShop.Contains(data.Prefab))
            GameEvents.OnUpdateTravelShopAnim.Raise(data.Prefab);
        Face2Camera();
        foreach (var type in new[]
            { ValueType.PropRotation, ValueType.PropHide, ValueType.PropShadowsize, ValueType.PropGhostFlag })
        {
            GameApp.Instance.DispatchOnePropChangeEvent(data.UserObjId, type, null);
        }
        GameEvents.OnJAnimAssetsLoadComplete.Raise(data.UserObjId);
    }

    public virtual void WexaAnimRender_LoadAnimComplete()
    {
        WexaAnimRender!.LoadAnimComplete -= WexaAnimRender_LoadAnimComplete;
        DoData();
        OnUpdate();
    }

    /// <summary>Called when a frame is drawn before its textures have loaded.</summary>
    public virtual void WexaAnimRender_AssetLoading()
    {
        if (loadingAnim != null || SkinObj == null)
            return;
        var holder = Objects.PopEmptyGameObject(PrefabManager.GAMEOBJECT_TYPE.JRENDER_ROOT);
        holder.Active = true;
        holder.Transform.SetParent(SkinObj.Transform, keepWorldPlace: false);
        holder.Transform.Reset();
        loadingAnim = holder.GetOrAdd<JAnimRender>();
        loadingAnim.BLoadAsync = false;
        loadingAnim.Clear();
        loadingAnim.SetBuild(Placeholder);
        loadingAnim.SetBank(Placeholder);
        loadingAnim.LoadAssetsSync();
        loadingAnim.TryAnyAnimation();
    }

    public virtual void WexaAnimRender_AssetLoadingComplete() => HideLoading();

    public virtual void WexaAnimRender_ShownAnimComplete() => ClearHeadUpPosition();

    public virtual void WexaAnimRender_Complete(bool loops, string animation)
    {
        runFrameIndex = -1;
        DispatchEvent(GameMessage.AnimCompleteMsg, animation);
    }

    /// <summary>Only the player's own figure is loaded synchronously. While a room is loading, all figures are.</summary>
    void SetLoadingMode() => WexaAnimRender!.BLoadAsync = !GameApp.isSyncLoading && !Parent!.BSelf;

    void HideLoading()
    {
        if (loadingAnim == null)
            return;
        loadingAnim.Clear();
        Objects.PushEmptyGameObject(loadingAnim.Object, PrefabManager.GAMEOBJECT_TYPE.JRENDER_ROOT);
        loadingAnim = null;
    }

    void Subscribe(JAnimRender renderer)
    {
        renderer.Complete += WexaAnimRender_Complete;
        renderer.LoadAssetsComplete += WexaAnimRender_LoadAssetsComplete;
        renderer.LoadAnimComplete += WexaAnimRender_LoadAnimComplete;
        renderer.AssetLoading += WexaAnimRender_AssetLoading;
        renderer.AssetLoadingComplete += WexaAnimRender_AssetLoadingComplete;
        renderer.ShownAnimComplete += WexaAnimRender_ShownAnimComplete;
    }

    void Unsubscribe(JAnimRender renderer)
    {
        renderer.Complete -= WexaAnimRender_Complete;
        renderer.LoadAssetsComplete -= WexaAnimRender_LoadAssetsComplete;
        renderer.LoadAnimComplete -= WexaAnimRender_LoadAnimComplete;
        renderer.AssetLoading -= WexaAnimRender_AssetLoading;
        renderer.AssetLoadingComplete -= WexaAnimRender_AssetLoadingComplete;
        renderer.ShownAnimComplete -= WexaAnimRender_ShownAnimComplete;
    }
}
