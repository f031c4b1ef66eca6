using System.Collections;
using System.Numerics;
using Engine.Assets;
using Engine.Scenes;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>
/// The map of the player's home. It is divided into square tiles, which are unlocked one after the other. Players can't walk, build
/// or look beyond the unlocked ones.
/// </summary>
[ForScripts]
public partial class HomeWorldMap : SandBoxWorldMap
{
    const string Marker = "Effect/1001/Prefabs/1084.prefab";
    const string Effect = "Effect/1001/Prefabs/1085.prefab";

    /// <summary>One marker for this many locked tiles.</summary>
    const int TilesPerMarker = 4;

    /// <summary>For how many seconds the marker of an unlocked tile stays, until the effect covers it.</summary>
    const float MarkerDelay = 0.1f;

    BVH? bvh;
    int homeLevel;

    public HomeWorldMap() : base(static _ => null) => Instance = this;

    /// <summary>For scripts: the latest map.</summary>
    public static HomeWorldMap? Instance { get; private set; }

    /// <summary>The tiles that were unlocked when the player arrived.</summary>
    public List<int> UnlockedTiles { get; } = [];

    public OrderedDictionary<int, HomeTileInfo> AllTileDic { get; } = [];

    /// <summary>All of the land.</summary>
    public Rect MapRect { get; private set; } = new(-80, -80, 160, 160);

    /// <summary>The id of the home's main building, for scripts.</summary>
    public int HomeCoreBuildingId { get; set; }

    /// <summary>Icons that scripts have added to the minimap, at most one per position.</summary>
    public List<IconInfo> mMinimapIconList { get; } = [];

    public int HomeLevel
    {
        get => homeLevel;
        set
        {
            homeLevel = value;
            GameEvents.HomeLevelUp.Raise(value);
            HandleTileUlockInfo();
        }
    }

    public int CountOfUnlockedTiles => AllTileDic.Values.Count(tile => tile.LockPrefabType == TileLockType.Unlock);

    /// <summary>The parent of all markers.</summary>
    SceneObject? Root { get; set; }

    SceneObject? UnlockTileEffect { get; set; }

    /// <summary>How often land was unlocked. Tiles of the same group are unlocked together.</summary>
    public int GetUnlockTimes() => AllTileDic.Values.Where(tile => tile.LockPrefabType == TileLockType.Unlock)
        .Select(tile => tile.Config?.GroupID ?? 0).Where(group => group != 0).Distinct().Count();

    public override IEnumerator Initial()
    {
        GameEvents.MainWnd_OnTaskRefreshed.Add(HandleTileUlockInfo);
        GameEvents.TaskWnd_OnTaskRefreshed.Add(MissionDone);
        GameEvents.PlayerSelfLevelUp.Add(HandleTileUlockInfo);
        yield return base.Initial();
    }

    /// <summary>Creates the tiles from the server's list of unlocked ones.</summary>
    public void InitHomeTile(IEnumerable<int> list)
    {
        UnlockedTiles.Clear();
        UnlockedTiles.AddRange(list);
        Root?.DestroyNow();
        Root = new SceneObject("HomeTileRoot") { Persistent = true };
        UnlockTileEffect = RM.GetInstance().LoadResource<ObjectTemplate>(Effect)?.Instantiate(Root.Transform);
        if (UnlockTileEffect != null)
            UnlockTileEffect.Active = false;
        SetTileInfo();
        bvh = BVH.BVHBuild(AllTileDic);
        (conditionsChecked, isVisit) = (false, null);
        preCameraPosistion = Vector3.Zero;
        int index = 0;
        foreach (var tile in AllTileDic.Values)
        {
            tile.RefreshCameraStopBounds();
            if (index++ % TilesPerMarker == 0 && tile.LockPrefabType != TileLockType.Unlock)
                SetTileLightObj(tile);
        }
        UpdateLockedLand();
    }

    /// <summary>Called when the server has unlocked a tile.</summary>
    public void UnlockTile(int index)
    {
        if (GetTile(index) is not { } tile)
            return;
        if (UnlockTileEffect != null)
        {
            UnlockTileEffect.Transform.LocalPosition = tile.WorldPosition;
            UnlockTileEffect.Active = false;
            UnlockTileEffect.Active = true;
        }
        SoundManager.Instance.PlaySfx("/new_QZ/UI/ui_land_unlock");
        if (tile.LightObj is { } marker)
            GCore.Instance!.Timer.CallLater(marker.Destroy, MarkerDelay);
        tile.LightObj = null;
        tile.LockPrefabType = TileLockType.Unlock;
        foreach (var next in tile.RoundTiles)
        {
            if (next is not { LockPrefabType: TileLockType.Lock })
                continue;
            next.LockPrefabType = TileLockType.CanUnlock;
            next.LightObj?.DestroyNow();
            SetTileLightObj(next);
        }
        foreach (var other in AllTileDic.Values)
            other.RefreshCameraStopBounds();
        UpdateLockedLand();
        preCameraPosistion = Vector3.Zero;
        GameEvents.GameMsg_HideUnlockTileArrow.Raise();
        GameEvents.UnlockHomeTile.Raise(tile.Rect);
        ShowLockTip = false;
    }

