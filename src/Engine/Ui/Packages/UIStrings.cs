using System.Xml;
using System.Xml.Linq;

namespace Engine.Ui;

/// <summary>
/// Replaces the texts of packages, for example to translate them. The source is XML such as &lt;string
/// name="Bag/BagWnd/sort.text"&gt;Sortieren&lt;/string&gt;. The name consists of the package, the component, the child and
/// the attribute.
/// </summary>
public static class UIStrings
{
    static readonly Dictionary<string, string> texts = [];

    /// <summary>Sets the texts for new components. Invalid XML is logged as an error and ignored.</summary>
    /// <param name="xml">Null restores the original texts.</param>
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
            Log.Error($"The texts of the UI can't be read: {e.Message}");
            return;
        }
        texts.Clear();
        foreach (var text in root.Elements("string"))
            texts[(string?)text.Attribute("name") ?? ""] = text.Value;
    }

    /// <summary>Updates the texts of an existing component and everything in it.</summary>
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

    /// <summary>Returns the replaced text of an attribute, or null.</summary>
    internal static string? Find(GObject child, string attribute) =>
        texts.Count == 0 || child.Parent?.PackageItem is not { } item ? null
            : texts.GetValueOrDefault($"{item.Owner.Name}/{item.Name}/{child.Name}.{attribute}");

    /// <summary>
    /// Replaces the child's texts. The child still follows the game's language, because the next XML may not contain a text
    /// for it.
    /// </summary>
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
