using System.Text;
using System.Text.Json;
using System.Xml;
using System.Xml.Linq;
using Engine;

namespace Packer;

/// <summary>A source file of the content.</summary>
/// <param name="Path">Relative to the content folder, with "/".</param>
public sealed record SourceFile(string Path, string FullPath)
{
    static readonly JsonSerializerOptions options = new(Json.Options) { AllowDuplicateProperties = false };

    readonly Lazy<byte[]> bytes = new(() => File.ReadAllBytes(FullPath));

    public byte[] Bytes => bytes.Value;

    public string Text => Encoding.UTF8.GetString(Bytes).TrimStart('\uFEFF');

    /// <summary>Reads the file as JSON.</summary>
    public T Read<T>()
    {
        try
        {
            return JsonSerializer.Deserialize<T>(Text, options) ?? throw Error("The file is empty");
        }
        catch (JsonException e)
        {
            throw Error(e.Message, (int)(e.LineNumber ?? 0) + 1);
        }
    }

    /// <param name="text">An edited copy of the text with the same lines.</param>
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

    /// <summary>Returns an error to throw.</summary>
    /// <param name="line">From 1. 0 if the error is about the whole file.</param>
    public SourceException Error(string message, int line = 0) => new(FullPath, line, message);

    /// <param name="word">A part of the wrong line.</param>
    public SourceException Error(string message, string word) =>
        Error(message, Array.FindIndex(Text.Split('\n'), line => line.Contains(word)) + 1);
}
