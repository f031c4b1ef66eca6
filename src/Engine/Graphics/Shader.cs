namespace Engine.Graphics;

/// <summary>A compiled program that colours what a material covers.</summary>
public abstract class Shader : IDisposable
{
    public required string Name { get; init; }

    /// <summary>Whether it reads the value of that number (see <see cref="ShaderValue"/>).</summary>
    public abstract bool Has(int value);

    public abstract void Dispose();
}

public sealed class ShaderException(string name, string compilerText) : Exception($"Shader {name}: {compilerText}");

/// <summary>Numbers for the names of shader values, so that drawing compares no texts.</summary>
public static class ShaderValue
{
    static readonly Dictionary<string, int> numbers = [];
    static readonly List<string> names = [];

    public static int Number(string name)
    {
        if (!numbers.TryGetValue(name, out int number))
        {
            numbers[name] = number = names.Count;
            names.Add(name);
        }
        return number;
    }

    public static string Name(int number) => names[number];
}