    public bool CheckIsUnlock(Vector3 worldpos) => bvh?.CheckIsUnlock(bvh, worldpos) == true;

    public bool CheckIsUnlock(int id) => GetTile(id) is { LockPrefabType: TileLockType.Unlock };

    /// <summary>Whether the player can unlock the tile: it is locked, but next to an unlocked one.</summary>
    public bool CheckIsCanlock(int id) => GetTile(id) is { LockPrefabType: TileLockType.CanUnlock };

    public HomeTileInfo? GetTile(int id) => AllTileDic.GetValueOrDefault(id);

    public override GROUND GetGroundUnderFeet(Vector3 worldPos) =>
        CheckIsUnlock(worldPos) ? base.GetGroundUnderFeet(worldPos) : GROUND.IMPASSABLE;

    public override GROUND GetGroundUnderFeet(GridPoint cell)
    {
        const float side = WorldMapGenerator.mapScale;
        return GetGroundUnderFeet(new Vector3((cell.x + 0.5f) * side, 0, (cell.y + 0.5f) * side));
    }

    public override bool CanPositionBuild(Vector3 worldPos, float minSpace, IMapUnit? self) =>
        FindTile(worldPos) != null && base.CanPositionBuild(worldPos, minSpace, self);

    public override bool PathFindingInvalid(Vector3 worldPos) => FindTile(worldPos) != null;

    public override void UnitChanged(IMapUnit unit)
    {
        ChangeUnitColor(unit);
        base.UnitChanged(unit);
    }

    /// <summary>Does nothing, unless scripts replace it to change the look of units on locked land.</summary>
    public virtual void ChangeUnitColor(IMapUnit unit) { }

    public void AddItemToIconList(IconInfo info)
    {
        if (IndexOf(info) < 0)
            mMinimapIconList.Add(info);
    }

    /// <returns>Whether the icon existed.</returns>
    public bool DeleteItemInIconList(IconInfo info)
    {
        int index = IndexOf(info);
        if (index >= 0)
            mMinimapIconList.RemoveAt(index);
        return index >= 0;
    }

    /// <summary>The nearest position on the land.</summary>
    public override Vector3 GetNearestRectPosition(Vector3 original) => new(
        Math.Clamp(original.X, MapRect.X, MapRect.Right), original.Y, Math.Clamp(original.Z, MapRect.Y, MapRect.Bottom));

    public override void Update()
    {
        if (GameApp.Instance.UnitManager.Self is not { Skin: { } skin })
            return;
        base.Update();
        HandleUnlockTip(skin.Position);
    }

    public override void Destroy()
    {
        base.Destroy();
        Root?.DestroyNow();
        Root = null;
        UnlockedTiles.Clear();
        AllTileDic.Clear();
        UpdateLockedLand();
        bvh = null;
        GameEvents.MainWnd_OnTaskRefreshed.Remove(HandleTileUlockInfo);
        GameEvents.TaskWnd_OnTaskRefreshed.Remove(MissionDone);
        GameEvents.PlayerSelfLevelUp.Remove(HandleTileUlockInfo);
    }

    void MissionDone(int currentTask) => HandleTileUlockInfo();

    int IndexOf(IconInfo info) => mMinimapIconList.FindIndex(icon => (icon.X, icon.Z) == (info.X, info.Z));

    /// <summary>The unlocked tile at a position.</summary>
    HomeTileInfo? FindTile(Vector3 worldpos) =>
        bvh?.FindTile(worldpos) is { LockPrefabType: TileLockType.Unlock } tile ? tile : null;

    void UpdateLockedLand()
    {
        Level.ClosedLand.Clear();
        foreach (var tile in AllTileDic.Values)
        {
            if (tile.LockPrefabType != TileLockType.Unlock)
                Level.ClosedLand.Add(tile.Rect);
        }
    }

    void SetTileLightObj(HomeTileInfo tile)
    {
        if (RM.GetInstance().LoadResource<ObjectTemplate>(Marker) is not { } template)
            return;
        tile.LightObj = template.Instantiate(Root!.Transform);
        tile.LightObj.Name = tile.Index.ToString();
        tile.LightObj.Transform.LocalPosition = tile.WorldPosition;
    }
}
