/*
 * Generates a map from a random maze: passages become grass, and all other cells become coastal
 * ocean.
 */
using Game;

namespace GKMap;

/// <summary>A random maze of grass in the sea.</summary>
[BigWorldType("Sample", isDefault: true), TypeTree("Sample", "English"), TypeTree("样例", "Chinese")]
[Description("这是一个大地图样式模板", "Chinese"), Description("This is a big world style template", "English")]
public sealed class SampleBigWorld : BigWorldMap
{
    /// <summary>
    /// Both sizes must be at least 1, because the maze is carved from its centre cell.
    /// </summary>
    public int iWidth = 30;
    public int iHeight = 30;

    /// <inheritdoc cref="GKMapMaze(int, int, float)"/>
    public float fBranch = 2.4f;

    public override void Generate()
    {
        var maze = new GKMapMaze(iWidth, iHeight, fBranch);
        maze.PrintMap();
        SetGround(iWidth, iHeight, (x, y) => maze.IsPassage(x, y) ? GROUND.GRASS : GROUND.OCEAN_COASTAL);
    }
}
