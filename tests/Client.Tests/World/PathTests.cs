/*
 * Tests which places units can stand on and how paths lead around water and other units. Start
 * creates a player, a map of grass and the colliders for it. Tests then report units with
 * UnitChanged or UnitDestroyed, and change tiles directly. Reports only take effect in
 * UpdateColliders, so it must be called before positions are checked or paths are searched. The
 * map has its middle at the origin, and tile n begins at 4 * n - 256.
 */
using System.Numerics;
using Tovrin;
using static Game.Tests.MapUnits;

namespace Game.Tests;

public sealed class PathTests
{
    [Fact]
    public void Units_BlockEachOther() => FreshClient.Run(static () =>
    {
        // The enemy has a radius of 1, and the player one of 0.5.
        var (units, grid, colliders) = Start();
        var enemy = new Unit(2, 0) { Action = Com_Actions.Attack };
        colliders.UnitChanged(enemy);
        colliders.UnitChanged(units.SelfOnMap!);
        // The enemy was reported, but it doesn't block anything before the update.
        Assert.True(colliders.IsPassable(new Vector3(2, 0, 0)));
        colliders.UpdateColliders();
        // The position is 0.9 from the enemy's middle, which is within its radius of 1.
        Assert.False(colliders.IsPassable(null, new Vector3(2.9f, 0, 0), out var detected));
        Assert.Same(enemy, detected);
        // A distance of exactly 1 only touches the circle, and that is allowed.
        Assert.True(colliders.IsPassable(new Vector3(3, 0, 0)));
        // For a unit, both radii are added: 3.4 - 2 = 1.4 is less than 1 + 0.5.
        Assert.False(colliders.IsPassable(units.SelfOnMap, new Vector3(3.4f, 0, 0)));
        Assert.True(colliders.IsPassable(units.SelfOnMap, new Vector3(3.4f, 0, 0), ignoreUnitsHaveHp: true));
        Assert.True(colliders.IsPassable(new Vector3(-8, 0, 0)));
        // Places outside the map are blocked.
        Assert.False(colliders.IsPassable(new Vector3(1000, 0, 0)));

        // The enemy moves. Then it changes and disappears before the next update.
        enemy.SkinPosition = new Vector3(20, 0, 0);
        colliders.UnitChanged(enemy);
        colliders.UpdateColliders();
        // The update must also release the place that the enemy left.
        Assert.True(colliders.IsPassable(new Vector3(2, 0, 0)));
        Assert.False(colliders.IsPassable(new Vector3(20, 0, 0)));
        // Both reports are handled in one update, and the removal must win, or the enemy would
        // block its place forever.
        colliders.UnitChanged(enemy);
        colliders.UnitDestroyed(enemy);
        colliders.UpdateColliders();
        Assert.True(colliders.IsPassable(new Vector3(20, 0, 0)));
    });

    [Fact]
    public void FenceInTheSamePlace_IsIgnored() => FreshClient.Run(static () =>
    {
        var (_, _, colliders) = Start();
        var (first, second) = (new Unit(4, 4) { Prefab = "fence" }, new Unit(4, 4) { Prefab = "fence" });
        colliders.UnitChanged(first);
        colliders.UnitChanged(second);
        colliders.UpdateColliders();
        // Walls are stored by position, and the first one keeps its place.
        Assert.Same(first, colliders.walls[new Vector2(4, 4)]);
        // The second fence was never stored, so its removal must not delete the first one, which
        // has the same position.
        colliders.UnitDestroyed(second);
        colliders.UpdateColliders();
        Assert.Same(first, Assert.Single(colliders.walls).Value);
        colliders.UnitDestroyed(first);
        colliders.UpdateColliders();
        Assert.Empty(colliders.walls);
    });

    [Fact]
    public void Path_AvoidsWaterAndUnits() => FreshClient.Run(static () =>
    {
        var (_, grid, colliders) = Start();
        var pathFinding = new PathFinding(colliders, grid);

        // A lake with a tree beside it.
        for (int y = 58; y < 68; y++)
            grid.SetTileInfo(66, y, GROUND.OCEAN_COASTAL);
        // The lake covers x from 8 to 12 and z from -24 to 16. The tree stands just beyond its
        // lower end, so the direct line and the way close to that end are both blocked.
        colliders.UnitChanged(new Unit(10, -26));
        colliders.UpdateColliders();
        var path = pathFinding.FindPathToPoint(new Vector3(2, 0, 0), new Vector3(18, 0, 0), out bool found);
        Assert.True(found);
        Assert.Equal((new Vector3(2, 0, 0), new Vector3(18, 0, 0)), (path[0], path[^1]));
        // The path is only valid if the unit can walk straight from each point to the next.
        for (int i = 1; i < path.Count; i++)
            Assert.True(pathFinding.CanArrivePositionDirectly(path[i], path[i - 1], 0.1f));

        // A path into the lake ends at the shore. There is no path out of the lake. A path within one world unit is a straight line.
        path = pathFinding.FindPathToPoint(new Vector3(2, 0, 0), new Vector3(10, 0, 0), out found);
        Assert.True(found);
        // The lake begins at x = 8, so the last point must be just before it.
        Assert.InRange(path[^1].X, 7, 8);
        // A start in the water gives an empty list instead of null.
        Assert.Empty(pathFinding.FindPathToPoint(new Vector3(10, 0, 0), Vector3.Zero, out found));
        Assert.False(found);
        Assert.Equal(2, pathFinding.FindPathToPoint(new Vector3(0.2f, 0, 0.2f), new Vector3(0.8f, 0, 0.8f), out _).Count);
        // A path to an area ends at its border.
        var center = new Vector3(-9, 0, 0);
        Assert.Equal(3, Vector3.Distance(center, pathFinding.FindPathToArea(Vector3.Zero, center, 3, out _)[^1]), 2);
    });

