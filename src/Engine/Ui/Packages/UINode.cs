using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>An element of a component's description, as designers write it in XML and packages carry it.</summary>
public sealed class UINode(string name, KeyValuePair<string, string>[] attributes, UINode[] children)
{
    public string Name { get; } = name;

    public IReadOnlyList<KeyValuePair<string, string>> Attributes => attributes;

    public IReadOnlyList<UINode> Children => children;

    public static UINode From(XElement element) => new(
        element.Name.LocalName,
        [.. element.Attributes().Select(attribute => KeyValuePair.Create(attribute.Name.LocalName, attribute.Value))],
        [.. element.Elements().Select(From)]);

    public bool Has(string key) => Find(key) != null;

    public string Text(string key, string otherwise = "") => Find(key) ?? otherwise;

    public float Number(string key, float otherwise = 0) => Find(key) is { } text ? ParseNumbers(text).Numbers.X : otherwise;

    public bool Flag(string key, bool otherwise = false) => Find(key) is { } text ? text == "true" : otherwise;

    /// <summary>"10,20", or one number for both.</summary>
    public Vector2 Point(string key, Vector2 otherwise = default)
    {
        if (Find(key) is not { } text)
            return otherwise;
        var numbers = ParseNumbers(text).Numbers;
        return text.Contains(',') ? new Vector2(numbers.X, numbers.Y) : new Vector2(numbers.X);
    }

    /// <summary>"left,top,right,bottom", or one number for all.</summary>
    public Margin Margin(string key)
    {
        string text = Text(key);
        var numbers = ParseNumbers(text).Numbers;
        return text.Contains(',') ? new Margin(numbers.X, numbers.Y, numbers.Z, numbers.W)
            : new Margin(numbers.X, numbers.X, numbers.X, numbers.X);
    }

    public Color Color(string key, Color otherwise)
    {
        if (Find(key) is not { } text)
            return otherwise;
        var numbers = ParseColor(text).Numbers;
        return new Color(numbers.X, numbers.Y, numbers.Z, numbers.W);
    }

    public T Choice<T>(string key, T otherwise) where T : struct, Enum
    {
        if (Find(key) is not { } text)
            return otherwise;
        if (Enum.TryParse<T>(text, true, out var value))
            return value;
        Log.Error($"\"{text}\" is no {typeof(T).Name}");
        return otherwise;
    }

    /// <summary>Words with blanks between them.</summary>
    public string[] List(string key) => Text(key).Split(' ', StringSplitOptions.RemoveEmptyEntries);

    internal static UIValue ParseNumbers(string text)
    {
        var numbers = Vector4.Zero;
        int place = 0;
        foreach (var part in text.AsSpan().Split(','))
        {
            if (place < 4 && float.TryParse(text.AsSpan(part), CultureInfo.InvariantCulture, out float number))
                numbers[place] = number;
            else if (text.Length > 0)
                Log.Error($"\"{text}\" should be numbers");
            place++;
        }
        return new UIValue(numbers);
    }

    internal static UIValue ParseColor(string text)
    {
        if (!Graphics.Color.TryParse(text, out var color))
        {
            Log.Error($"\"{text}\" is no colour");
            color = Graphics.Color.White;
        }
        return new UIValue(color.ToVector());
    }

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
