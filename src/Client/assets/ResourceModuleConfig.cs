/*
 * Builds the asset paths once, when the class is initialized, from the engine's persistent and
 * packaged folders. Paths that start with DownloadPath are file URLs, while those that start with
 * DownloadRoot or StreamingAssetRootPath are plain paths, so check which form a call expects.
 */
using Engine;

namespace Game;

/// <summary>The paths of the asset module.</summary>
[NotReplaceable]
public static class ResourceModuleConfig
{
    public static readonly string DownloadRoot = Folders.Persistent;
    public static readonly string DownloadPath = "file://" + DownloadRoot;
    public static readonly string StreamingAssetRootPath = Folders.Packaged;
    public static readonly string DplstPath = StreamingAssetRootPath + "/dplst";
    public static readonly string StreamingAssetLocalVersionPath = StreamingAssetRootPath + "/local_version.dat";
    public static readonly string DataMappingConfigPath = DownloadPath + "/DataMappingConfig.pb";
    public static readonly string persistentDataLocalVersionPath = DownloadPath + "/local_version.dat";

    /// <summary>The preference that records that the packaged files were copied.</summary>
    public static readonly string DpcFlag = "DISPOSE_COMPLETE";

    public static readonly string GUpdateUpdateConfig = DownloadPath + "/update_config.json";
    public static readonly string GUpdateSubmitDataConifg = DownloadPath + "/submit_data_config.json";
    public static readonly string GUpdateResLocalVersion = DownloadPath + "/res/local_version.dat";
    /// <summary>
    /// The same file as GUpdateResLocalVersion, but as a plain path.
    /// </summary>
    public static readonly string GUpdateResLocalVersionPath = DownloadRoot + "/res/local_version.dat";
    public static readonly string GUpdateFirstPackFileList = DownloadPath + "/first_pack_file_list.lst";
    public static readonly string AreaID = "android";
    public static readonly string GHomeID = "382617590";
    public static readonly int GameVersion;
}
