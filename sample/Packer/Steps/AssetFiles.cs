using Engine.Assets;
using Engine.Graphics;

namespace Packer.Steps;

/// <summary>
/// Packs the folder "Assets". The client loads its files by the same path. The extension determines how a file is packed;
/// files with unknown extensions are copied. "leaf.png.json" contains the settings of the image "leaf.png".
/// </summary>
public sealed class AssetFiles : Step
{
    const string Folder = "Assets/";
    const string PictureSettings = ".png.json";

    static readonly Dictionary<string, AssetKind> kinds = new(StringComparer.OrdinalIgnoreCase)
    {
        [".png"] = AssetKind.Picture,
        [".spriteatlas"] = AssetKind.Atlas,
        [".mat"] = AssetKind.Material,
        [".prefab"] = AssetKind.Template,
        [".scene"] = AssetKind.Scene,
        [".shader"] = AssetKind.Shader,
    };

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var settings = content.In(Folder, PictureSettings).ToDictionary(file => file.Path[..^".json".Length]);
        foreach (var file in content.In(Folder))
        {
            if (settings.TryGetValue(file.Path, out var setting))
                yield return new Job(file.Path, [file, setting], output => Pack(file, setting, output));
            else if (!file.Path.EndsWith(PictureSettings))
                yield return new Job(file.Path, [file], output => Pack(file, null, output));
        }
    }

    static void Pack(SourceFile file, SourceFile? settings, JobOutput output)
    {
        string key = file.Path[Folder.Length..];
        var kind = kinds.GetValueOrDefault(Path.GetExtension(key), AssetKind.Data);
        output.AddAsset(key, kind, kind == AssetKind.Picture ? PackPicture(file, settings) : file.Bytes);
    }

    static byte[] PackPicture(SourceFile file, SourceFile? settings)
    {
        var picture = Picture.Decode(file.Bytes, file.Path) ?? throw file.Error("This file isn't an image, or it is damaged");
        var options = settings?.Read<PictureText>() ?? new PictureText();
        return PictureReader.Pack(picture, options.Wrap, options.Smooth);
    }

    sealed record PictureText
    {
        public TextureWrap Wrap { get; init; }

        public bool Smooth { get; init; } = true;
    }
}
