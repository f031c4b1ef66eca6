namespace Servers;

/// <summary>The state of a tree, stone or plant. It is saved when players have used it.</summary>
/// <param name="was">The original sprite, which returns when the plant has grown back.</param>
sealed class ResourceRecord(string was, float x, float z)
{
    public string Was => was;

    public float X => x;

    public float Z => z;

    /// <summary>The current sprite; empty if nothing is left.</summary>
    public string Is { get; set; } = "";

    /// <summary>How many strokes have hit it.</summary>
    public int Strokes { get; set; }

    /// <summary>When it grows back, see <see cref="Room.Now"/>.</summary>
    public double Returns { get; set; }
}
