using System.Text.Json;

namespace Game;

public sealed partial class PlatformManager
{
    public OZRIData oZRIData { get; set; } = new();

    /// <summary>Ignores an empty text.</summary>
    /// <exception cref="JsonException">The text isn't valid JSON. The old data stays.</exception>
    public void JsonToOZRIData(string? data)
    {
        if (!string.IsNullOrEmpty(data))
            oZRIData = JsonSerializer.Deserialize<OZRIData>(data) ?? new OZRIData();
    }

    public string OZRIDataToJson() => JsonSerializer.Serialize(oZRIData);

    /// <summary>What the platform's web pages have reported about the player.</summary>
    [ForScripts]
    public sealed class OZRIData
    {
        /// <summary>The ids of the answered questionnaires, each after a comma.</summary>
        public string questionnaires { get; set; } = "";
    }
}
