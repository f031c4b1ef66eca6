namespace Game;

/// <summary>A link into the game was followed.</summary>
[NotReplaceable]
public sealed class OZRIToolsResult : OZRIBaseResult
{
    [JsonProp("link")]
    public string? Link { get; set; }
}

/// <summary>How strong the device is.</summary>
[NotReplaceable]
public sealed class OZRIDeviceLevelResult : OZRIBaseResult
{
    [JsonProp("device_level")]
    public int DeviceLevel { get; set; }
}

/// <summary>What an extension of the platform answers.</summary>
[NotReplaceable]
public sealed class OZRIExtendResult : OZRIBaseResult
{
    [JsonProp("channel")]
    public string? Channel { get; set; }

    [JsonProp("extend_method_name")]
    public string? ExtendMethodName { get; set; }
}
