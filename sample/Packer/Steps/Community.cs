using System.Text;
using Game;

namespace Packer.Steps;

/// <summary>
/// Packs the panel for the players' community: the scripts in "community/lua", obfuscated, and the drawings in
/// "community/pictures" and "community/emoji" at half their size.
/// </summary>
sealed class Community : Step
{
    const string Folder = "community/";
    const string Extension = ".svg";

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        SourceFile[] files = [.. content.In(Folder)];
        if (files.Length == 0)
            return [];
        var palette = SvgArt.FindPalette(content);
        return [new Job("community", [.. files, palette], output => Pack(files, new SvgArt(palette), output))];
    }

    static void Pack(SourceFile[] files, SvgArt art, JobOutput output)
    {
        var list = new List<(string Name, string Digest)>();
        foreach (var file in files)
        {
            string name = file.Path[Folder.Length..];
            bool isDrawing = name.EndsWith(Extension);
            byte[] bytes = isDrawing ? Raster.Draw(art.Draw(file), pixelsPerUnit: 2).ToPng() : Obfuscate(file);
            Add(isDrawing ? name[..^Extension.Length] + ".png" : name, bytes);
        }
        byte[] names = Encoding.UTF8.GetBytes(PanelFiles.WriteList(list));
        output.AddFile(PanelFiles.Packaged + PanelFiles.List, names);

        // With this version, update servers have a single folder for the files, and not one for each version.
        output.AddFile(PanelFiles.Packaged + PanelFiles.Version, "0.0.0"u8.ToArray());
        output.AddFile(PanelFiles.Packaged + PanelFiles.Marker, Encoding.UTF8.GetBytes(PanelFiles.DigestOf(names)));

        void Add(string name, byte[] bytes)
        {
            output.AddFile(PanelFiles.Packaged + name, bytes);
            list.Add((name, PanelFiles.DigestOf(bytes)));
        }
    }

    static byte[] Obfuscate(SourceFile script)
    {
        Scripts.CheckGrammar(script);
        return Encoding.UTF8.GetBytes(LuaCrypt.Encrypt(script.Text));
    }
}
