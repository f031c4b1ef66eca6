using System.Numerics;
using Engine;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

// The tiles of the land, and the conditions for unlocking them.
public partial class HomeWorldMap
{
    /// <summary>The maximum distance to a locked tile at which the player sees that it can be unlocked.</summary>
    const float TipDistance = 4;

    // The positions at the last update of the tip. Setting the camera position to zero forces another update.
    Vector3 preCameraPosistion;
    Vector3 prePlayerPosistion;

    /// <summary>Whether the conditions of the tiles were checked.</summary>
    bool conditionsChecked;

    /// <summary>Whether this is another player's home. Null until scripts were asked.</summary>
    bool? isVisit;

    [ForScripts]
    public enum TileLockType
    {
        Unlock,
        Lock,

        /// <summary>Locked, but next to an unlocked tile.</summary>
        CanUnlock,
    }

    /// <summary>The number of tiles per row.</summary>
    public int TitleWitdhCount { get; private set; }

    /// <summary>The number of rows.</summary>
    public int TitleHeightCount { get; private set; }

    /// <summary>Whether the player currently sees that more land can be unlocked.</summary>
    public bool ShowLockTip { get; private set; }

    /// <summary>The position that the camera should follow.</summary>
    public Vector3 LookAtPosition { get; private set; }

    /// <summary>Whether this is another player's home. Only scripts know.</summary>
    bool IsVisiterHome => isVisit ??= LuaInstance.luaEnv.Run("return require('Model.VisitHomeWorldModel').IsVisitHomeWorld()") is [true, ..];

    static LevelData Level => GameApp.Instance.GameData.CurLevelData;

    static HomeAreaCamera? Camera => GameApp.Instance.LevelManager?.CameraCtrl as HomeAreaCamera;

    void SetTileInfo()
    {
        var tables = DBManager.Getinstance();
        var settings = tables.GetResgamesettingList();
        int center = settings.GetValue("centerarea").ToInt();
        int side = settings.GetValue("arearange").ToInt();
        var land = tables.GetReshomeareastartList();
        (TitleWitdhCount, TitleHeightCount) = (land.Width, land.Height);
        var (width, height) = (side * land.Width, side * land.Height);
        MapRect = new Rect(-(width / 2), -(height / 2), width, height);
        AllTileDic.Clear();
        foreach (int index in land.TileIndex)
            AllTileDic[index] = new HomeTileInfo(index) { Config = ConfigOf(index) };
        int middle = land.TileIndex.IndexOf(center);
        if (middle < 0)
        {
            Log.Error($"The tile \"centerarea\" {center} is not on the land");
            middle = land.TileIndex.Count / 2;
        }
        for (int position = 0; position < land.TileIndex.Count; position++)
            PlaceTile(position, middle, side, land.TileIndex);
    }

    /// <summary>Sets a tile's position and neighbours.</summary>
    /// <param name="position">The tile's index in the list.</param>
    /// <param name="middle">The index of the tile at the origin.</param>
    void PlaceTile(int position, int middle, int side, List<int> land)
    {
        int width = TitleWitdhCount;
        var tile = AllTileDic[land[position]];
        var (column, row) = (position % width - middle % width, middle / width - position / width);
        tile.Rect = new Rect(column * side, row * side, side, side);
        tile.RoundTiles =
        [
            position >= width ? AllTileDic[land[position - width]] : null,
            position + width < land.Count ? AllTileDic[land[position + width]] : null,
            position % width != 0 ? AllTileDic[land[position - 1]] : null,
            (position + 1) % width != 0 ? AllTileDic[land[position + 1]] : null,
        ];
        if (!UnlockedTiles.Contains(tile.Index))
            return;
        tile.LockPrefabType = TileLockType.Unlock;
        foreach (var next in tile.RoundTiles)
        {
            if (next is { LockPrefabType: TileLockType.Lock })
                next.LockPrefabType = TileLockType.CanUnlock;
        }
    }

    /// <summary>The conditions for unlocking a tile. Without a row, the tile stays locked.</summary>
    static PallixResource.Reshomeareaopen? ConfigOf(int index)
    {
        var tables = DBManager.Getinstance();
        var row = tables.GetReshomeareaopen(index);
        if (row is { LinkID: not 0 })
            row = tables.GetReshomeareaopen(row.LinkID);
        if (row == null)
            Log.Error($"The config table has no conditions for unlocking the tile {index}");
        return row;
    }

    /// <summary>Updates which conditions the player meets.</summary>
    void HandleTileUlockInfo()
    {
        if (GameApp.Instance.UnitManager.Self is not { Alive: true } player)
            return;
        foreach (var tile in AllTileDic.Values)
        {
            tile.CurHomeLevel = HomeLevel;
            if (tile.Config is not { } needs)
                continue;
            tile.ConditionMission = needs.NeedTask == 0 || GameApp.Instance.TaskManager.IsTaskCompleted(needs.NeedTask);
            tile.ConditionLv = player.Level >= needs.OpenLevel;
            tile.ConditionHomeLv = HomeLevel >= needs.OpenHomeLevel;
        }
        preCameraPosistion = Vector3.Zero;
    }

