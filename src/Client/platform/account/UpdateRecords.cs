namespace Game;

/// <summary>Settings of an update by the platform.</summary>
[NotReplaceable]
public sealed class OZRIUpdateInitInfo : JsonSerializable
{
    [JsonProp("action_type")]
    public int ActionType { get; set; } = -1;

    [JsonProp("resource_copy_type")]
    public int ResourceCopyType { get; set; } = -1;

    [JsonProp("resource_save_path")]
    public string? ResourceSavePath { get; set; }

    [JsonProp("first_resource_dir_path")]
    public string? FirstResourceDirPath { get; set; }
}

/// <summary>The result of a search for a new version.</summary>
[NotReplaceable]
public sealed class OZRIUpdateNewVersionInfo : JsonSerializable
{
    [JsonProp("method_id")]
    public int MethodID { get; set; }

    [JsonProp("action_type")]
    public int ActionType { get; set; } = -1;

    [JsonProp("new_version_type")]
    public int NewVersionType { get; set; } = -1;

    [JsonProp("version")]
    public string? Version { get; set; }

    [JsonProp("need_download_size")]
    public ulong NeedDownloadSize { get; set; }

    [JsonProp("game_defined_str")]
    public string? GameDefinedStr { get; set; }
}

[NotReplaceable]
public sealed class OZRIUpdateProgress : JsonSerializable
{
    [JsonProp("method_id")]
    public int MethodID { get; set; }

    [JsonProp("update_step")]
    public int UpdateStep { get; set; } = -1;

    [JsonProp("finished_size")]
    public ulong FinishedSize { get; set; }

    [JsonProp("total_size")]
    public ulong TotleSize { get; set; }

    [JsonProp("speed")]
    public ulong Speed { get; set; }

    [JsonProp("remain_time")]
    public int RemainTime { get; set; }

    [JsonProp("step_progress")]
    public double StepProgress { get; set; }

    [JsonProp("total_progress")]
    public double TotalProgress { get; set; }

    [JsonProp("error_msg")]
    public string? ErrorMsg { get; set; }
}
