namespace Game;

/// <summary>A feature that wants the player's attention.</summary>
[ForScripts]
public sealed class FunctionStateTipItem(int id)
{
    /// <summary>A row of the table of all features.</summary>
    public int Id => id;

    /// <summary>A number that is shown with it.</summary>
    public int Value { get; set; }
}

/// <summary>Which features want the player's attention, the most important first, and what in the world is why.</summary>
[ForScripts]
public sealed class FunctionStateTipManager : Singleton<FunctionStateTipManager>, ILogout
{
    readonly Dictionary<int, List<uint>> resUnitPosDic = [];

    public List<FunctionStateTipItem> FunctionTipLst { get; } = [];

    /// <summary>The feature is switched on, and open to the player.</summary>
    public bool BMeetCondition(int id) => DBManager.Getinstance().GetResallfunction(id) is { Switch: not 0 } row
        && GameApp.Instance.SystemLockManager.GetUnLockState(row.Unlockid);

    public void AddFunctionTip(int id, int value)
    {
        if (!BMeetCondition(id))
            return;
        if (FunctionTipLst.Find(tip => tip.Id == id) is { } known)
        {
            if (known.Value != value)
                GameEvents.LevelMsg_FunctionStateTipReddotMsg.Raise();
            known.Value = value;
            return;
        }
        // Equally important ones stay in the order of their coming.
        int priority = PriorityOf(id);
        int place = FunctionTipLst.FindIndex(tip => PriorityOf(tip.Id) > priority);
        FunctionTipLst.Insert(place < 0 ? FunctionTipLst.Count : place, new FunctionStateTipItem(id) { Value = value });
        GameEvents.LevelMsg_FunctionStateTipNum.Raise(FunctionTipLst.Count);
        GameEvents.LevelMsg_FunctionStateTipReddotMsg.Raise();
    }

    /// <summary>Stays as long as there are things in the world behind it.</summary>
    public void RemoveFunctionTip(int id)
    {
        if (!BMeetCondition(id) || GetResUnitObjId(id) != 0)
            return;
        FunctionTipLst.RemoveAll(tip => tip.Id == id);
        GameEvents.LevelMsg_FunctionStateTipNum.Raise(FunctionTipLst.Count);
    }

    /// <summary>Something in the world is a reason for the tip.</summary>
    public void AddResUnitPos(int id, uint objId)
    {
        if (!resUnitPosDic.TryGetValue(id, out var units))
            resUnitPosDic.Add(id, units = []);
        if (!units.Contains(objId))
            units.Add(objId);
        AddFunctionTip(id, 0);
    }

    public void RemoveResUnitPos(uint objId)
    {
        foreach (var (id, units) in resUnitPosDic.ToArray())
        {
            units.Remove(objId);
            if (units.Count == 0)
                RemoveFunctionTip(id);
        }
    }

    /// <returns>0 when there is none.</returns>
    public uint GetResUnitObjId(int id) => resUnitPosDic.GetValueOrDefault(id)?.FirstOrDefault() ?? 0;

    public void ClearResUnitMessage()
    {
        foreach (int id in resUnitPosDic.Keys.ToArray())
            RemoveFunctionTip(id);
        resUnitPosDic.Clear();
    }

    /// <summary>The player enters another room.</summary>
    public void Init()
    {
        ClearResUnitMessage();
        FunctionTipLst.Clear();
    }

    public void OnLogoutClean() => Init();

    static int PriorityOf(int id) => DBManager.Getinstance().GetResallfunction(id)?.Priority ?? int.MaxValue;
}
