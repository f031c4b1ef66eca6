using System.Text;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>Writes the settings of an update in the format of the update service: JSON with its members in a fixed order.</summary>
[NotReplaceable]
public static class UpdateConfiguration
{
    /// <summary>In bytes per second.</summary>
    const int MaxDownloadSpeed = 10240000;

    // The types of updates. "Source" means the game's resources. "Gray" updates aren't released to everybody yet.
    internal const int CheckAndSync = 19;
    const int ProgramUpdate = 20;
    internal const int SourceUpdate = 21;
    const int GrayProgramUpdate = 22;
    internal const int GraySourceUpdate = 23;

    static string Folder => Folders.Persistent;

    /// <param name="firstExtract">Whether to extract the first files from their archive before the update.</param>
    public static string Write(UpdateInitInfo info, bool firstExtract)
    {
        using var text = new MemoryStream();
        using (var json = new Utf8JsonWriter(text))
        {
            json.WriteStartObject();
            json.WriteNumber("m_update_type", TypeOf(info));
            json.WriteBoolean("log_debug", false);
            json.WriteBoolean("log_error", true);
            json.WriteString("log_save_path", Folder);
            json.WriteBoolean("need_down_size", true);
            json.WriteString("kyrost_path", Folder);
            WriteVersions(json, info);
            json.WriteStartObject("predownload_config");
            json.WriteString("m_cur_sdcard_path", info.sdCardPath);
            json.WriteString("m_cur_app_version_str", VersionInfo.CurrentApp);
            json.WriteString("m_cur_src_version_str", VersionInfo.CurrentResources);
            json.WriteEndObject();
            if (firstExtract && !IsFull(info) && !IsPart(info))
                WriteFirstExtract(json, info);
            WriteWork(json, info);
            json.WriteEndObject();
        }
        return Encoding.ASCII.GetString(text.GetBuffer(), 0, (int)text.Length);
    }

    static bool IsProgram(UpdateInitInfo info) =>
        info.updateInitType is UpdateInitType.UpdateInitType_OnlyProgram or UpdateInitType.UpdateInitType_Normal;

    static bool IsSource(UpdateInitInfo info) => info.updateInitType == UpdateInitType.UpdateInitType_OnlySource;

    static bool IsCheck(UpdateInitInfo info) => info.updateInitType == UpdateInitType.UpdateInitType_SourceCheckAndSync;

    static bool IsFull(UpdateInitInfo info) => info.updateInitType is
        UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Full
        or UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Full_Scatter;

    static bool IsPart(UpdateInitInfo info) =>
        info.updateInitType == UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Part;

    static bool IsExtraction(UpdateInitInfo info) => !IsProgram(info) && !IsSource(info) && !IsCheck(info) && !IsFull(info) && !IsPart(info);

    static int TypeOf(UpdateInitInfo info) =>
        IsProgram(info) ? info.grayUpdate ? GrayProgramUpdate : ProgramUpdate
        : IsSource(info) ? info.grayUpdate ? GraySourceUpdate : SourceUpdate
        : IsExtraction(info) ? SourceUpdate : CheckAndSync;

    static void WriteVersions(Utf8JsonWriter json, UpdateInitInfo info)
    {
        json.WriteStartObject("basic_version");
        WriteList(json, "m_server_url_list", [info.gameUpdateUrl]);
        json.WriteNumber("zephyx_service_id", info.updateChannelId);
        json.WriteString("m_cur_app_version_str", VersionInfo.CurrentApp);
        if (!IsProgram(info))
            json.WriteString("m_cur_src_version_str", VersionInfo.CurrentResources);
        json.WriteString("zephyx_user_id", info.userId);
        json.WriteString("zephyx_world_id", info.worldId);
        if (IsProgram(info) || IsSource(info) || IsExtraction(info))
            WriteList(json, "m_version_url_list", [info.versionUrl]);
        if (IsProgram(info) || IsSource(info) || IsCheck(info))
        {
            json.WriteNumber("m_u32GetChannelConfig", info.getChannelConfig ? 1 : 0);
            json.WriteNumber("m_u32GetRegionid", info.getRegionid ? 1 : 0);
        }
        if (IsProgram(info) || IsSource(info))
        {
            WriteList(json, "cdn_version_url", Split(info.cdnVersionUrl));
            json.WriteString("m_version_json_save_path", Folder);
            json.WriteNumber("mVersionGetMode", (int)info.versionGetMode);
            json.WriteBoolean("m_enable_cdn_getversion", info.enableCDNGetVersion);
        }
        json.WriteEndObject();
    }

    static void WriteFirstExtract(Utf8JsonWriter json, UpdateInitInfo info)
    {
        json.WriteStartObject("first_extract");
        json.WriteString("m_ifs_extract_path", Folder);
        json.WriteString("m_ifs_res_save_path", Folder);
        if (IsExtraction(info))
        {
            json.WriteBoolean("m_append_source_action", false);
            json.WriteNumber("m_extract_type", info.updateInitType - UpdateInitType.UpdateInitType_Only_FirstExtract_All + 1);
            if (info.updateInitType == UpdateInitType.UpdateInitType_Only_FirstExtract_Part)
                WriteList(json, "m_need_extract_dir_list", Split(info.mNeedExtractList));
        }
        json.WriteStartArray("filelist");
        json.WriteStartObject();
        json.WriteString("filepath", InstalledFiles.FirstArchive);
        json.WriteString("filename", "first_source.ifs");
        json.WriteEndObject();
        json.WriteEndArray();
        json.WriteEndObject();
    }

    static void WriteWork(Utf8JsonWriter json, UpdateInitInfo info)
    {
        if (IsProgram(info))
        {
            json.WriteStartObject("basic_diffupdata");
            json.WriteString("m_diff_config_save_path", Folder);
            json.WriteString("m_diff_temp_path", Folder);
            json.WriteNumber("m_nMaxDownloadSpeed", MaxDownloadSpeed);
            json.WriteString("m_apk_abspath", "");
            json.WriteEndObject();
            return;
        }
        json.WriteStartObject(IsSource(info) || IsExtraction(info) ? "full_diff" : "filelist_check");
        json.WriteString("m_ifs_save_path", Folder);
        json.WriteString("m_file_extract_path", Folder);
        if (IsSource(info))
        {
            json.WriteBoolean("UseDiffFlist", info.mCreateDiffFilelist);
            json.WriteBoolean("enable_ios_bgdownload", info.mEnableIOSBgDownload);
            json.WriteString("filelist_info_json_file_path", Folder + "/user_filelist.json");
            json.WriteNumber("merge_filelist_type", (int)info.mergeFilelistType);
        }
        else if (!IsExtraction(info))
        {
            if (!IsCheck(info))
                json.WriteString("m_app_ifs_path", InstalledFiles.FirstArchive);
            json.WriteNumber("m_filelist_check_type", info.updateInitType switch
            {
                UpdateInitType.UpdateInitType_SourceCheckAndSync => 1,
                UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Part => 2,
                UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Full => 3,
                _ => 4,
            });
            if (IsPart(info))
                WriteList(json, "m_need_extract_dir_list", Split(info.mNeedExtractList));
            json.WriteBoolean("enable_ios_bgdownload", info.mEnableIOSBgDownload);
        }
        json.WriteEndObject();
    }

    static string[] Split(string list) => list.Split('|', ',', ';', '#');

    static void WriteList(Utf8JsonWriter json, string name, IEnumerable<string> list)
    {
        json.WriteStartArray(name);
        foreach (string part in list)
            json.WriteStringValue(part);
        json.WriteEndArray();
    }
}
