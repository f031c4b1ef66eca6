using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Game;

// Floors cover whole tiles. The preview paints the tile on the map, and restores it afterwards.
public sealed partial class MapBuild
{
    /// <summary>The number of slots from the centre of a tile to its edge.</summary>
    const int TileSlots = (int)(WorldMapGenerator.mapScale / 2 / Step);

    /// <summary>The tile that shows the preview, and its real ground.</summary>
    (GridPoint Tile, GROUND Before)? curPreviewTile;

    /// <summary>The ground of the selected floor.</summary>
    GROUND currentTileValue = GROUND.IMPASSABLE;

    /// <summary>Shows the preview of a floor.</summary>
    /// <param name="name">Ends with the name of the ground, as in "floor_homewood".</param>
    public BuildInfo ShowTileArea(Vector3 worldPos, string name)
    {
        if (Enum.TryParse<GROUND>(name.AsSpan(name.IndexOf('_') + 1), ignoreCase: true, out var ground))
            currentTileValue = ground;
        ShowGridLines(on: true);
        buildPoint = worldPos;
        buildPanel!.Active = ShowBuildSlot;
        UpdateTileArea();
        return new BuildInfo(buildPoint, valid, GetNextTilePosition(buildPoint), buildRotation, buildObject: null, previewObject: null);
    }

    /// <summary>Shows the floor on the tile under the current position, and whether it can be laid there.</summary>
    public bool UpdateTileArea()
    {
        buildPoint = WorldMapManager.GetWorldGridCenter(buildPoint, scale: 1);
        valid = CanTilePlaced(buildPoint, currentTileValue);
        MarkTile();
        PaintTile();
        return valid;
    }

    /// <summary>The position for the next floor: to the right on the screen, or else clockwise around the tile.</summary>
    public Vector3 GetNextTilePosition(Vector3 point)
    {
        var (forward, right) = Steps();
        forward *= WorldMapGenerator.mapScale;
        right *= WorldMapGenerator.mapScale;
        foreach (var offset in (ReadOnlySpan<Vector3>)
            [right, right - forward, -forward, -forward - right, -right, forward - right, forward, forward + right])
        {
            if (CanTilePlaced(point + offset, currentTileValue))
                return point + offset;
        }
        return point + right;
    }

    /// <summary>Whether the floor can be placed there. Land that the player hasn't unlocked is impassable.</summary>
    public bool CanTilePlaced(Vector3 worldPos, GROUND ground)
    {
        if (Map is not { } map)
            return false;
        var now = map.GetGroundUnderFeet(worldPos);
        if (now != GROUND.IMPASSABLE && curPreviewTile is var (tile, before) && tile == TileAt(map, worldPos))
            now = before;
        return now != ground && WorldMapManager.GroundWalkable(now);
    }

    /// <summary>Draws a frame around the floor that the player is about to remove.</summary>
    /// <returns>False if there is no floor.</returns>
    public bool MarkFloor(Vector3 worldPos, Color color)
    {
        StopDrawingArea();
        if (Map is not { } map
            || !GameApp.Instance.GameData.CurLevelData.HasFloor(TileAt(map, worldPos), map.GetGroundUnderFeet(worldPos)))
            return false;
        const float half = WorldMapGenerator.mapScale / 2;
        DrawRectangleArea(WorldMapManager.GetWorldGridCenter(worldPos, scale: 1), half, half, color);
        return true;
    }

    /// <summary>The server has changed the tile, so the preview must not restore the old ground.</summary>
    internal void Forget(int tileX, int tileY)
    {
        if (curPreviewTile is var (tile, _) && tile == new GridPoint(tileX, tileY))
            curPreviewTile = null;
    }

    static GridPoint TileAt(IWorldMap map, Vector3 worldPos) => map.WorldMapManager.worldGen!.WorldToTile(worldPos);

    static void ShowGridLines(bool on) => Screen.Gpu.Globals.SetKeyword("_MAPLINE_ON", on);

    void PaintTile()
    {
        if (Map is not { } map)
            return;
        var tile = TileAt(map, buildPoint);
        if (curPreviewTile?.Tile == tile)
            return;
        RestoreTile();
        if (!valid)
            return;
        curPreviewTile = (tile, map.GetGroundUnderFeet(buildPoint));
        map.WorldMapManager.PaintTile(tile.x, tile.y, remove: false, currentTileValue);
    }

    void RestoreTile()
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
                slot.Color = StateColor;
            }
        }
    }
}
