using System.Xml;
using System.Xml.Linq;

namespace Engine.Ui;

/// <summary>
/// Texts for components in another language than their packages', from XML such as
/// &lt;string name="Bag/BagWnd/sort.text"&gt;Sortieren&lt;/string&gt;: package, component, child and attribute.
/// </summary>
public static class UIStrings
{
    static readonly Dictionary<string, string> texts = [];

    /// <summary>Components made from now on have these texts. Broken XML is an error in the log and changes nothing.</summary>
    /// <param name="xml">None leaves them the texts of their packages.</param>
    public static void SetSource(string? xml)
    {
        if (xml == null)
        {
            texts.Clear();
            return;
        }
        XElement root;
        try
        {
            root = XElement.Parse(xml);
        }
        catch (XmlException e)
        {
            Log.Error($"Texts of windows can't be read: {e.Message}");
            return;
        }
        texts.Clear();
        foreach (var text in root.Elements("string"))
            texts[(string?)text.Attribute("name") ?? ""] = text.Value;
    }

    /// <summary>Gives a component that is there already, and all in it, their texts.</summary>
    public static void Translate(GComponent component)
    {
        if (texts.Count == 0)
            return;
        foreach (var child in component.Children)
        {
            if (component.PackageItem is { } item)
                Translate(item, child);
            if (child is GComponent inner)
                Translate(inner);
        }
    }

    /// <summary>The text of another language for an attribute of an object in a component.</summary>
    internal static string? Find(GObject child, string attribute) =>
        texts.Count == 0 || child.Parent?.PackageItem is not { } item ? null
            : texts.GetValueOrDefault($"{item.Owner.Name}/{item.Name}/{child.Name}.{attribute}");

    /// <summary>Its texts go on following the language: the next one may have none of their own for them.</summary>
    internal static void Translate(PackageItem item, GObject child)
    {
        if (texts.Count == 0 || child.Name.Length == 0)
            return;
        string name = $"{item.Owner.Name}/{item.Name}/{child.Name}.";
        if (texts.TryGetValue(name + "text", out string? text))
        {
            child.resetTextLanguage = false;
            child.Text = text;
        }
        if (child is GTextInput input && texts.TryGetValue(name + "prompt", out text))
        {
            input.resetPromptTextLanguage = false;
            input.PromptText = text;
        }
    }
}
