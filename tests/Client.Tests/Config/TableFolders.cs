using System.Security.Cryptography;
using Engine;
using Engine.Assets;
using Packer;
using Packer.Steps;

namespace Game.Tests;

/// <summary>Creates config tables for a fresh client from text.</summary>
static class TableFolders
{
    public static string Packaged => Path.Combine(Folders.Persistent, "packaged");

    public static string PackagedBundle => Path.Combine(Packaged, "common/1001");

    /// <summary>Starts the client with these tables. All others are empty.</summary>
    /// <param name="tables">Names and rows, with commas between columns and semicolons between rows.</param>
    public static DBManager Start(params (string Name, string Rows)[] tables)
    {
        Pack(Packaged, tables);
        Folders.Packaged = Packaged;
        AssetFolders.SetUp();
        return DBManager.Getinstance();
    }

    /// <summary>Adds downloaded tables in the same way as an update.</summary>
    public static void Download(params (string Name, string Rows)[] tables)
    {
        string folder = Path.Combine(Folders.Persistent, "newer");
        Pack(folder, tables);
        SaveDownload(File.ReadAllBytes(Path.Combine(folder, "common/1001")));
    }

    /// <summary>Returns a copy of the bundle in which one table's file is changed.</summary>
    public static byte[] Change(byte[] bundle, string table, Func<byte[], byte[]> change)
    {
        string path = Path.Combine(Folders.Persistent, "changing");
        File.WriteAllBytes(path, bundle);
        using var file = BundleFile.Open(path);
        var changed = new MemoryStream();
        BundleFile.Write(changed, file.Entries.Values.Select(entry => (entry.Name, entry.Kind,
            entry.Name.EndsWith($"/{table.ToLowerInvariant()}list.bytes") ? change(file.Read(entry)) : file.Read(entry))));
        return changed.ToArray();
    }

    public static void SaveDownload(byte[] bundle)
    {
        AssetFolders.PutFile(Folders.Persistent, "common2/1001", bundle);
        DownloadRecord.Add("common2/1001", Convert.ToHexString(SHA256.HashData(bundle)));
    }

    static void Pack(string folder, (string Name, string Rows)[] tables)
    {
        string content = Path.Combine(folder, "../content");
        Directory.CreateDirectory(Path.Combine(content, "tables"));
        foreach (var (name, rows) in tables)
            File.WriteAllText(Path.Combine(content, "tables", name + ".tsv"), rows.Replace(',', '\t').Replace(';', '\n'));
        string work = Path.Combine(folder, "../work");
        var packed = new PackedFolder(folder, work, version: "1");
        Assert.Empty(new ContentPacker([new Tables()], new SourceFolder(content), new JobCache(work, "1"), packed).Run());
        Directory.Delete(content, recursive: true);
        Directory.Delete(work, recursive: true);
    }
}
