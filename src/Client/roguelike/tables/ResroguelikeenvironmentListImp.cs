/*
 * Builds the dictionary by ID when DictById is first read, and returns the same instance
 * afterwards.
 */
namespace PallixResource;

/// <summary>What rooms look like.</summary>
public sealed partial class ResroguelikeenvironmentListImp
{
    Dictionary<int, Resroguelikeenvironment>? mDictById;

    public Dictionary<int, Resroguelikeenvironment> DictById => mDictById ??= RowsBy(row => row.ID);

    public override void ClearData() => mDictById?.Clear();
}
