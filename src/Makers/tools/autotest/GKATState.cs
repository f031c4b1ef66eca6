using System.Text.Json.Serialization;

namespace Game;

public enum SimulateMode
{
    Once,
    Loop,
}

/// <summary>The reasons why recordings weren't deleted.</summary>
public enum ErrorCode
{
    None,
    Unknow,
    NoSelectFile,
    ContainSimulatingFile,
}

/// <summary>The settings for the next run.</summary>
public sealed class GKATState
{
    /// <summary>Whether the next run is a replay.</summary>
    [JsonPropertyName("_simulate")]
    public bool Simulate { get; set; }

    [JsonPropertyName("_simulateMode")]
    public SimulateMode Mode { get; set; }

    /// <summary>The index of the next recording among all recordings, with the newest first. -1 for none.</summary>
    [JsonPropertyName("_fileIndex")]
    public int Next { get; set; } = -1;

    /// <summary>The full paths of the chosen recordings, in the order in which they are played.</summary>
    [JsonPropertyName("_fileArray")]
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)]
    public List<string>? Chosen { get; set; }
}
