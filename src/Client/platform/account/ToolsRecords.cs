namespace Game;

/// <summary>A link that has opened the game.</summary>
[NotReplaceable]
public sealed class OZRIToolsResult : OZRIBaseResult
{
    [JsonProp("link")]
    public string? Link { get; set; }
}

/// <summary>The performance level of the device.</summary>
[NotReplaceable]
public sealed class OZRIDeviceLevelResult : OZRIBaseResult
{
    [JsonProp("device_level")]
    public int DeviceLevel { get; set; }
}

/// <summary>The result of an extension of the platform.</summary>
[NotReplaceable]
public sealed class OZRIExtendResult : OZRIBaseResult
{
    [JsonProp("channel")]
    public string? Channel { get; set; }

    [JsonProp("extend_method_name")]
    public string? ExtendMethodName { get; set; }
}
