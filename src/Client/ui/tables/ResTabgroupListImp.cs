namespace PallixResource;

/// <summary>The tabs of the windows.</summary>
public sealed partial class ResTabgroupListImp
{
    Dictionary<int, List<ResTabgroup>>? kindFilter;

    /// <summary>The tabs of each kind, in their order.</summary>
    public Dictionary<int, List<ResTabgroup>> KindFilter => kindFilter ??=
        Rows.OrderBy(row => row.Sort).GroupBy(row => row.Kind).ToDictionary(kind => kind.Key, kind => kind.ToList());
}
