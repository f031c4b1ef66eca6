using System.Text;
using Engine.Graphics;

namespace Engine.Assets;

/// <summary>
/// Shaders: the text of the fragment stage. A line "#include light.glsl" puts the text of another asset there; after a line
/// "#pragma vertex" the shader's own vertex stage may follow.
/// </summary>
sealed class ShaderReader : AssetReader
{
    const string VertexMark = "#pragma vertex\n";

    public override object Decode(string name, byte[] bytes, AssetParts parts)
    {
        string text = Encoding.UTF8.GetString(bytes).ReplaceLineEndings("\n");
        foreach (string include in ShaderIncludes.NamesIn(text))
            parts.Add(include);
        return new Decoded(Path.GetFileNameWithoutExtension(name), text);
    }

    public override object Finish(object decoded, AssetParts parts)
    {
        var (name, text) = (Decoded)decoded;
        string whole = ShaderIncludes.Resolve(text, include => parts.Get<DataAsset>(include)?.Text ?? "");
        string[] stages = whole.Split(VertexMark);
        return Shaders.Make(name, stages[0], stages.Length > 1 ? stages[1] : null);
    }

    sealed record Decoded(string Name, string Text);
}
