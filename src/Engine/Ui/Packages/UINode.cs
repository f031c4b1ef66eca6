/*
 * Holds a component description as a tree of names, attributes and children, built from XML or by
 * the package reader. Values stay text until a getter finds and converts them, so a malformed
 * number or colour is logged when it is used, not when the package is loaded. A missing attribute
 * yields the caller's default, but a malformed one can yield a fixed fallback instead.
 */
using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>An XML element of a component's description.</summary>
public sealed class UINode(string name, KeyValuePair<string, string>[] attributes, UINode[] children)
{
    public string Name { get; } = name;

    public IReadOnlyList<KeyValuePair<string, string>> Attributes => attributes;

    public IReadOnlyList<UINode> Children => children;

    /// <summary>
    /// Keeps only elements and attributes, by their local names. Text between elements and
    /// namespaces are lost.
    /// </summary>
    public static UINode From(XElement element) => new(
        element.Name.LocalName,
        [.. element.Attributes().Select(attribute => KeyValuePair.Create(attribute.Name.LocalName, attribute.Value))],
        [.. element.Elements().Select(From)]);

    public bool Has(string key) => Find(key) != null;

    public string Text(string key, string defaultValue = "") => Find(key) ?? defaultValue;

    /// <summary>
    /// Uses the first number of a list. Text that isn't a number gives 0, not the default, which is
    /// only for a missing attribute.
    /// </summary>
    public float Number(string key, float defaultValue = 0) =>
        Find(key) is { } text ? ParseNumbers(text).Numbers.X : defaultValue;

    /// <summary>
    /// Only the exact text "true" counts, so "True" and "1" give false even if the default is true.
    /// </summary>
    public bool Flag(string key, bool defaultValue = false) => Find(key) is { } text ? text == "true" : defaultValue;

    /// <summary>Reads a point such as "10,20", or a single number for both coordinates.</summary>
    public Vector2 Point(string key, Vector2 defaultValue = default)
    {
        if (Find(key) is not { } text)
            return defaultValue;
        var numbers = ParseNumbers(text).Numbers;
        return text.Contains(',') ? new Vector2(numbers.X, numbers.Y) : new Vector2(numbers.X);
    }

    /// <summary>Reads "left,top,right,bottom", or a single number for all four.</summary>
    public Margin Margin(string key)
    {
        // A missing attribute becomes an empty text, which gives zero borders without an error.
        string text = Text(key);
        var numbers = ParseNumbers(text).Numbers;
        return text.Contains(',') ? new Margin(numbers.X, numbers.Y, numbers.Z, numbers.W)
            : new Margin(numbers.X, numbers.X, numbers.X, numbers.X);
    }

    public Color Color(string key, Color defaultValue)
    {
        if (Find(key) is not { } text)
            return defaultValue;
        var numbers = ParseColor(text).Numbers;
        return new Color(numbers.X, numbers.Y, numbers.Z, numbers.W);
    }

    public T Choice<T>(string key, T defaultValue) where T : struct, Enum
    {
        if (Find(key) is not { } text)
            return defaultValue;
        if (Enum.TryParse<T>(text, true, out var value))
            return value;
        Log.Error($"\"{text}\" isn't a valid {typeof(T).Name}");
        return defaultValue;
    }

    /// <summary>Reads words that are separated by spaces.</summary>
    public string[] List(string key) => Text(key).Split(' ', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>
    /// Reads up to four numbers with a decimal point, whatever the system's language. Parts that
    /// are absent or malformed stay 0 and the others keep their places: "5,x,7" logs an error and
    /// gives 5, 0, 7, 0. A fifth part is logged and ignored.
    /// </summary>
    internal static UIValue ParseNumbers(string text)
    {
        var numbers = Vector4.Zero;
        int index = 0;
        foreach (var part in text.AsSpan().Split(','))
        {
            if (index < 4 && float.TryParse(text.AsSpan(part), CultureInfo.InvariantCulture, out float number))
                numbers[index] = number;
            else if (text.Length > 0)
                Log.Error($"\"{text}\" must consist of numbers");
            index++;
        }
        return new UIValue(numbers);
    }

    /// <summary>
    /// Falls back to white, since the default of the caller isn't known here.
    /// </summary>
    internal static UIValue ParseColor(string text)
    {
        if (!Graphics.Color.TryParse(text, out var color))
        {
            Log.Error($"\"{text}\" isn't a valid colour");
            color = Graphics.Color.White;
        }
        return new UIValue(color.ToVector());
    }

    /// <summary>
    /// Returns null only if the attribute is missing. An empty value is returned as "", so Has is
    /// true for it and the defaults don't apply.
    /// </summary>
    string? Find(string key)
    {
        foreach (var attribute in attributes)
        {
            if (attribute.Key == key)
                return attribute.Value;
        }
        return null;
    }
}
