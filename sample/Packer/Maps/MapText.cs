using System.Numerics;
using Game;

namespace Packer.Maps;

/// <summary>
/// The contents of a map file: a sketch that is enlarged, and objects that were placed by hand. Positions are in world units.
/// </summary>
sealed record MapText
{
    /// <summary>A different seed changes borders and plants.</summary>
    public int Seed { get; init; }

    /// <summary>The ground for each letter of the sketch.</summary>
    public Dictionary<char, GROUND> Grounds { get; init; } = [];

    /// <summary>Rows of letters from the north. Each letter becomes a square of tiles with irregular borders.</summary>
    public List<string> Sketch { get; init; } = [];

    /// <summary>
    /// For each ground, other grounds that appear in it as small patches. The number from 0 to 1 is their size.
    /// </summary>
    public Dictionary<GROUND, Dictionary<GROUND, float>> Spots { get; init; } = [];

    /// <summary>The ground along all water.</summary>
    public GROUND Shore { get; init; } = GROUND.BEACH;

    public List<Patch> Patches { get; init; } = [];

    public List<Road> Roads { get; init; } = [];

    /// <summary>The positions of objects, by image. They are rounded to whole units.</summary>
    public Dictionary<string, List<Vector2>> Things { get; init; } = [];

    /// <summary>Objects that players can use up. The servers send them, because they change.</summary>
    public HashSet<string> Workable { get; init; } = [];

    /// <summary>The radius of lights, by image.</summary>
    public Dictionary<string, float> Lights { get; init; } = [];

    /// <summary>Areas without plants: a position and a radius.</summary>
    public List<Vector3> Clearings { get; init; } = [];

    public Dictionary<GROUND, List<Growth>> Growth { get; init; } = [];

    /// <summary>Ground that is set tile by tile. A space leaves the tile unchanged.</summary>
    /// <param name="Middle">The middle of the patch, in tiles from the middle of the map.</param>
    public sealed record Patch(Vector2 Middle, List<string> Rows);

    /// <param name="Points">The road is a smooth curve through these points.</param>
    public sealed record Road(MapRoadType Type, List<Vector2> Points);
}

/// <summary>A plant that grows on a ground.</summary>
/// <param name="Pictures">One of them is chosen, or all if they grow together.</param>
/// <param name="PerTile">The average number per tile if there is enough room.</param>
/// <param name="Room">The distance from other objects in world units.</param>
/// <param name="Together">Whether they grow as a group.</param>
/// <param name="ByWater">Whether they only grow beside water.</param>
sealed record Growth(string[] Pictures, float PerTile, float Room, bool Together = false, bool ByWater = false);
