/*
 * Plain settable data without logic: describes one kind of room by name, ground, color and tags,
 * and the objects to place in it.
 */
using Engine.Graphics;

namespace Game;

/// <summary>A type of room in generated worlds.</summary>
public sealed class MapRoom
{
    public MapRoom() { }

    /// <summary>
    /// Leaves tags, staticLayout and countPrefabs as empty lists, so set those afterwards if the
    /// room needs them.
    /// </summary>
    public MapRoom(string room, GROUND ground, Color color, float prefabPercent, List<PrefabRatio>? prefabRatios)
    {
        (this.room, this.ground, this.color) = (room, ground, color);
        (this.prefabPercent, this.prefabRatios) = (prefabPercent, prefabRatios);
    }

    public string room { get; set; } = "";

    public Color color { get; set; } = new(0, 0, 0, 0);

    public GROUND ground { get; set; }

    public List<string> tags { get; set; } = [];

    public List<NameAndCount> staticLayout { get; set; } = [];

    public List<NameAndCount> countPrefabs { get; set; } = [];

    /// <summary>The part of the room that objects cover.</summary>
    public float prefabPercent { get; set; } = 0.1f;

    /// <summary>
    /// Stays null unless set, while the other lists start empty, so check it before a loop.
    /// </summary>
    public List<PrefabRatio>? prefabRatios { get; set; }

    public record struct PrefabRatio(string prefab, int ratio);

    public record struct NameAndCount(string name, int count);
}
