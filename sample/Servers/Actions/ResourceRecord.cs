using System.Text.Json.Serialization;

namespace Servers;

/// <summary>What the room keeps of a place where somebody has worked.</summary>
/// <param name="was">The picture that it had in the beginning, and will have again.</param>
sealed class ResourceRecord(string was, float x, float z)
{
    public string Was => was;

    public float X => x;

    public float Z => z;

    /// <summary>The picture that it has now; empty: nothing is there.</summary>
    public string Is { get; set; } = "";

    /// <summary>So many strokes hit it.</summary>
    public int Strokes { get; set; }

    /// <summary>When it is again as it was, in the room's time.</summary>
    public double Returns { get; set; }

    [JsonIgnore]
    public ResourceNode? Node { get; set; }
}
