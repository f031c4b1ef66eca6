/*
 * Holds the root templates of a scene and reads them from JSON. Decode creates the templates and
 * registers their parts, Finish passes the loaded parts to each root, and Build then creates the
 * objects.
 */
namespace Engine.Assets;

/// <summary>The objects of a scene.</summary>
public sealed class SceneContent
{
    readonly List<ObjectTemplate> roots;

    internal SceneContent(List<ObjectTemplate> roots) => this.roots = roots;

    /// <summary>
    /// Creates the roots without a parent, in list order. Calling it again adds another set of
    /// objects.
    /// </summary>
    public void Build()
    {
        foreach (var root in roots)
            root.Instantiate();
    }

    internal void Finish(AssetParts parts)
    {
        foreach (var root in roots)
            root.Finish(parts);
    }
}

/// <summary>Reads scenes from a JSON list of root objects.</summary>
sealed class SceneReader : AssetReader
{
    public override object Decode(string name, byte[] bytes, AssetParts parts) =>
        new SceneContent(AssetJson.Read<List<ObjectText>>(bytes).ConvertAll(root => new ObjectTemplate(root, parts)));

    public override object Finish(object decoded, AssetParts parts)
    {
        ((SceneContent)decoded).Finish(parts);
        return decoded;
    }
}
