/*
 * Checks the arithmetic of the map: conversions between world positions, tiles, cells and grid
 * points, the land of a new map, the order of the grounds, and snapping to squares. It needs no
 * running client, only a generator with the default configuration.
 */
using System.Numerics;

namespace Game.Tests;

public sealed class GridTests
{
    /// <summary>
    /// xUnit creates a new instance for each test case, so a changed width doesn't affect the
    /// others.
    /// </summary>
    readonly WorldMapGenerator grid = new(new WorldMapConfig());

    /// <summary>
    /// Tiles are 4 units wide and counted from the corner of the map; cells are the same tiles, counted from the middle. Grid points
    /// are in world units from the corner. Positions are first rounded to hundredths, towards zero.
    /// </summary>
    [Theory]
    [InlineData(128, -0.01f, 63, -1, 255)]
    [InlineData(128, -0.004f, 64, 0, 256)]
    [InlineData(128, 0, 64, 0, 256)]
    [InlineData(128, 4, 65, 1, 260)]
    [InlineData(128, -256.5f, -1, -65, 0)]
    [InlineData(7, -0.01f, 2, -1, 11)]
    [InlineData(7, 4, 4, 1, 16)]
    public void Position_IsConvertedToMapCoordinates(int width, float x, int tile, int cell, int point)
    {
        // With a width of 7, the middle is at tile 3 and grid point 12. An x of -0.01 is thus in
        // cell -1, tile 2 and point 11. Points are held at 0 or above, but tiles aren't: -256.5
        // gives tile -1 and point 0.
        grid.MapWidth = width;
        var position = new Vector3(x, 9, 0);
        Assert.Equal((tile, cell, point), (grid.WorldToTile(position).x, grid.WorldToCell(position).x, grid.WorldToGrid(position).x));
    }

    [Fact]
    public void NewSquareMap_HasLandOnlyInTheMiddle()
    {
        Assert.Equal(TileInfo.Invalid, grid.GetTileInfo(0, 0));
        grid.GenerateSquareMap(GROUND.HOMEREDTREE);
        Assert.Equal(400, grid.GetTileInfo()!.Cast<TileInfo>().Count(tile => tile.value == GROUND.HOMEREDTREE));
        Assert.Equal((GROUND.HOMEREDTREE, GROUND.IMPASSABLE), (grid.GetTileInfo(54, 73).value, grid.GetTileInfo(74, 60).value));
        Assert.Equal(TileInfo.Invalid, grid.GetTileInfo(-1, 0));
        const int impassable = 1;
        // Cells count from the middle, at tile 64, so this is tile 128.
        Assert.Equal(impassable, grid.GetGroundHashWithShiftCell(64, 0));
        Assert.Equal(new Vector3(2, 0, 2), grid.TileToWorld(64.5f, 64.5f));
    }

    [Fact]
    public void Grounds_KeepTheirDrawingOrder()
    {
        var grounds = new WorldMapConfig().grounds;
        Assert.Equal(97, grounds.Count);
        // The order of the keys matters here, not just their presence.
        Assert.Equal([201, 202, 203, 204, 205, 206, 207, 99, 101, 102, 100, 89, 2], grounds.Keys.Take(13));
        Assert.Equal([95, 96, 9], grounds.Keys.TakeLast(3));
        Assert.Equal(97, grounds.Values.DistinctBy(ground => ground.matPath).Count());
        Assert.Equal(20, grounds.Values.DistinctBy(ground => ground.tilePath).Count());
        Assert.Equal(Enum.GetValues<GROUND>().Length - 1, grounds.Count);
    }

    /// <summary>
    /// Squares are 4 units wide at a scale of 1, so 3 lies between 0 and 4, with the center 2, and
    /// -0.5 lies between -4 and 0.
    /// </summary>
    [Theory]
    [InlineData(3, 1, 2)]
    [InlineData(-0.5f, 1, -2)]
    [InlineData(3, 0, 3)] // Without squares, positions stay as they are.
    public void Position_SnapsToTheCenterOfItsSquare(float x, float scale, float center) =>
        Assert.Equal(center, WorldMapManager.GetWorldGridCenter(new Vector3(x, 0, 0), scale).X);
}
