using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;

namespace Engine.Graphics;

/// <summary>
/// A shader value that may differ among objects drawn together. The fragment stage declares it as "own vec4 _Color = vec4(1);"
/// in place of "uniform".
/// </summary>
/// <param name="Number">As <see cref="ShaderValue"/> has it.</param>
/// <param name="Initial">For objects that don't have it.</param>
readonly partial record struct OwnValue(int Number, Vector4 Initial)
{
    /// <summary>Has the vertex stage read the values of its object and hand them on.</summary>
    public static OwnValue[] Resolve(ref string vertex, ref string fragment)
    {
        var found = Declarations().Matches(fragment);
        string handedOn = string.Concat(found.Select(static own => $"flat out {own.Groups["type"]} {own.Groups["name"]};\n"));
        string read = string.Concat(found.Select(static (own, i) =>
            $"    {own.Groups["name"]} = {own.Groups["type"]}(texelFetch(_Objects, first + {i}));\n"));
        vertex += $"\n{handedOn}void takeOwnValues(int first)\n{{\n{read}}}\n";
        fragment = Declarations().Replace(fragment, "flat in ${type} ${name};");
        return [.. found.Select(static own => new OwnValue(
            ShaderValue.Number(own.Groups["name"].Value), ReadInitial(own.Groups["initial"].Value)))];
    }

    /// <param name="text">Such as "0.5", "vec4(1)" or "vec4(0, 0, 0, 1)".</param>
    static Vector4 ReadInitial(string text)
    {
        if (text.Length == 0)
            return default;
        float[] numbers = [.. text.TrimEnd(')').Split('(')[^1].Split(',').Select(
            static number => float.Parse(number, CultureInfo.InvariantCulture))];
        if (numbers.Length == 1)
            return new Vector4(numbers[0]);
        Array.Resize(ref numbers, 4);
        return new Vector4(numbers);
    }

    [GeneratedRegex(@"^own\s+(?<type>float|vec[234])\s+(?<name>\w+)(\s*=\s*(?<initial>[^;]+))?;", RegexOptions.Multiline)]
    private static partial Regex Declarations();
}
