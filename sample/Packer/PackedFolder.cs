using System.Security.Cryptography;
using System.Text;
using Engine;
using Engine.Assets;
using Game;
using Google.Protobuf;

namespace Packer;

/// <summary>The content as the client gets it: bundles, other files, and a list of all assets with their bundles.</summary>
public sealed class PackedFolder
{
    const string Mapping = "DataMappingConfig.pb";

    static readonly string[] versionFiles = [FileList.ProgramVersionFile, FileList.VersionFile];

    readonly string folder;
    readonly string version;
    readonly string fingerprintFile;
    readonly Dictionary<string, string> fingerprints;

    /// <param name="work">The folder for the fingerprints of bundles, which show whether a bundle has changed.</param>
    /// <param name="version">Changes with the packer's code, which can change the format of bundles.</param>
    public PackedFolder(string folder, string work, string version)
    {
        this.version = version;
        this.folder = Path.GetFullPath(folder);
        fingerprintFile = Path.Combine(work, "bundles.json");
        fingerprints = File.Exists(fingerprintFile) ? Json.Read<Dictionary<string, string>>(File.ReadAllText(fingerprintFile))! : [];
    }

    /// <summary>Whether a bundle has to be written, because it has changed or its file is missing.</summary>
    public bool HasChanged(IGrouping<string, PackedAsset> bundle) =>
        fingerprints.GetValueOrDefault(bundle.Key) != Fingerprint(bundle) || !File.Exists(Path.Combine(folder, bundle.Key));

    public void Write(
        IEnumerable<IGrouping<string, PackedAsset>> bundles, IGrouping<string, PackedAsset>[] changed,
        Dictionary<string, byte[]> files)
    {
        DeleteObsoleteFiles([.. bundles.Select(bundle => bundle.Key), .. files.Keys]);
        Parallel.ForEach(changed, bundle =>
        {
            var file = new MemoryStream();
            BundleFile.Write(file, bundle.Select(asset => (asset.Name, asset.Kind, asset.Bytes)));
            SafeFile.Write(Path.Combine(folder, bundle.Key), file.GetBuffer().AsSpan(0, (int)file.Length));
        });
        foreach (var (name, bytes) in files)
        {
            string path = Path.Combine(folder, name);
            if (!File.Exists(path) || !File.ReadAllBytes(path).AsSpan().SequenceEqual(bytes))
                SafeFile.Write(path, bytes);
        }
        foreach (var bundle in changed)
            fingerprints[bundle.Key] = Fingerprint(bundle);
        SafeFile.Write(fingerprintFile, Encoding.UTF8.GetBytes(Json.Write(fingerprints, indented: true)));

        byte[] mapping = CreateMapping(bundles.SelectMany(bundle => bundle)).ToByteArray();
        if (files.TryGetValue(FileList.VersionFile, out byte[]? version))
            WriteList(Encoding.UTF8.GetString(version).Trim(), [.. bundles.Select(bundle => bundle.Key), .. files.Keys], mapping);

        // Written last, because the build checks this file to see whether packing is complete.
        SafeFile.Write(Path.Combine(folder, Mapping), mapping);
    }

    /// <summary>Writes the list for updates, with the version of the content and the size and hash of each file.</summary>
    void WriteList(string version, IEnumerable<string> names, byte[] mapping)
    {
        var list = new FileList { Version = version };
        foreach (string name in names.Except(versionFiles).Order(StringComparer.Ordinal))
            list.Files[name] = FileEntry.Of(File.ReadAllBytes(Path.Combine(folder, name)));
        list.Files[Mapping] = FileEntry.Of(mapping);
        SafeFile.Write(Path.Combine(folder, FileList.Packaged), Encoding.UTF8.GetBytes(Json.Write(list)));
    }

    static DataMappingConfig CreateMapping(IEnumerable<PackedAsset> assets)
    {
        var mapping = new DataMappingConfig();
        foreach (var asset in assets.OrderBy(asset => asset.Key, StringComparer.Ordinal))
        {
            mapping.ConfigList.Add(new ResourceItem
            {
                ID = mapping.ConfigList.Count + 1,
                AssetRelPath = asset.Key,
                AssetBundle = asset.Bundle,
                AssetName = asset.Name,
                Size = asset.Bytes.Length,
            });
        }
        return mapping;
    }

    string Fingerprint(IEnumerable<PackedAsset> bundle)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(Encoding.UTF8.GetBytes(version));
        foreach (var asset in bundle.OrderBy(asset => asset.Key, StringComparer.Ordinal))
        {
            hash.AppendData(Encoding.UTF8.GetBytes($"{asset.Key}\n{asset.Kind}\n{asset.Bytes.Length}\n"));
            hash.AppendData(asset.Bytes);
        }
        return Convert.ToHexStringLower(hash.GetHashAndReset());
    }

    /// <summary>Deletes files whose sources no longer exist.</summary>
    void DeleteObsoleteFiles(HashSet<string> kept)
    {
        Directory.CreateDirectory(folder);
        foreach (string path in Directory.GetFiles(folder, "*", SearchOption.AllDirectories))
        {
            string name = Path.GetRelativePath(folder, path).Replace('\\', '/');
            if (name is not (Mapping or FileList.Packaged) && !kept.Contains(name))
                File.Delete(path);
        }
    }
}
