using System.Text;

namespace Engine.Assets;

/// <summary>The content of a file, for example a script or a table.</summary>
[ForScripts]
public sealed class DataAsset(byte[] bytes)
{
    string? text;

    public byte[] Bytes => bytes;

    public string Text => text ??= Encoding.UTF8.GetString(bytes);
}
