using System.Text.Json.Serialization;

namespace Game;

public enum SimulateMode
{
    Once,
    Loop,
}

/// <summary>Why recordings were not deleted.</summary>
public enum ErrorCode
{
    None,
    Unknow,
    NoSelectFile,
    ContainSimulatingFile,
}

/// <summary>What the next run of the client does.</summary>
public sealed class GKATState
{
    /// <summary>Play a recording, rather than record.</summary>
    [JsonPropertyName("_simulate")]
    public bool Simulate { get; set; }

    [JsonPropertyName("_simulateMode")]
    public SimulateMode Mode { get; set; }

    /// <summary>Which one, counted from the newest that there is.</summary>
    [JsonPropertyName("_fileIndex")]
    public int Next { get; set; } = -1;

    /// <summary>The full paths of those to be played, in their order.</summary>
    [JsonPropertyName("_fileArray")]
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)]
    public List<string>? Chosen { get; set; }
}
