using System.Numerics;
using SquaredUnits;
using Tovrin;

namespace Game;

/// <summary>
/// For scripts: finds the object nearest to the player. Methods that start with S also find objects outside the view, which have no unit.
/// </summary>
[ForScripts]
public sealed class UnitFilter : Singleton<UnitFilter>
{
    readonly NearestUnitMsg result = new();

    static UnitManager Units => GameApp.Instance.UnitManager;

    public UnitBase? FindNearestPrefab(string prefab) => FindNearestActionPrefab(prefab, 0);

    /// <param name="action">0 for any.</param>
    public UnitBase? FindNearestActionPrefab(string prefab, int action) =>
        Units.FindNearest(unit => unit.Data!.Prefab == prefab && (action == 0 || unit.Data.CanAction((Com_Actions)action)));

    /// <returns>Always the same instance: copy it to keep it.</returns>
    public NearestUnitMsg? SFindNearestPrefab(string prefab) => SFindNearestActionPrefab(prefab, 0);

    /// <inheritdoc cref="SFindNearestPrefab"/>
    public NearestUnitMsg? SFindNearestActionPrefab(string prefab, int action) => FilterUnit(
        FindNearestActionPrefab(prefab, action), SquaredUnitManager.Instance.FindNearestActionPrefab(prefab, (Com_Actions)action));

    /// <summary>The nearer one of the two.</summary>
    public NearestUnitMsg? FilterUnit(UnitBase? unit, SquaredData? data)
    {
        if (Units.PlayerPosition is not { } player)
            return null;
        if (unit is { Alive: true } && (data == null
            || Vector3.DistanceSquared(unit.Skin.Position, player) < Vector3.DistanceSquared(data.Pos, player)))
            (result.Prefab, result.Position) = (unit.Data.Prefab, unit.Skin.Position);
        else if (data != null)
            (result.Prefab, result.Position) = (data.Prefab, data.Pos);
        else
            return null;
        return result;
    }

    /// <summary>The id of the nearest visible unit that has an action; 0 if there is none.</summary>
    public uint FindNearestActionUnitByPrefab(string? prefab)
    {
        string name = prefab?.Trim() ?? "";
        return name.Length > 0 && Units.FindNearest(unit => unit.Data!.actions.Count > 0 && unit.Data.Prefab.Trim() == name
            && InteractionHelper.CheckInLightArea(unit)) is { } found ? found.Data!.UserObjId : 0;
    }
}

/// <summary>The result of a search.</summary>
[ForScripts]
public sealed class NearestUnitMsg
{
    public string Prefab { get; internal set; } = "";

    public Vector3 Position { get; internal set; }

    public void GetPosition(out float x, out float y, out float z) => (x, y, z) = (Position.X, Position.Y, Position.Z);
}
