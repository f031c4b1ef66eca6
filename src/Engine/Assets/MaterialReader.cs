using System.Numerics;
using System.Text.Json;
using Engine.Graphics;

namespace Engine.Assets;

/// <summary>
/// Reads materials from JSON with the name of the shader and its values. A value can be a number, a list of up to four
/// numbers, a boolean for keywords, a colour such as "#rrggbb", or the name of an image.
/// </summary>
sealed class MaterialReader : AssetReader
{
    public override object Decode(string name, byte[] bytes, AssetParts parts)
    {
        var text = AssetJson.Read<MaterialText>(bytes);
        if (text.Shader == "")
            throw new AssetException("it has no shader", word: "{");
        var values = new Dictionary<string, object>();
        foreach (var (valueName, element) in text.Values)
        {
            values[valueName] = ReadValue(valueName, element);
            if (values[valueName] is string picture)
                parts.Add(picture);
        }
        return new Decoded(text, values);
    }

    public override object Finish(object decoded, AssetParts parts)
    {
        var (text, values) = (Decoded)decoded;
        var material = new Material(Shaders.Find(text.Shader));
        material.State = text.State ?? material.State;
        foreach (var (name, value) in values)
        {
            if (value is string picture)
                material.Values.Set(name, parts.Get<Texture>(picture));
            else
                material.Values.Set(name, (Vector4)value);
        }
        return material;
    }

    /// <summary>Returns a vector, or the name of an image.</summary>
    static object ReadValue(string name, JsonElement element)
    {
        switch (element.ValueKind)
        {
            case JsonValueKind.True or JsonValueKind.False:
                return new Vector4(element.GetBoolean() ? 1 : 0, 0, 0, 0);
            case JsonValueKind.Number:
                return new Vector4(element.GetSingle(), 0, 0, 0);
            case JsonValueKind.Array when element.GetArrayLength() <= 4:
                var vector = new Vector4();
                for (int i = 0; i < element.GetArrayLength(); i++)
                    vector[i] = (float)AssetJson.Read(element[i], typeof(float), name)!;
                return vector;
            case JsonValueKind.String when element.GetString()!.StartsWith('#'):
                return ((Color)AssetJson.Read(element, typeof(Color), name)!).ToVector();
            case JsonValueKind.String:
                return element.GetString()!;
            default:
                throw new AssetException($"\"{name}\" can't be {element.GetRawText()}", name);
        }
    }

    sealed record Decoded(MaterialText Text, Dictionary<string, object> Values);

    sealed record MaterialText
    {
        public string Shader { get; init; } = "";

        /// <summary>The blend mode and other states, if they differ from the shader's.</summary>
        public DrawState? State { get; init; }

        public Dictionary<string, JsonElement> Values { get; init; } = [];
    }
}