    [Fact]
    public void BlockedGoalNextToTheStart_HasNoPath() => FreshClient.Run(static () =>
    {
        var (_, grid, colliders) = Start();
        colliders.UnitChanged(new Unit(2, 0));
        colliders.UpdateColliders();
        // The goal is 1.22 from the other unit, less than the sum of the radii, 1.5. The start is
        // 1.81 away and free. Even the straight line for short distances must respect this.
        new PathFinding(colliders, grid).FindPathToPoint(new Vector3(0.2f, 0, 0.2f), new Vector3(0.8f, 0, 0.2f), out bool found);
        Assert.False(found);
    });

    [Fact]
    public void LongPath_LeadsAroundTheSea() => FreshClient.Run(static () =>
    {
        var (_, grid, colliders) = Start();
        var pathFinding = new PathFinding(colliders, grid);

        // Two bays that open on opposite sides, and an island.
        for (int x = 30; x < 98; x++)
        {
            // Column 60 is sea except for a gap at row 31, column 68 except for one at row 96.
            // Columns 91 to 94 are sea without a gap and separate the land behind them.
            for (int y = 30; y < 98; y++)
                grid.SetTileInfo(x, y, x == 60 && y != 31 || x == 68 && y != 96 || x > 90 && x < 95 ? GROUND.OCEAN_COASTAL : GROUND.GRASS);
        }
        var (start, goal) = (new Vector3(-30, 0, 0), new Vector3(30, 0, 0));
        var path = pathFinding.FindPathToPoint(start, goal, out bool found);
        Assert.True(found);
        Assert.Equal((start, goal), (path[0], path[^1]));
        for (int i = 1; i < path.Count; i++)
            Assert.True(pathFinding.CanArrivePositionDirectly(path[i], path[i - 1], 0.1f));
        // The gaps are at about (-14, -130) and (18, 130). The straight lines from the start
        // through both gaps to the goal are 131 + 262 + 131 = 524 long. A much longer path would
        // be a detour, and a shorter one would cross water.
        Assert.InRange(path.Zip(path.Skip(1), Vector3.Distance).Sum(), 500, 600);

        // The island and places outside the map can't be reached, so the path ends at the nearest shore.
        foreach (float x in new[] { 130, 1e6f })
        {
            path = pathFinding.FindPathToPoint(start, new Vector3(x, 0, 0), out found);
            Assert.True(found);
            // The sea in front of the island begins at 4 * 91 - 256 = 108.
            Assert.InRange(path[^1].X, 107, 108);
        }
    });

    /// <summary>
    /// Turned by 90 degrees, the rectangle reaches 2 units along z and 1 along x. A circle touches
    /// it if the gap is smaller than its radius: 2.5 - 2 = 0.5 does for a radius of 1, but 3.5 - 2
    /// = 1.5 doesn't.
    /// </summary>
    [Theory]
    [InlineData(0, 1.9f, 0, true)]
    [InlineData(1.9f, 0, 0, false)]
    [InlineData(0, 2.5f, 1, true)]
    [InlineData(0, 3.5f, 1, false)]
    public void RotatedRectangle_DetectsContact(float x, float z, float radius, bool touched)
    {
        var area = new RectangleCollider(Vector3.Zero, Length: 4, Width: 2, EulerAngleY: 90);
        Assert.Equal(touched, area.CircleDetection(new Vector3(x, 0, z), radius));
    }

    /// <summary>
    /// The player gets a radius of 0.5 but has no collider until a test reports it.
    /// </summary>
    static (MapUnits Units, WorldMapGenerator Grid, MapColliders Colliders) Start()
    {
        var units = MapUnits.Start();
        units.Player = new Unit(0, 0) { PhysicsRange = 0.5f, collidersType = MapColliders.COLLISION_CHARACTERS };
        var grid = new WorldMapGenerator(new WorldMapConfig());
        grid.GenerateSquareMap(GROUND.GRASS);
        return (units, grid, new MapColliders(grid.MapWidth, grid.MapHeight, grid));
    }
}
