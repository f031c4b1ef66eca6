/*
 * Plain settable data without logic: names the rooms of a group by string, with a count for each,
 * next to its background and its locks and keys.
 */
using Engine.Graphics;

namespace Game;

/// <summary>A group of rooms in a generated world.</summary>
public sealed class MapTask
{
    public MapTask() { }

    /// <summary>
    /// Doesn't set room_bg or colour, which keep their defaults unless an object initializer
    /// changes them.
    /// </summary>
    public MapTask(
        string task, List<RoomCount> roomCounts, string background_room, List<LOCKS_ARRAY> locks, List<KEYS_ARRAY> keys)
    {
        (this.task, this.roomCounts, this.background_room) = (task, roomCounts, background_room);
        (this.locks, this.keys) = (locks, keys);
    }

    public string task { get; set; } = "";

    public GROUND room_bg { get; set; } = GROUND.GRASS;

    public string background_room { get; set; } = "";

    public Color colour { get; set; } = new(0, 1, 0);

    /// <summary>
    /// Null after the parameterless constructor, as are locks and keys.
    /// </summary>
    public List<RoomCount>? roomCounts { get; set; }

    /// <summary>The player must open these before reaching the rooms.</summary>
    public List<LOCKS_ARRAY>? locks { get; set; }

    public List<KEYS_ARRAY>? keys { get; set; }

    public record struct RoomCount(string room, int count);
}
