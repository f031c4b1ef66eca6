using System.Globalization;
using Engine;

namespace Game;

public sealed partial class DBResourceSys
{
    /// <summary>Splits "{a, b}" into its elements, including empty ones.</summary>
    public List<string> StringToList(string text) =>
        [.. text.Replace('{', ' ').Replace('}', ' ').Split(',', StringSplitOptions.TrimEntries)];

    /// <summary>Reads "a=1, b=2". Ignores invalid and duplicate entries.</summary>
    public Dictionary<string, string> StringToDic(string text)
    {
        var values = new Dictionary<string, string>();
        foreach (string piece in text.Split(','))
        {
            if (piece.Split('=', StringSplitOptions.TrimEntries) is [var name, var value])
                values.TryAdd(name, value);
        }
        return values;
    }

    /// <summary>Reads "2024/1/2/3/4/5". Returns the current time if there aren't exactly six parts.</summary>
    public DateTime StringToDate(string text)
    {
        int[] parts = text.Split('/') is { Length: 6 } six
            ? [.. six.Select(part => int.Parse(part, CultureInfo.InvariantCulture))]
            : [];
        return parts is [var year, var month, var day, var hour, var minute, var second]
            ? new DateTime(year, month, day, hour, minute, second)
            : Clock.UtcNow;
    }
}
