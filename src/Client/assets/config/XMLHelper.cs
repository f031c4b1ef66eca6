using System.Globalization;
using System.Xml;

namespace Game;

/// <summary>Reads and writes XML attributes.</summary>
public static class XMLHelper
{
    public static void SetAttribute(XmlNode? node, string name, string value) => ((XmlElement?)node)?.SetAttribute(name, value);

    /// <summary>Returns the default of T if the node or attribute is missing.</summary>
    public static T? GetAttribute<T>(XmlNode? node, string name) => ((XmlElement?)node)?.GetAttributeNode(name) is { } attribute
        ? (T)Convert.ChangeType(attribute.Value, typeof(T), CultureInfo.InvariantCulture)
        : default;

    /// <summary>Reads an attribute of the root element. Returns an empty string if it is missing.</summary>
    public static string GetAttribute(string xml, string name)
    {
        var document = new XmlDocument();
        document.LoadXml(xml);
        return document.DocumentElement!.GetAttribute(name);
    }
}
