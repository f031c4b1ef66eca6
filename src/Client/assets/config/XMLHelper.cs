using System.Globalization;
using System.Xml;

namespace Game;

/// <summary>Attributes of XML elements.</summary>
public static class XMLHelper
{
    public static void SetAttribute(XmlNode? node, string name, string value) => ((XmlElement?)node)?.SetAttribute(name, value);

    /// <summary>The type's default without a node or such an attribute.</summary>
    public static T? GetAttribute<T>(XmlNode? node, string name) => ((XmlElement?)node)?.GetAttributeNode(name) is { } attribute
        ? (T)Convert.ChangeType(attribute.Value, typeof(T), CultureInfo.InvariantCulture)
        : default;

    /// <summary>The attribute of the text's first element; empty without one.</summary>
    public static string GetAttribute(string xml, string name)
    {
        var document = new XmlDocument();
        document.LoadXml(xml);
        return document.DocumentElement!.GetAttribute(name);
    }
}
