/*
 * Collects the concrete DungeonRoom classes by key, where the base constructor reads default and
 * descriptions from the two attributes declared here; one shared reader is created on first use.
 */
using Game;

namespace GKMap;

/// <summary>The styles that a dungeon's rooms may have.</summary>
[NotReplaceable]
public sealed class GKMapRoomTypeReader : GKMapTypeReader<DungeonRoom, RoomTypeAttribute, RoomDescriptionAttribute>
{
    static GKMapRoomTypeReader? _instance;

    public static GKMapRoomTypeReader Instance => _instance ??= new GKMapRoomTypeReader();
}

public sealed class RoomTypeAttribute(string _name, bool _isDefault) : GeneralTypeAttribute(_name, _isDefault);

public sealed class RoomDescriptionAttribute(string _desc, string _lang) : GeneralDescriptionAttribute(_desc, _lang);
