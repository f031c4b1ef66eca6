using Engine.Assets;
using Engine.Graphics;
using Engine.Ui;

namespace Packer.Steps;

/// <summary>
/// Packs the folders of "ui" as UI packages. Each contains components as XML files. "package.json" can add images from a folder
/// of drawings, and small images of figures, which are the world's characters and objects. The drawings' "theme.json" defines which
/// parts of them aren't stretched.
/// </summary>
sealed class UIPackages : Step
{
    const string Folder = "ui/";

    /// <summary>Images have twice the size of the design, so that they stay sharp on large screens.</summary>
    const int PixelsPerUnit = 2;

    /// <summary>Windows show figures much smaller than the world does.</summary>
    const float PixelsPerFigureUnit = 0.6f;

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var palette = SvgArt.FindPalette(content);
        foreach (var files in content.In(Folder).GroupBy(file => file.Path.Split('/')[1]))
        {
            var (drawings, shown) = files.FirstOrDefault(file => file.Path.EndsWith("/package.json")) is { } settings
                ? FindDrawings(settings, content) : ([], []);
            yield return new Job(Folder + files.Key, [.. files, .. drawings, .. shown.Values, palette], output =>
                Pack(files.Key, [.. files], drawings, shown, new SvgArt(palette), output));
        }
    }

    /// <summary>Returns the images that a package gets from drawings, as windows refer to them.</summary>
    /// <param name="settings">The package's "package.json".</param>
    public static IEnumerable<(string Url, SourceFile Drawing)> PicturesOf(SourceFile settings, SourceFolder content)
    {
        var (drawings, figures) = FindDrawings(settings, content);
        return drawings.Where(file => file.Path.EndsWith(".svg")).Select(file => (Path.GetFileNameWithoutExtension(file.Path), file))
            .Concat(figures.Select(figure => (figure.Key, figure.Value)))
            .Select(picture => ($"ui://{settings.Path.Split('/')[1]}/{picture.Item1}", picture.Item2));
    }

    static (SourceFile[] Drawings, Dictionary<string, SourceFile> Figures) FindDrawings(SourceFile settings, SourceFolder content)
    {
        var (pictures, only, figures) = settings.Read<Settings>();
        // Subfolders can belong to other packages.
        var drawings = pictures.Length == 0 ? []
            : content.In(pictures + "/").Where(file => file.Path.LastIndexOf('/') == pictures.Length
                && only?.Contains(Path.GetFileNameWithoutExtension(file.Path)) != false).ToArray();
        return (drawings, (figures ?? []).ToDictionary(figure => figure.Key, figure =>
            content.In($"art/figures/{figure.Value}.svg").FirstOrDefault() ?? throw settings.Error("There is no such drawing", figure.Value)));
    }

    static void Pack(
        string name, SourceFile[] files, SourceFile[] drawings, Dictionary<string, SourceFile> figures, SvgArt art, JobOutput output)
    {
        var writer = new PackageWriter(name, PixelsPerUnit);
        var theme = drawings.FirstOrDefault(file => file.Path.EndsWith("/theme.json"))?.Read<Theme>() ?? new Theme();
        foreach (var file in drawings.Where(file => file.Path.EndsWith(".svg")))
        {
            string picture = Path.GetFileNameWithoutExtension(file.Path);
            float[]? slice = theme.Pictures.GetValueOrDefault(picture)?.Slice;
            Margin? rim = slice is [var left, var top, var right, var bottom] ? new Margin(left, top, right, bottom) : null;
            writer.Add(new PackagePicture(picture, Raster.Draw(art.Draw(file), PixelsPerUnit), rim));
        }
        foreach (var (picture, file) in figures)
            writer.Add(new PackagePicture(picture, Raster.Draw(art.Draw(file), PixelsPerFigureUnit), null));
        foreach (var file in files.Where(file => file.Path.EndsWith(".xml")))
        {
            foreach (var component in file.ReadXml(art.ReadColored(file)).Elements())
                writer.Add(component);
        }
        var (description, atlases) = writer.Write();
        output.AddAsset($"UI/{name}/UISetting/{name}_fui.bytes", AssetKind.Data, description);
        foreach (var (atlas, picture) in atlases)
        {
            AddPicture("high", atlas, picture);
            AddPicture("low", atlas, Raster.Halve(picture));
        }

        void AddPicture(string quality, string atlas, Picture picture) => output.AddAsset(
            $"UI/{name}/Textures/{quality}/{name}_{atlas}", AssetKind.Picture, PictureReader.Pack(picture, reduced: true));
    }

    /// <param name="Only">Names of drawings, if the package doesn't need all of the folder.</param>
    /// <param name="Figures">Images of figures. The key is the image's name, and the value is the figure's folder and drawing.</param>
    sealed record Settings(string Pictures = "", string[]? Only = null, Dictionary<string, string>? Figures = null);

    sealed record Theme
    {
        public Dictionary<string, PictureSettings> Pictures { get; init; } = [];
    }

    sealed record PictureSettings
    {
        public float[]? Slice { get; init; }
    }
}
