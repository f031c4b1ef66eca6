using System.Numerics;

namespace Game;

public sealed partial class WorldMapManager
{
    const int TileSize = WorldMapGenerator.mapScale;

    public static bool IsOcean(GROUND ground) => IsOcean((int)ground);

    public static bool IsOcean(int groundHash) => groundHash is >= WorldMapConfig.OCEAN_START and <= WorldMapConfig.OCEAN_END;

    public static bool GroundWalkable(GROUND ground) => ground != GROUND.IMPASSABLE && !IsOcean(ground);

    /// <summary>The centre of the grid square at a position.</summary>
    /// <param name="scale">The size of the squares in tiles. With 0, the position isn't changed.</param>
    public static Vector3 GetWorldGridCenter(Vector3 worldPos, float scale)
    {
        if (scale == 0)
            return worldPos;
        float side = TileSize * scale;
        return new Vector3(Center(worldPos.X), 0, Center(worldPos.Z));

        float Center(float value) => side * ((value < 0 ? -0.5f : 0.5f) + (int)(value / side));
    }

    /// <summary>Cells are tiles, but counted from the world's origin instead of the map's corner.</summary>
    public GridPoint ConvertWorldToCell(Vector3 worldPos) => worldGen!.WorldToCell(worldPos);

    public GROUND GetGroundUnderFeet(GridPoint cell) => worldGen!.GetTileInfoWithShiftCell(cell.x, cell.y).value;

    /// <summary><see cref="GROUND.IMPASSABLE"/> outside the map.</summary>
    public GROUND GetGroundUnderFeet(Vector3 worldPos) => GetGroundUnderFeet(ConvertWorldToCell(worldPos));

    public bool GroundUnderFeetWalkable(Vector3 worldPos) => GroundWalkable(GetGroundUnderFeet(worldPos));

    public MapGround? GetGroundConfig(GROUND ground) => worldConfig!.grounds.GetValueOrDefault((int)ground);

    /// <summary>Whether all tiles whose centre is within the radius are sea.</summary>
    public bool IsSurroundedByWater(Vector3 worldPos, float radius) => !AnyTile(worldPos, radius, ground => !IsOcean(ground));

    public bool IsNearbyLand(Vector3 worldPos, float radius) => AnyTile(worldPos, radius, GroundWalkable);

    /// <summary>Always false: roads don't affect walking.</summary>
    public bool OnRoad(Vector3 worldPos) => false;

    public bool OnWeb(Vector3 worldPos)
    {
        var cell = ConvertWorldToCell(worldPos);
        return worldPainter!.IsWeb(cell.x, cell.y);
    }

    bool AnyTile(Vector3 worldPos, float radius, Func<GROUND, bool> test)
    {
        var middle = worldGen!.WorldToTile(worldPos);
        int tiles = (int)MathF.Ceiling(radius / TileSize);
        for (int x = middle.x - tiles; x <= middle.x + tiles; x++)
        {
            for (int y = middle.y - tiles; y <= middle.y + tiles; y++)
            {
                var center = worldGen.TileToWorld(x + 0.5f, y + 0.5f);
                if (Vector3.Distance(center, worldPos) <= radius && test(worldGen.GetTileInfo(x, y).value))
                    return true;
            }
        }
        return false;
    }
}
