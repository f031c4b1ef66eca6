using System.Text;
using System.Text.Json;
using System.Xml;
using System.Xml.Linq;
using Engine;

namespace Packer;

/// <summary>One file of the content.</summary>
/// <param name="Path">Below the content folder, with "/".</param>
public sealed record SourceFile(string Path, string FullPath)
{
    readonly Lazy<byte[]> bytes = new(() => File.ReadAllBytes(FullPath));

    public byte[] Bytes => bytes.Value;

    public string Text => Encoding.UTF8.GetString(Bytes).TrimStart('\uFEFF');

    /// <summary>Its JSON as a record.</summary>
    public T Read<T>()
    {
        try
        {
            return Json.Read<T>(Text) ?? throw Error("It is empty");
        }
        catch (JsonException e)
        {
            throw Error(e.Message, (int)(e.LineNumber ?? 0) + 1);
        }
    }

    /// <param name="text">What was made of its text, with the same lines.</param>
    public XElement ReadXml(string? text = null)
    {
        try
        {
            return XElement.Parse(text ?? Text);
        }
        catch (XmlException e)
        {
            throw Error(e.Message, e.LineNumber);
        }
    }

    /// <summary>The error to throw when something in it is wrong.</summary>
    /// <param name="line">From 1; 0 when the whole file is meant.</param>
    public SourceException Error(string message, int line = 0) => new(FullPath, line, message);

    /// <param name="word">A part of the wrong line.</param>
    public SourceException Error(string message, string word) =>
        Error(message, Array.FindIndex(Text.Split('\n'), line => line.Contains(word)) + 1);
}
