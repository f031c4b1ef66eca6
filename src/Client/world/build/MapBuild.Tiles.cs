using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Game;

// Floors cover whole tiles: the one at the pointer is painted as it would be, and then again as it was.
public sealed partial class MapBuild
{
    /// <summary>Marks from the middle of a tile to its edge.</summary>
    const int TileSlots = (int)(WorldMapGenerator.mapScale / 2 / Step);

    /// <summary>The tile that shows a floor for now, and what it had before.</summary>
    (GridPoint Tile, GROUND Before)? curPreviewTile;

    /// <summary>What would be laid.</summary>
    GROUND currentTileValue = GROUND.IMPASSABLE;

    /// <summary>Brings a floor to a tile.</summary>
    /// <param name="name">Ends in the name of its ground, as in "floor_homewood".</param>
    public BuildInfo ShowTileArea(Vector3 worldPos, string name)
    {
        if (Enum.TryParse<GROUND>(name.AsSpan(name.IndexOf('_') + 1), ignoreCase: true, out var ground))
            currentTileValue = ground;
        ShowGridLines(true);
        buildPoint = worldPos;
        buildPanel!.Active = ShowBuildSlot;
        UpdateTileArea();
        return new BuildInfo(buildPoint, valid, GetNextTilePosition(buildPoint), buildRotation, null, null);
    }

    /// <summary>Shows the floor on the tile under the current position, and whether it can be laid there.</summary>
    public bool UpdateTileArea()
    {
        buildPoint = WorldMapManager.GetWorldGridCenter(buildPoint, 1);
        valid = CanTilePlaced(buildPoint, currentTileValue);
        MarkTile();
        PaintTile();
        return valid;
    }

    /// <summary>Where the next one of a row would lie: as the player sees it to the right, and on around the tile.</summary>
    public Vector3 GetNextTilePosition(Vector3 point)
    {
        var (forward, right) = Steps();
        forward *= WorldMapGenerator.mapScale;
        right *= WorldMapGenerator.mapScale;
        foreach (var way in (ReadOnlySpan<Vector3>)
            [right, right - forward, -forward, -forward - right, -right, forward - right, forward, forward + right])
        {
            if (CanTilePlaced(point + way, currentTileValue))
                return point + way;
        }
        return point + right;
    }

    /// <summary>Whether that ground can be laid there; land that is closed to the player bears none.</summary>
    public bool CanTilePlaced(Vector3 worldPos, GROUND ground)
    {
        if (Map is not { } map)
            return false;
        var now = map.GetGroundUnderFeet(worldPos);
        if (now != GROUND.IMPASSABLE && curPreviewTile is var (tile, before) && tile == TileAt(map, worldPos))
            now = before;
        return now != ground && WorldMapManager.GroundWalkable(now);
    }

    /// <summary>Frames the floor that lies there, as it would be taken up.</summary>
    /// <returns>False where the ground is bare: nothing is framed.</returns>
    public bool MarkFloor(Vector3 worldPos, Color color)
    {
        StopDrawingArea();
        if (Map is not { } map
            || !GameApp.Instance.GameData.CurLevelData.IsCovered(TileAt(map, worldPos), map.GetGroundUnderFeet(worldPos)))
            return false;
        const float half = WorldMapGenerator.mapScale / 2;
        DrawRectangleArea(WorldMapManager.GetWorldGridCenter(worldPos, 1), half, half, color);
        return true;
    }

    /// <summary>The server has the last word on a tile: there is nothing to give back.</summary>
    internal void Forget(int tileX, int tileY)
    {
        if (curPreviewTile is var (tile, _) && tile == new GridPoint(tileX, tileY))
            curPreviewTile = null;
    }

    static GridPoint TileAt(IWorldMap map, Vector3 worldPos) => map.WorldMapManager.worldGen!.WorldToTile(worldPos);

    /// <summary>The lines that tiles and buildings keep to.</summary>
    static void ShowGridLines(bool on) => Screen.Gpu.Globals.SetKeyword("_MAPLINE_ON", on);

    void PaintTile()
    {
        if (Map is not { } map)
            return;
        var tile = TileAt(map, buildPoint);
        if (curPreviewTile?.Tile == tile)
            return;
        GiveTileBack();
        if (!valid)
            return;
        curPreviewTile = (tile, map.GetGroundUnderFeet(buildPoint));
        map.WorldMapManager.PaintTile(tile.x, tile.y, remove: false, currentTileValue);
    }

    void GiveTileBack()
    {
        if (curPreviewTile is var (tile, before))
            Map?.WorldMapManager.PaintTile(tile.x, tile.y, remove: false, before);
        curPreviewTile = null;
    }

    void MarkTile()
    {
        buildPanel!.Transform.Position = buildPoint;
        for (int i = 0; i < Slots; i++)
        {
            for (int j = 0; j < Slots; j++)
            {
                var slot = buildSlot[i, j];
                slot.Object.Active = Math.Max(Math.Abs(i - Slots / 2), Math.Abs(j - Slots / 2)) <= TileSlots;
                slot.Color = Verdict;
            }
        }
    }
}
