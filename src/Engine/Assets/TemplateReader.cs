/*
 * Decodes one JSON object into a template tree, then finishes that same instance with the loaded
 * parts and returns it.
 */
namespace Engine.Assets;

/// <summary>Reads object templates from JSON. See <see cref="ObjectText"/>.</summary>
sealed class TemplateReader : AssetReader
{
    public override object Decode(string name, byte[] bytes, AssetParts parts) =>
        new ObjectTemplate(AssetJson.Read<ObjectText>(bytes), parts);

    public override object Finish(object decoded, AssetParts parts)
    {
        ((ObjectTemplate)decoded).Finish(parts);
        return decoded;
    }
}
