using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;

namespace Engine.Graphics;

/// <summary>
/// A shader value that can differ between objects in the same draw call. The fragment shader declares it with "own" instead
/// of "uniform", for example "own vec4 _Color = vec4(1);".
/// </summary>
/// <param name="Id">See <see cref="ShaderValue"/>.</param>
/// <param name="Initial">The default value.</param>
readonly partial record struct OwnValue(int Id, Vector4 Initial)
{
    /// <summary>
    /// Replaces the declarations with code that reads the values of the object in the vertex shader and passes them to the
    /// fragment shader.
    /// </summary>
    public static OwnValue[] Resolve(ref string vertex, ref string fragment)
    {
        var declarations = Declarations().Matches(fragment);
        string outputs = string.Concat(
            declarations.Select(static own => $"flat out {own.Groups["type"]} {own.Groups["name"]};\n"));
        string assignments = string.Concat(declarations.Select(static (own, i) =>
            $"    {own.Groups["name"]} = {own.Groups["type"]}(texelFetch(_Objects, first + {i}));\n"));
        vertex += $"\n{outputs}void takeOwnValues(int first)\n{{\n{assignments}}}\n";
        fragment = Declarations().Replace(fragment, "flat in ${type} ${name};");
        return [.. declarations.Select(static own => new OwnValue(
            ShaderValue.Id(own.Groups["name"].Value), ReadInitial(own.Groups["initial"].Value)))];
    }

    /// <param name="text">For example, "0.5", "vec4(1)" or "vec4(0, 0, 0, 1)".</param>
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
