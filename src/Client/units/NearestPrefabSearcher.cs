namespace Game;

/// <summary>For scripts: finds the unit of a kind that is nearest to the player. Carried and unlit units don't count.</summary>
[ForScripts]
public sealed class NearestPrefabSearcher
{
    public UnitBase? SearchNearest(string prefab)
    {
        string name = prefab.Trim();
        return GameApp.Instance.UnitManager.FindNearest(unit => IsFree(unit, name));
    }

    /// <summary>Only finds units for which the main button has an action.</summary>
    public UnitBase? SearchCanMainActionNearest(string prefab)
    {
        string name = prefab.Trim();
        var buttons = GameApp.Instance.InteractionManager;
        return GameApp.Instance.UnitManager.FindNearest(unit => IsFree(unit, name) && buttons.IsForMainButton(unit));
    }

    /// <summary>Sorts the nearer unit first.</summary>
    public int FindNearestUnit(UnitBase one, UnitBase other) => one.SqrLengthWithHost.CompareTo(other.SqrLengthWithHost);

    static bool IsFree(UnitBase unit, string name) =>
        unit.Data!.OwnerID == 0 && unit.Data.Prefab.Trim() == name && InteractionHelper.CheckInLightArea(unit);
}
