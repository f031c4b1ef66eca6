/*
 * Starts a GameApp for map tests, with MapUnits as its unit manager. Start prepares the tables,
 * hands the app to GCore and then calls InitialEnd on it. A test can set Player to a Unit, which
 * the map then sees as the player's own unit, and null until then.
 */
using System.Numerics;
using Tovrin;

namespace Game.Tests;

/// <summary>A client without windows, with a map and the units that a test adds.</summary>
sealed class MapUnits : UnitManager
{
    public IMapUnit? Player { get; set; }

    public override IMapUnit? SelfOnMap => Player;

    /// <param name="tables">See <see cref="TableFolders"/>.</param>
    public static MapUnits Start(params (string Name, string Rows)[] tables)
    {
        TableFolders.Start(tables);
        var units = new MapUnits();
        GCore.Instance!.GCoreStart(new GameApp
        {
            FairyManager = new NoFairyUtils(), UnitManager = units, NewLevel = _ => new MapObjectTests.EmptyLevel(),
        });
        GameApp.Instance.InitialEnd();
        return units;
    }

    /// <summary>
    /// Gives fixed answers, apart from its position. It has a single action, so HasAction is true
    /// for that one, and if Action isn't set, for the enum's value 0.
    /// </summary>
    public sealed class Unit(float x, float z) : IMapUnit
    {
        public string Prefab { get; init; } = "beast";

        public Vector3? SkinPosition { get; set; } = new(x, 0, z);

        public float PhysicsRange { get; init; } = 1;

        public int collidersType { get; init; } = MapColliders.COLLISION_OBSTACLES;

        public int collidersMask => MapColliders.COLLISION_CHARACTERS;

        public bool IsDestroyed => false;

        public bool IsOwned => false;

        public Com_Actions Action { get; init; }

        public bool HasAction(Com_Actions action) => action == Action;

        public int GetProp(ValueType type) => 0;
    }
}
