namespace Game;

public static partial class UtilFunc
{
    /// <summary>For scripts, which can't create typed lists.</summary>
    public static List<UnitBase?> GetUnitBaseList() => [];

    /// <summary>Sorts the nearest units first and missing ones last.</summary>
    public static void SoreUnitBaseByDistanceToPlayerSelf(List<UnitBase?> units) =>
        units.Sort(static (one, other) => Distance(one).CompareTo(Distance(other)));

    static float Distance(UnitBase? unit) => unit?.SqrLengthWithHost ?? float.PositiveInfinity;
}