    /// <summary>When the player comes near a tile that can be unlocked, shows a tip there.</summary>
    void HandleUnlockTip(Vector3 playerPos)
    {
        var camera = Camera?.CameraTransf?.Position ?? Vector3.Zero;
        if (camera == preCameraPosistion && playerPos == prePlayerPosistion)
            return;
        (preCameraPosistion, prePlayerPosistion) = (camera, playerPos);
        LookAtPosition = playerPos;
        if (FindTile(playerPos) is not { } tile)
            return;
        LookAtPosition = tile.GetCameraLookPosition(playerPos);
        if (Camera is { IsBuildModel: true } || NearestUnlockable(tile, playerPos) is not { } next)
        {
            HideTip(always: false);
            return;
        }
        if (IsVisiterHome)
            return;
        var middle = next.Center;
        var toPlayer = new Vector2(playerPos.X, playerPos.Z) - middle;
        float distance = Vector2.Dot(toPlayer, Vector2.Normalize(tile.Center - middle));
        float half = tile.Rect.Width / 2;
        if (distance - half > TipDistance)
        {
            HideTip(always: true);
            return;
        }
        if (!conditionsChecked)
        {
            conditionsChecked = true;
            HandleTileUlockInfo();
        }

        // Slightly past the border, in the player's direction.
        const float pastBorder = 0.9f;
        var tip = middle + toPlayer * (half / distance * pastBorder);
        Level.CurHomeTileInfo = next;
        GameEvents.GameMsg_RefreshUnlockTilePosition.Raise(new Vector3(tip.X, 0, tip.Y));
        ShowLockTip = true;
    }

    static HomeTileInfo? NearestUnlockable(HomeTileInfo tile, Vector3 playerPos)
    {
        var position = new Vector2(playerPos.X, playerPos.Z);
        HomeTileInfo? nearest = null;
        foreach (var next in tile.RoundTiles)
        {
            if (next is { LockPrefabType: TileLockType.CanUnlock }
                && (nearest == null || Vector2.Distance(next.Center, position) < Vector2.Distance(nearest.Center, position)))
                nearest = next;
        }
        return nearest;
    }

    /// <param name="always">Notify windows even if no tip is shown.</param>
    void HideTip(bool always)
    {
        if (always || ShowLockTip)
            GameEvents.GameMsg_HideUnlockTileArrow.Raise();
        ShowLockTip = false;
    }

    /// <summary>A square of land.</summary>
    [ForScripts]
    public sealed class HomeTileInfo(int index)
    {
        /// <summary>How far from a locked neighbour the camera stops.</summary>
        const float CameraMargin = 4;

        public int Index => index;

        public int CurHomeLevel { get; internal set; }

        public Rect Rect { get; internal set; }

        /// <summary>The tiles above, below, on the left and on the right. Null at the edges of the land.</summary>
        public HomeTileInfo?[] RoundTiles { get; internal set; } = [null, null, null, null];

        public TileLockType LockPrefabType { get; internal set; } = TileLockType.Lock;

        public PallixResource.Reshomeareaopen? Config { get; internal init; }

        // Which of the conditions the player meets.
        public bool ConditionLv { get; internal set; }

        public bool ConditionHomeLv { get; internal set; }

        public bool ConditionMission { get; internal set; }

        // The area in which the camera can follow the player on this tile.
        public Vector2 CameraMinStopPosition { get; private set; }

        public Vector2 CameraMaxStopPosition { get; private set; }

        public Vector3 WorldPosition => new(Center.X, 0, Center.Y);

        internal Vector2 Center => Rect.Position + Rect.Size / 2;

        /// <summary>The tile's marker, if it has one.</summary>
        internal SceneObject? LightObj { get; set; }

        public void RefreshCameraStopBounds()
        {
            if (LockPrefabType != TileLockType.Unlock)
                return;

            // The numbers are indexes of RoundTiles.
            CameraMinStopPosition = Rect.Position + new Vector2(Margin(2), Margin(1));
            CameraMaxStopPosition = Rect.Position + Rect.Size - new Vector2(Margin(3), Margin(0));

            float Margin(int side) => RoundTiles[side] is null or { LockPrefabType: TileLockType.Unlock } ? 0 : CameraMargin;
        }

        public Vector3 GetCameraLookPosition(Vector3 playerPos)
        {
            // Math.Clamp would fail on narrow tiles, where the margins of two locked neighbours overlap.
            var position = Vector2.Clamp(new Vector2(playerPos.X, playerPos.Z), CameraMinStopPosition, CameraMaxStopPosition);
            return new Vector3(position.X, playerPos.Y, position.Y);
        }
    }
}
