using System.Globalization;
using Engine.Graphics;

namespace Game;

[ForScripts]
public static partial class UtilFunc
{
    /// <summary>Adds color markup for the UI.</summary>
    public static string AddStringColor(string content, Color color) =>
        $"[color=#{(int)(color.R * 255):X2}{(int)(color.G * 255):X2}{(int)(color.B * 255):X2}]{content}[/color]";

    /// <param name="text">Red, green, blue and alpha from 0 to 255, separated by commas.</param>
    public static Color String2Color(string text)
    {
        string[] parts = text.Split(',');
        float Part(int index) => float.Parse(parts[index], CultureInfo.InvariantCulture) / 255;
        return new Color(Part(0), Part(1), Part(2), Part(3));
    }

    /// <summary>Converts integers in strings to numbers, so that they are formatted with thousands separators.</summary>
    public static object[] HandleObjectArray(IReadOnlyList<string> values)
    {
        object[] result = new object[values.Count];
        for (int i = 0; i < result.Length; i++)
        {
            bool isNumber = int.TryParse(values[i], NumberStyles.Integer, CultureInfo.InvariantCulture, out int number);
            result[i] = isNumber ? number : values[i];
        }
        return result;
    }

    public static int GetStringLength(string text) => text.Length;
}
