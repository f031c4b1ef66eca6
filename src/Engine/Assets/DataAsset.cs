using System.Text;

namespace Engine.Assets;

/// <summary>A file's content as it is: a script, a table, a list of texts.</summary>
[ForScripts]
public sealed class DataAsset(byte[] bytes)
{
    string? text;

    public byte[] Bytes => bytes;

    public string Text => text ??= Encoding.UTF8.GetString(bytes);
}
