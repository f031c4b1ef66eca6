namespace Game;

/// <summary>The criteria by which action buttons sort their targets.</summary>
public enum FilterBehaviour
{
    Normal,
    EnemyPlayer,
    EnemySummon,
    ReverseHatredUnit,
    CanAttackUnitWithoutWall,
    Walls,
    Distance,
    HP,
    Mercenary,
}

/// <summary>Sorts targets, the best first.</summary>
static class TargetOrder
{
    /// <summary>For units without health, which come last.</summary>
    const int UnknownHealth = 1000;

    /// <summary>How each <see cref="FilterBehaviour"/> rates a unit. Units with smaller values come first.</summary>
    static readonly Func<UnitBase, int>[] measures =
    [
        static _ => 0,
        static unit => MatchesFirst(Host!.IsEnemyPlayer(unit)),
        static unit => MatchesFirst(Host!.IsEnemySummon(unit)),
        static unit => MatchesFirst(GameApp.Instance.InteractionManager.HatredLst.Contains(unit.Data!.UserObjId)),
        static unit => MatchesFirst(HasHealth(unit) && !IsWall(unit) && !FollowsHost(unit)),
        static unit => MatchesFirst(HasHealth(unit) && IsWall(unit)),
        static unit => (int)unit.SqrLengthWithHost,
        HpPct,
        static unit => MatchesFirst(FollowsHost(unit)),
    ];

    static PlayerSelf? Host => GameApp.Instance.UnitManager.Self;

    /// <summary>The first criterion that differs decides, then the distance.</summary>
    public static int Compare(UnitBase one, UnitBase other, FilterBehaviour[] filters)
    {
        foreach (var filter in filters)
        {
            int order = measures[(int)filter](one).CompareTo(measures[(int)filter](other));
            if (order != 0)
                return order;
        }
        return one.SqrLengthWithHost.CompareTo(other.SqrLengthWithHost);
    }

    /// <summary>
    /// Like <see cref="Compare"/>, but units that meet a yes-or-no criterion come last, and the distance doesn't decide ties.
    /// </summary>
    public static int CompareValues(UnitBase one, UnitBase other, List<int> filters)
    {
        foreach (int filter in filters)
        {
            int order = measures[filter](one).CompareTo(measures[filter](other));
            if (order != 0)
                return (FilterBehaviour)filter is FilterBehaviour.Distance or FilterBehaviour.HP ? order : -order;
        }
        return 0;
    }

    /// <summary>Health in percent of the maximum.</summary>
    public static int HpPct(UnitBase unit)
    {
        int maxHealth = unit.Data!.Prop[ValueType.PropHealthMax];
        return maxHealth == 0 ? UnknownHealth : (int)(unit.Data.Prop[ValueType.PropHealthCurrent] * 100L / maxHealth);
    }

    static int MatchesFirst(bool matches) => matches ? 0 : 1;

    static bool HasHealth(UnitBase unit) => unit.HasServerComponentOrTag(UnitCompFlag.Health);

    static bool IsWall(UnitBase unit) => unit.HasServerComponentOrTag(UnitCompFlag.Wall);

    static bool FollowsHost(UnitBase unit) =>
        (uint)unit.Data!.Prop[ValueType.PropLeaderGuid] == GameApp.Instance.UnitManager.UserObjId;
}
