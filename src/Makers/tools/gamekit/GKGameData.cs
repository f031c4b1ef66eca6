namespace Game;

/// <summary>Base of what tools save as lists that must have an entry for each of something.</summary>
public abstract class GKGameData
{
    /// <summary>One entry for each value of an enumeration, which stands in the field "type".</summary>
    public static void ResetDataArray<ENUM_TYPE, DATA_TYPE>(ref DATA_TYPE[] array)
        where ENUM_TYPE : struct, Enum where DATA_TYPE : class, new() => Reset(ref array, "type", GK.EnumValues<ENUM_TYPE>());

    /// <summary>So many entries, each with its place in the field "id".</summary>
    public static void ResetDataArray<DATA_TYPE>(int length, ref DATA_TYPE[] array) where DATA_TYPE : class, new() =>
        Reset(ref array, "id", [.. Enumerable.Range(0, length)]);

    /// <summary>Entries that fit stay, and new ones are empty.</summary>
    static void Reset<TMark, DATA_TYPE>(ref DATA_TYPE[] array, string field, TMark[] marks) where DATA_TYPE : class, new()
    {
        var mark = typeof(DATA_TYPE).GetField(field) ?? throw new MissingFieldException(typeof(DATA_TYPE).Name, field);
        var entries = new DATA_TYPE[marks.Length];
        for (int i = 0; i < marks.Length; i++)
        {
            entries[i] = GK.SafeGetElement(array, i) ?? new DATA_TYPE();
            mark.SetValue(entries[i], marks[i]);
        }
        array = entries;
    }
}
