using System.Globalization;
using Engine;
using Engine.Assets;
using Google.Protobuf;
using Protocol;

namespace Game;

public sealed partial class DBResourceSys
{
    const string PackagedFolder = "Common/1001/Config/";
    const string DownloadedFolder = "assets/data/common/1001/config/";
    const string DownloadedBundle = "common2/1001";

    /// <summary>Unloading any packaged table unloads the bundle that contains them all.</summary>
    const string PackagedTable = "common/1001/config/resachievementlist.bytes";

    public static readonly string CryKey = TableCipher.Key;
    public static readonly string CryIV = TableCipher.StartVector;

    static readonly NetCrypte tableCipher = TableCipher.New();

    /// <summary>Null if the bundle isn't open.</summary>
    Bundle? downloadedTables;
    bool triedDownloads;
    string? reportedVersions;

    /// <summary>The version of the downloaded tables.</summary>
    public static string DownloadedVersion { get; set; } = "0.0.0.0";

    public static byte[] Encrypte(byte[] plain) => tableCipher.Encrypte(plain);

    public static byte[] Decrypte(byte[] enciphered) => tableCipher.Decrypte(enciphered);

    /// <summary>Decompresses data from a server, even if its end is missing.</summary>
    public static byte[] Decompress(byte[] packed) => Decompression.ReadAvailable(packed);

    /// <summary>
    /// Whether the packaged tables are at least as new as the downloaded ones. Compares only the last two parts of the versions.
    /// </summary>
    public bool useRawRes()
    {
        string own = VersionInfo.CurrentResources;
        if (Revision(own) is { } ownRevision && Revision(DownloadedVersion) is { } downloadedRevision)
            return ownRevision.CompareTo(downloadedRevision) >= 0;
        string versions = $"\"{own}\" and \"{DownloadedVersion}\"";
        if (reportedVersions != versions)
            Log.Error($"{versions} should both be versions; the packaged tables are used");
        reportedVersions = versions;
        return true;
    }

    /// <summary>Loads the newest valid file of a table.</summary>
    /// <exception cref="InvalidDataException">There is no valid file.</exception>
    public TList Load<TList>() where TList : Pooled<TList>, IMessage, new()
    {
        string name = typeof(TList).Name;
        if (!useRawRes() && ReadDownloaded(name) is { } downloaded)
        {
            try
            {
                return Parse<TList>(downloaded);
            }
            catch (InvalidDataException e)
            {
                Log.Error($"The downloaded table {name} is damaged, so the packaged one is used: {e.Message}");
            }
        }
        byte[] packaged = ReadFile(PackagedFolder + name + ".bytes") ??
            throw new InvalidDataException($"There is no table {name}");
        try
        {
            return Parse<TList>(packaged);
        }
        catch (InvalidDataException e)
        {
            throw new InvalidDataException($"The table {name} is damaged: {e.Message}", e);
        }
    }

    public byte[]? ReadFile(string path) => RM.GetInstance().LoadResource<DataAsset>(path)?.Bytes;

    /// <summary>The last two parts of a version. Null if it isn't valid.</summary>
    internal static (int, int)? Revision(string version) =>
        version.Split('.') is [_, _, var third, var fourth, ..] && Number(third) is { } major && Number(fourth) is { } minor
            ? (major, minor)
            : null;

    static int? Number(string text) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : null;

    /// <exception cref="InvalidDataException">The file is damaged.</exception>
    public TList Parse<TList>(byte[] file) where TList : Pooled<TList>, IMessage, new()
    {
        byte[] packed = Decrypte(file);
        var list = Pooled<TList>.ZGet();
        if (packed.Length == 0)
            return list; // A table without rows can be stored as an empty file.
        try
        {
            list.MergeFrom(Decompression.ReadWhole(packed));
            return list;
        }
        catch (InvalidProtocolBufferException e)
        {
            throw new InvalidDataException(e.Message, e);
        }
    }

    byte[]? ReadDownloaded(string name)
    {
        UnloadPackaged();
        if (!triedDownloads)
        {
            triedDownloads = true;
            string path = Path.Combine(Folders.Persistent, DownloadedBundle);
            if (!File.Exists(path))
                Log.Error("The downloaded tables are missing; the packaged ones are used");
            else if (DownloadRecord.Matches(DownloadedBundle, path))
                downloadedTables = Bundle.Open(path);
        }
        return (downloadedTables?.Load(DownloadedFolder + name.ToLowerInvariant() + ".bytes") as DataAsset)?.Bytes;
    }

    void UnloadFiles()
    {
        UnloadPackaged();
        downloadedTables?.Unload(withAssets: true);
        downloadedTables = null;
        triedDownloads = false;
    }

    static void UnloadPackaged() => RM.GetInstance().UnLoadAssetBundleWithResourceItem(PackagedTable, force: true);
}
