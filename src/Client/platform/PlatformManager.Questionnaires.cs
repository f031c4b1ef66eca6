using System.Text.Json;

namespace Game;

public sealed partial class PlatformManager
{
    public OZRIData oZRIData { get; set; } = new();

    /// <summary>An empty text changes nothing.</summary>
    /// <exception cref="JsonException">The text is no JSON; the old data stays.</exception>
    public void JsonToOZRIData(string? data)
    {
        if (!string.IsNullOrEmpty(data))
            oZRIData = JsonSerializer.Deserialize<OZRIData>(data) ?? new OZRIData();
    }

    public string OZRIDataToJson() => JsonSerializer.Serialize(oZRIData);

    /// <summary>What the platform's pages have told of the player since the start.</summary>
    [ForScripts]
    public sealed class OZRIData
    {
        /// <summary>The ids of those that were answered, each after a comma.</summary>
        public string questionnaires { get; set; } = "";
    }
}
