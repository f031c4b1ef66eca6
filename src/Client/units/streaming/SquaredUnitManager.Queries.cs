using System.Numerics;
using Game;
using Tovrin;

namespace SquaredUnits;

public sealed partial class SquaredUnitManager
{
    const float UsualRange = 20;
    const float FarRange = 35;

    float selfRange = UsualRange;

    /// <summary>For debugging: the next visibility test of this unit is logged.</summary>
    public uint selectIDForTest { get; set; }

    /// <summary>Whether the object has a unit only while it is in view.</summary>
    public bool IsSquaredUnit(Server_Creature_Appear message)
    {
        var creature = message.Creature;
        int collides = creature.Owner != 0 ? creature.RootCollisionType : creature.CollidesType;
        return (collides & (int)AlwaysThere) == 0
            && !DBManager.Getinstance().GetRessquaredUnitBlackLstList().IsInBlackLst(creature.Prefab);
    }

    public bool IsSquaredUnit(uint objId) => unitData.ContainsKey(objId);

    /// <summary>Whether a position is in view, or nearly.</summary>
    public bool InNDCRange(Vector3 position) => view.Contains(position);

    /// <summary>Sets the distance for <see cref="InSelfRange"/>.</summary>
    public void ChangeShowRange(bool far) => selfRange = far ? FarRange : UsualRange;

    public bool InSelfRange(Vector3 one, Vector3 other) => Vector3.DistanceSquared(one, other) < selfRange * selfRange;

    public bool IsInRange(uint objId) => unitData.TryGetValue(objId, out var record) && IsInRange(record);

    /// <summary>Keeps an object visible wherever it is, while the player moves it.</summary>
    public void OnInTerrainMode(uint objId)
    {
        if (unitData.TryGetValue(objId, out var record))
            record.IsInTerrainModeSelected = true;
    }

    public void OnOutTerrainMode()
    {
        foreach (var record in unitData.Values)
            record.IsInTerrainModeSelected = false;
    }

    /// <summary>The prefab and position of an object, in or out of view.</summary>
    public UnitMsg? FindUnitMsg(uint objId)
    {
        if (unitData.TryGetValue(objId, out var record))
            return new UnitMsg(record.Prefab, record.Pos);
        return Units.GetUnitByObjId(objId) is { Data: { } data, Skin: { } skin }
            ? new UnitMsg(data.Prefab, skin.Position)
            : null;
    }

    /// <param name="action">0 for any.</param>
    public SquaredData? FindNearestActionPrefab(string name, Com_Actions action)
    {
        if (Units.Self?.Skin?.Position is not { } player)
            return null;
        SquaredData? nearest = null;
        foreach (var record in unitData.Values)
        {
            if (record.Prefab == name && record.HasAction(action) && (nearest == null
                || Vector3.DistanceSquared(record.Pos, player) < Vector3.DistanceSquared(nearest.Pos, player)))
                nearest = record;
        }
        return nearest;
    }

    /// <summary>Carried objects are in view when their carrier is.</summary>
    bool IsInRange(SquaredData record)
    {
        if (Units.Self?.Skin == null)
            return false;
        if (record.IsInTerrainModeSelected)
            return true;
        if (FindRoot(record, out _) is not { } root)
            return false;
        root.SetBounds(Units.GetUnitByObjId(root.ID));
        bool isTraced = record.ID == selectIDForTest;
        if (isTraced)
            selectIDForTest = 0;
        foreach (var corner in root.LocalBoundNodes)
        {
            if (view.Contains(root.Pos + corner, isTraced))
                return true;
        }
        return false;
    }

    /// <summary>The record at the end of the chain of carriers.</summary>
    /// <param name="missing">The carrier without a record, if this method returns null.</param>
    SquaredData? FindRoot(SquaredData record, out uint missing)
    {
        missing = 0;
        for (int i = 0; i < MaxOwners; i++)
        {
            if (record.Owner == 0)
                return record;
            if (!unitData.TryGetValue(record.Owner, out var owner))
            {
                missing = record.Owner;
                return null;
            }
            record = owner;
        }
        return null;
    }

    /// <summary>The prefab and position of an object.</summary>
    [ForScripts]
    public sealed record UnitMsg(string Prefab, Vector3 Pos);
}
