/*
 * Builds the files that asset tests need and starts the RM asset module on them. Start writes the
 * packaged bundles and the mapping that tells which bundle holds which key, then calls SetUp.
 * Download writes a bundle to the persistent folder and records its hash. Both use Write for
 * bundle files, and PutFile is also open to tests that need plain files.
 */
using System.Security.Cryptography;
using System.Text;
using Engine;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game.Tests;

/// <summary>Packaged and downloaded files for a fresh client.</summary>
static class AssetFolders
{
    /// <summary>Creates packaged bundles from assets, given as "bundle:key" and text, and starts the asset module.</summary>
    public static RM Start(params (string Location, string Text)[] assets)
    {
        // The packaged folder lies inside the persistent one, but under its own name, so a bundle
        // can exist in both places with different content.
        Folders.Packaged = Path.Combine(Folders.Persistent, "packaged");
        var mapping = new global::DataMappingConfig();
        // "one:a/text" becomes key "a/text" in bundle "one". A location without a colon throws,
        // and text after a second colon is lost.
        foreach (var bundle in assets.GroupBy(asset => asset.Location.Split(':')[0]))
        {
            var content = bundle.Select(asset => (Key: asset.Location.Split(':')[1], asset.Text)).ToArray();
            Write(Path.Combine(Folders.Packaged, bundle.Key), content);
            mapping.ConfigList.Add(content.Select(asset => new global::ResourceItem
            {
                AssetRelPath = asset.Key, AssetName = asset.Key, AssetBundle = bundle.Key,
            }));
        }
        // The mapping must be on disk before SetUp. Without assets, an empty one is written.
        PutFile(Folders.Packaged, "DataMappingConfig.pb", Google.Protobuf.MessageExtensions.ToByteArray(mapping));
        return SetUp();
    }

    /// <summary>Starts the asset module with the current packaged files.</summary>
    public static RM SetUp()
    {
        Headless.Prepare();
        RM.GetInstance().Setup(new SceneObject("host") { Persistent = true }.Add<Host>());
        return RM.GetInstance();
    }

    /// <summary>Adds a downloaded bundle in the same way as an update.</summary>
    public static void Download(string bundle, params (string Key, string Text)[] content)
    {
        // The bundle is written first, because the recorded hash is computed from the finished
        // file.
        string path = Path.Combine(Folders.Persistent, bundle);
        Write(path, content);
        DownloadRecord.Add(bundle, Convert.ToHexString(SHA256.HashData(File.ReadAllBytes(path))));
    }

    /// <summary>
    /// Creates missing folders and overwrites an existing file. If name is a full path,
    /// Path.Combine ignores the folder.
    /// </summary>
    public static void PutFile(string folder, string name, byte[] bytes)
    {
        string path = Path.Combine(folder, name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, bytes);
    }

    static void Write(string path, (string Key, string Text)[] content)
    {
        var file = new MemoryStream();
        // The key's extension chooses the kind, with case: "a.png" becomes a picture of one pixel
        // and its text is ignored, while "a/text" has no extension and becomes data.
        BundleFile.Write(file, content.Select(asset => Path.GetExtension(asset.Key) switch
        {
            ".png" => (asset.Key, AssetKind.Picture, PictureReader.Pack(new Picture(1, 1, new byte[4]))),
            ".prefab" => (asset.Key, AssetKind.Template, Encoding.UTF8.GetBytes(asset.Text)),
            ".scene" => (asset.Key, AssetKind.Scene, Encoding.UTF8.GetBytes(asset.Text)),
            _ => (asset.Key, AssetKind.Data, Encoding.UTF8.GetBytes(asset.Text)),
        }));
        PutFile("", path, file.ToArray());
    }

    sealed class Host : Component;
}
