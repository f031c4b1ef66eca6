namespace Game;

/// <summary>A hint that a feature needs the player's attention.</summary>
[ForScripts]
public sealed class FunctionStateTipItem(int id)
{
    /// <summary>The row in the table of all features.</summary>
    public int Id => id;

    /// <summary>The number that is shown with the hint.</summary>
    public int Value { get; set; }
}

/// <summary>Lists features that need the player's attention, the most important first. Some hints belong to units in the world.</summary>
[ForScripts]
public sealed class FunctionStateTipManager : Singleton<FunctionStateTipManager>, ILogout
{
    readonly Dictionary<int, List<uint>> unitsByTip = [];

    public List<FunctionStateTipItem> FunctionTipLst { get; } = [];

    /// <summary>Whether the feature is enabled, and unlocked for the player.</summary>
    public bool BMeetCondition(int id) => DBManager.Getinstance().GetResallfunction(id) is { Switch: not 0 } row
        && GameApp.Instance.SystemLockManager.GetUnLockState(row.Unlockid);

    public void AddFunctionTip(int id, int value)
    {
        if (!BMeetCondition(id))
            return;
        if (FunctionTipLst.Find(tip => tip.Id == id) is { } existing)
        {
            if (existing.Value != value)
                GameEvents.LevelMsg_FunctionStateTipReddotMsg.Raise();
            existing.Value = value;
            return;
        }
        var added = new FunctionStateTipItem(id) { Value = value };
        int index = FunctionTipLst.FindIndex(tip => CompareFunctionTipLst(added, tip) < 0);
        FunctionTipLst.Insert(index < 0 ? FunctionTipLst.Count : index, added);
        GameEvents.LevelMsg_FunctionStateTipNum.Raise(FunctionTipLst.Count);
        GameEvents.LevelMsg_FunctionStateTipReddotMsg.Raise();
    }

    /// <summary>Does nothing while the hint still belongs to a unit.</summary>
    public void RemoveFunctionTip(int id)
    {
        if (!BMeetCondition(id) || GetResUnitObjId(id) != 0)
            return;
        FunctionTipLst.RemoveAll(tip => tip.Id == id);
        GameEvents.LevelMsg_FunctionStateTipNum.Raise(FunctionTipLst.Count);
    }

    /// <summary>Adds a hint that belongs to a unit. It stays until all its units are removed.</summary>
    public void AddResUnitPos(int id, uint objId)
    {
        if (!unitsByTip.TryGetValue(id, out var units))
            unitsByTip.Add(id, units = []);
        if (!units.Contains(objId))
            units.Add(objId);
        AddFunctionTip(id, value: 0);
    }

    public void RemoveResUnitPos(uint objId)
    {
        foreach (var (id, units) in unitsByTip.ToArray())
        {
            units.Remove(objId);
            if (units.Count == 0)
                RemoveFunctionTip(id);
        }
    }

    /// <returns>The id of a unit to which the hint belongs, or 0 if there is none.</returns>
    public uint GetResUnitObjId(int id) => unitsByTip.GetValueOrDefault(id)?.FirstOrDefault() ?? 0;

    /// <summary>Forgets all units. Their hints stay until <see cref="RemoveFunctionTip"/> is called.</summary>
    public void ClearResUnitMessage()
    {
        foreach (int id in unitsByTip.Keys.ToArray())
            RemoveFunctionTip(id);
        unitsByTip.Clear();
    }

    /// <summary>Called when the player enters a room.</summary>
    public void Init()
    {
        ClearResUnitMessage();
        FunctionTipLst.Clear();
    }

    public void OnLogoutClean() => Init();

    /// <returns>
    /// -1 if a new hint is listed before another one. With the same priority, hints stay in the order in which they were added.
    /// </returns>
    public int CompareFunctionTipLst(FunctionStateTipItem added, FunctionStateTipItem other)
    {
        var tables = DBManager.Getinstance();
        return tables.GetResallfunction(added.Id) is { } row && tables.GetResallfunction(other.Id) is { } otherRow
            && row.Priority >= otherRow.Priority ? 1 : -1;
    }
}
