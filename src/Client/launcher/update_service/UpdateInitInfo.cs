namespace Game;

/// <summary>Selects the parts of an update. "Program" is the installed version of the game, and "Source" its content.</summary>
public enum UpdateInitType
{
    UpdateInitType_OnlyProgram = 1,
    UpdateInitType_OnlySource,
    UpdateInitType_SourceCheckAndSync,
    UpdateInitType_SourceCheckAndSync_Optimize_Full,
    UpdateInitType_SourceCheckAndSync_Optimize_Part,
    UpdateInitType_SourceCheckAndSync_Optimize_Full_Scatter,
    UpdateInitType_Only_FirstExtract_All,
    UpdateInitType_Only_FirstExtract_Part,
    UpdateInitType_Only_FirstExtract_Fix,

    /// <summary>The program, then its content.</summary>
    UpdateInitType_Normal,
}

/// <summary>How the newest version is looked up.</summary>
public enum VersionUpdateMode
{
    UpdateVersionConnectNormal = 1,
    UpdateVersionConnectParallel,
    UpdateVersionConnectMixAuto,
    UpdateVersionGetByCDN,
}

/// <summary>How the lists of installed and downloaded files are merged.</summary>
public enum MergeFilelistType
{
    NormalNotMergeRes = 1,
    MergeAppResIntoSDCARDRes,
    ModifyResInSDCARDRes,
}

/// <summary>Settings that can be changed during an update.</summary>
public enum SystemParameterKey
{
    /// <summary>How many seconds the server may send nothing.</summary>
    HttpCurlSigleDownloadTimeout = 1,

    /// <summary>The maximum number of bytes that are received at once.</summary>
    HttpCurlRecvBufferSize,
}

/// <summary>Settings of an update. Lists are texts with "|", ",", ";" or "#" as separators.</summary>
public sealed record UpdateInitInfo
{
    public UpdateInitType updateInitType { get; init; } = UpdateInitType.UpdateInitType_Normal;

    /// <summary>A bare host name.</summary>
    public string gameUpdateUrl { get; init; } = "";

    public string versionUrl { get; init; } = "";

    public uint updateChannelId { get; init; }

    /// <summary>User and world decide who gets an update that isn't released to everybody yet.</summary>
    public string userId { get; init; } = "";

    public string worldId { get; init; } = "";

    public bool grayUpdate { get; init; }

    public bool getChannelConfig { get; init; }

    public bool getRegionid { get; init; }

    /// <summary>The folders to update, for the types that don't update everything.</summary>
    public string mNeedExtractList { get; init; } = "";

    public bool mCreateDiffFilelist { get; init; }

    public bool mEnableIOSBgDownload { get; init; }

    public string sdCardPath { get; init; } = "";

    public bool enableCDNGetVersion { get; init; }

    public string cdnVersionUrl { get; init; } = "https://cdn.invalid/version";

    public VersionUpdateMode versionGetMode { get; init; } = VersionUpdateMode.UpdateVersionConnectNormal;

    public MergeFilelistType mergeFilelistType { get; init; } = MergeFilelistType.NormalNotMergeRes;
}
