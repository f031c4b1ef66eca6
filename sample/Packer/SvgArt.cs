using System.Text.RegularExpressions;
using SkiaSharp;
using Svg.Skia;

namespace Packer;

/// <summary>Reads drawings and replaces the names of colours with colours from the palette.</summary>
/// <param name="colors">Replaces colours: { "hair": "ash" } draws $hair as $ash, $hair-dark as $ash-dark, and so on.</param>
public sealed partial class SvgArt(SourceFile paletteFile, IReadOnlyDictionary<string, string>? colors = null)
{
    readonly Dictionary<string, string> palette = paletteFile.Read<Dictionary<string, string>>();

    public static SourceFile FindPalette(SourceFolder content) => content.Files.First(file => file.Path == "art/palette.json");

    public SKColor this[string name] => SKColor.Parse(
        palette.GetValueOrDefault(name) ?? throw paletteFile.Error($"The palette has no colour \"{name}\""));

    /// <summary>Returns the text of a file with colours instead of names such as "$ink" or "$grass-dark".</summary>
    public string ReadColored(SourceFile file) => ColorName().Replace(file.Text, match => Color(file, match));

    /// <summary>Returns the drawing in its own coordinates, with its pivot at 0,0.</summary>
    public SKPicture Draw(SourceFile file)
    {
        string text = ReadColored(file);
        var box = ViewBox().Match(text);
        if (!box.Success)
            throw file.Error("The drawing has no viewBox");
        float left = Number(box, 1);
        float top = Number(box, 2);
        using var svg = new SKSvg();
        var drawn = svg.FromSvg(text) ?? throw file.Error("This isn't a drawing");
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(SKRect.Create(left, top, Number(box, 3), Number(box, 4)));

        // The library moves the drawing to 0,0.
        canvas.Translate(left, top);
        canvas.DrawPicture(drawn);
        return recorder.EndRecording();
    }

    static float Number(Match box, int place) => float.Parse(box.Groups[place].Value);

    string Color(SourceFile file, Match match)
    {
        string name = match.Groups["name"].Value;
        string known = (colors?.GetValueOrDefault(name) ?? name) + match.Groups["tone"].Value;
        return palette.GetValueOrDefault(known) ?? throw file.Error($"The palette has no colour \"{known}\"", match.Value);
    }

    [GeneratedRegex(@"\$(?<name>[a-z]+)(?<tone>-dark|-light)?")]
    private static partial Regex ColorName();

    [GeneratedRegex("""viewBox="(\S+) (\S+) (\S+) ([^"]+)""")]
    private static partial Regex ViewBox();
}
