using System.Text;
using Engine.Graphics;

namespace Engine.Assets;

/// <summary>
/// Reads shaders. The text is the fragment shader. A line "#include light.glsl" includes another asset, and a vertex shader
/// can follow after a line "#pragma vertex".
/// </summary>
sealed class ShaderReader : AssetReader
{
    const string VertexDirective = "#pragma vertex\n";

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
        string source = ShaderIncludes.Resolve(text, include => parts.Get<DataAsset>(include)?.Text ?? "");
        string[] stages = source.Split(VertexDirective);
        return Shaders.Make(name, stages[0], stages.Length > 1 ? stages[1] : null);
    }

    sealed record Decoded(string Name, string Text);
}
