using Google.Protobuf.Reflection;
using PallixResource;

namespace Game;

/// <summary>The parts that a role can wear.</summary>
[ForScripts]
public static class ResmainroleinfoExtension
{
    /// <summary>Does nothing, unless scripts replace it to fill the row's lists.</summary>
    public static void InitAvatarpartList(this Resmainroleinfo role) { }

    /// <summary>Fills a list with the ids of the parts that only this role can wear.</summary>
    public static void GetAvatarPartList(this Resmainroleinfo role, List<int>? valueList_, List<Resavatarpart> partList_)
    {
        valueList_?.Clear();
        valueList_?.AddRange(partList_.Where(part => part.Templateid == role.ID).Select(part => part.ID));
    }
}

/// <summary>Reads which symbols a row hides. Each column has the name of a symbol.</summary>
[ForScripts]
public static class RessymbolvisiableExtension
{
    static readonly FieldDescriptor[] symbols = FindSymbols();

    public static void InitSymbolVisiable(this Ressymbolvisiable row) =>
        row.m_HideList.AddRange(symbols.Where(symbol => symbol.Accessor.GetValue(row) is 1).Select(symbol => symbol.Name));

    /// <summary>The symbols in the order in which the renderer hides them. The columns have a slightly different order.</summary>
    static FieldDescriptor[] FindSymbols()
    {
        var columns = Ressymbolvisiable.Descriptor.Fields;
        return
        [
            .. Columns(Ressymbolvisiable.ArmLowerFieldNumber, Ressymbolvisiable.CheeksFieldNumber),
            .. Columns(Ressymbolvisiable.EyeFieldNumber, Ressymbolvisiable.NoseFieldNumber),
            .. Columns(Ressymbolvisiable.SwapFaceFieldNumber, Ressymbolvisiable.SwapBodyTallFieldNumber),
            .. Columns(Ressymbolvisiable.HeadbaseHatFieldNumber, Ressymbolvisiable.HairHatFieldNumber),
            .. Columns(Ressymbolvisiable.BackpackFieldNumber, Ressymbolvisiable.MakeupFieldNumber),
        ];

        IEnumerable<FieldDescriptor> Columns(int first, int last) =>
            Enumerable.Range(first, last - first + 1).Select(number => columns[number]);
    }
}
