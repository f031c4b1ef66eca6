namespace Game;

/// <summary>How the files of its animations arrive, and what is shown meanwhile.</summary>
public partial class UnitSkinBase
{
    const string Placeholder = "noimage_small";

    static readonly string[] travelShop =
        ["cranese_pedlar", "cranese_pedlar_2", "cranese_pedlar_3", "cranese_pedlar_4", "cranese_pedlar_5"];

    JAnimRender? loadingAnim;

    /// <summary>The renderer was told what to show, be it nothing.</summary>
    bool dressed;

    /// <summary>There are animations for it.</summary>
    public bool HasFindModel { get; private set; }

    /// <summary>Without files no load would ever end the lock.</summary>
    bool IsNothingToLoad => FirstLoadLock && dressed && WexaAnimRender is { AssetList.Count: 0 };

    /// <summary>Hands what the unit's data says to the renderer.</summary>
    public virtual void RefreshAnimData()
    {
        if (WexaAnimRender == null || Parent?.Data is not { } data)
            return;
        ChooseLoading();
        foreach (string asset in data.AssetsAnim)
            WexaAnimRender.AddAssets(asset);
        WexaAnimRender.SetBank(data.Bank);
        SetBuild(data.Build);
        dressed = true;
    }

    /// <summary>The first files are there: what waited is shown.</summary>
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
        if (Parent.FirstInitAnimUpdateCache is { } look)
        {
            Parent.ON_Server_AnimState_Update(look);
            Parent.FirstInitAnimUpdateCache = null;
        }
        if (Parent.FirstInitAnimPlayCache is { } play)
        {
            Parent.FirstInitAnimPlayCache = null;
            Parent.ON_Server_AnimState_Play(play);
        }
        if (travelShop.Contains(data.Prefab))
            GameEvents.OnUpdateTravelShopAnim.Raise(data.Prefab);
        Face2Camera();
        foreach (var type in new[]
            { ValueType.PropRotation, ValueType.PropHide, ValueType.PropShadowsize, ValueType.PropGhostFlag })
        {
            GameApp.Instance.DispatchOnePropChangeEvent(data.UserObjId, type, null);
        }
        GameEvents.OnJAnimAssetsLoadComplete.Raise(data.UserObjId);
        WexaAnimRender.WhenRefreshFrame += WhenRefreshFrame;
        DispatchEvent(GameMessage.AnimLoadCompleteMsg);
    }

    public virtual void WexaAnimRender_LoadAnimComplete()
    {
        WexaAnimRender!.LoadAnimComplete -= WexaAnimRender_LoadAnimComplete;
        DoData();
        OnUpdate();
    }

    /// <summary>A frame was drawn before its pictures were there.</summary>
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

    /// <summary>Only the player's own picture may hold up a frame, and all while a room is being entered.</summary>
    void ChooseLoading() => WexaAnimRender!.BLoadAsync = !GameApp.isSyncLoading && !Parent!.BSelf;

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
