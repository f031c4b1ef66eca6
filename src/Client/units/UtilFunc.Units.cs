namespace Game;

public static partial class UtilFunc
{
    /// <summary>Scripts cannot make a typed list by themselves.</summary>
    public static List<UnitBase?> GetUnitBaseList() => [];

    /// <summary>The nearest to the local player first, absent ones last.</summary>
    public static void SoreUnitBaseByDistanceToPlayerSelf(List<UnitBase?> units) =>
        units.Sort(static (one, other) => Distance(one).CompareTo(Distance(other)));

    static float Distance(UnitBase? unit) => unit?.SqrLengthWithHost ?? float.PositiveInfinity;
}
