namespace Game;

/// <summary>The base of saved data with a fixed set of entries.</summary>
public abstract class GKGameData
{
    /// <summary>
    /// Resizes an array to one entry for each value of an enumeration, and writes the value to the field "type".
    /// </summary>
    public static void ResetDataArray<ENUM_TYPE, DATA_TYPE>(ref DATA_TYPE[] array)
        where ENUM_TYPE : struct, Enum where DATA_TYPE : class, new() => Reset(ref array, "type", GK.EnumValues<ENUM_TYPE>());

    /// <summary>Resizes an array, and writes the index of each entry to its field "id".</summary>
    public static void ResetDataArray<DATA_TYPE>(int length, ref DATA_TYPE[] array) where DATA_TYPE : class, new() =>
        Reset(ref array, "id", [.. Enumerable.Range(0, length)]);

    /// <summary>Existing entries are kept.</summary>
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
