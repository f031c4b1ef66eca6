using System.Numerics;
using Game;

namespace Packer.Maps;

/// <summary>
/// A map as people edit it: a sketch that is enlarged, and on it what was placed by hand. Places are in world units.
/// </summary>
sealed record MapText
{
    /// <summary>Another one gives other borders and other plants.</summary>
    public int Seed { get; init; }

    /// <summary>What each letter of the sketch stands for.</summary>
    public Dictionary<char, GROUND> Grounds { get; init; } = [];

    /// <summary>Rows from the north; each letter becomes a square of tiles with bent borders.</summary>
    public List<string> Sketch { get; init; } = [];

    /// <summary>Other grounds that lie in each in small patches: the higher the number, from 0 to 1, the larger they are.</summary>
    public Dictionary<GROUND, Dictionary<GROUND, float>> Spots { get; init; } = [];

    /// <summary>Lies along all water.</summary>
    public GROUND Shore { get; init; } = GROUND.BEACH;

    public List<Patch> Patches { get; init; } = [];

    public List<Road> Roads { get; init; } = [];

    /// <summary>Things by their picture, and where each stands. Parts of a step are rounded.</summary>
    public Dictionary<string, List<Vector2>> Things { get; init; } = [];

    /// <summary>Kinds of things that players work on. Servers tell of them, since they change.</summary>
    public HashSet<string> Workable { get; init; } = [];

    /// <summary>How far the light of burning things reaches, by their picture.</summary>
    public Dictionary<string, float> Lights { get; init; } = [];

    /// <summary>Where nothing grows by itself: a place and how far around it.</summary>
    public List<Vector3> Clearings { get; init; } = [];

    public Dictionary<GROUND, List<Growth>> Growth { get; init; } = [];

    /// <summary>Ground that is drawn tile for tile; a blank leaves what is there.</summary>
    /// <param name="Middle">Where the middle of the patch lies, in tiles from the middle of the map.</param>
    public sealed record Patch(Vector2 Middle, List<string> Rows);

    /// <param name="Points">A smooth line is laid through them.</param>
    public sealed record Road(MapRoadType Type, List<Vector2> Points);
}

/// <summary>Something that grows on a ground.</summary>
/// <param name="Pictures">One of them, or all when they stand together.</param>
/// <param name="PerTile">How many there would be if all had room.</param>
/// <param name="Room">How far it keeps from others, in world units.</param>
/// <param name="Together">They grow as a group.</param>
/// <param name="ByWater">Only along water.</param>
sealed record Growth(string[] Pictures, float PerTile, float Room, bool Together = false, bool ByWater = false);
