/*
 * Loads a map's objects from JSON and stores their records in the level's staticPrefabMap, under
 * the tile where each stands. ReadLocalPrefabData chooses the file, clears the former objects and
 * passes the text to ImportJSONPrefab. That method has MakeEntity build each record and then sorts
 * it: layout units go to StaticLayoutManager, vines to HomeCirrusManager, and the rest to the tile
 * map. Each import numbers its objects from FirstLocalId again, so importing twice without
 * clearing would repeat ids.
 */
using System.Globalization;
using System.Numerics;
using System.Text.Json;
using Engine;
using Engine.Assets;
using Tovrin;

namespace Game;

public sealed partial class WorldMapManager
{
    /// <summary>The first id for objects that the server doesn't know.</summary>
    const uint FirstLocalId = 100000;

    /// <summary>Lengths in server messages are in hundredths of a world unit.</summary>
    const int MessageUnits = 100;

    /// <summary>
    /// Prefabs that go to HomeCirrusManager instead of the tile map.
    /// </summary>
    static readonly string[] vines = ["vine_02", "vine_04"];

    /// <summary>Reads the objects on the map, and replaces the current ones.</summary>
    /// <param name="fileName">If it is empty, a personal world uses its own file.</param>
    public static void ReadLocalPrefabData(string? fileName)
    {
        var data = GameApp.Instance.GameData;
        // The condition on the world type applies to all three patterns, so other worlds never
        // fall back to a file of their own. Element 1 is the file with the objects; element 0 is
        // the ground. An unknown personal world leaves null.
        if (fileName is null or "" or LevelData.NoObjectsFile && data.CurLevelData.CurPlayModel == WorldType.WorldPersonal)
            fileName = data.StaticPrefabsData.personalMapFile.GetValueOrDefault(data.CurLevelData.personalWorldID)?[1];
        // Clearing comes before the check of the file, so a map without one doesn't keep the
        // former objects.
        GameApp.Instance.LevelManager?.ClearStaticPrefabs();
        if (string.IsNullOrEmpty(fileName) || RM.GetInstance().LoadResource<DataAsset>(fileName) is not { } file)
            return;
        // Malformed JSON fails before anything is stored. A missing "ents" or a value of the wrong
        // kind fails later, and the records stored up to then stay.
        try
        {
            ImportJSONPrefab(file.Text);
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException)
        {
            Log.Error($"Some objects of the map are missing, because {fileName} is invalid: {e.Message}");
        }
    }

    /// <summary>Creates a record for each object, like those of the server, and stores it by tile.</summary>
    public static void ImportJSONPrefab(string text)
    {
        var level = GameApp.Instance.LevelManager;
        // The records need the level's tile map to go into, and the grid's size to find their
        // tile. Without either, nothing is imported.
        if (level is not { staticPrefabMap: { } entities, WorldMap.WorldMapManager.worldGen: { } grid })
            return;
        using var document = JsonDocument.Parse(text);
        uint id = FirstLocalId;
        foreach (var kind in document.RootElement.GetProperty("ents").EnumerateObject())
        {
            foreach (var placement in kind.Value.EnumerateArray())
            {
                if (!placement.TryGetProperty("x", out var x) || !placement.TryGetProperty("z", out var z))
                {
                    Log.Error($"An object \"{kind.Name}\" of the map has no position, so it is ignored");
                    continue;
                }
                var position = new Vector2(Number(x), Number(z));
                // The id is used up even if the record is a vine or a layout unit, so the ids in
                // the tile map can have gaps.
                var entity = MakeEntity(kind.Name, placement, position, id++);
                if (Text(placement, "type", "") == "NPC")
                {
                    // Despite their type, these are air walls and points for stories.
                    level.StaticLayoutManager?.AddMapUnit(
                        entity, Text(placement, "npc_id", "invalid_id"), Text(placement, "npc_name", "invalid_name"));
                    continue;
                }
                if (vines.Contains(kind.Name))
                {
                    AddVine(level, entity);
                    continue;
                }
                // The world's origin lies in the middle of the grid, so half its size is added.
                // Floor rounds negative positions down, where a cast would merge the tiles on both
                // sides of 0. With tiles of size 4 and a width of 100, x = -5 gives -2 + 50 = 48.
                var tile = new Vector2(
                    MathF.Floor(position.X / TileSize) + grid.MapWidth / 2, MathF.Floor(position.Y / TileSize) + grid.MapHeight / 2);
                if (!entities.TryGetValue(tile, out var list))
                    entities[tile] = list = [];
                list.Add(entity);
                // The light has no position of its own; it is listed under the lamp's tile, right
                // after its owner.
                if (kind.Name == "lamp02")
                    list.Add(MakeLampLight(entity.UserObjId, id++));
            }
        }
    }

    /// <summary>Lets scripts add a vine. Only homes have vines.</summary>
    static void AddVine(ILevelManager level, Common_Creature vine)
    {
        // One roll serves both axes, so the vine keeps its proportions.
        vine.AnimScaleX = vine.AnimScaleY = Dice.Range(0.6f, 1.5f);
        if (level.LevelType == LevelTypeE.home)
            HomeCirrusManager.Instance.CirrusAppear(vine);
    }

    static Common_Creature MakeEntity(string prefab, JsonElement placement, Vector2 position, uint id)
    {
        // A name with both words counts as a fence. Either word takes precedence over the
        // orientation in the table.
        bool fence = prefab.Contains("fence");
        bool wall = !fence && prefab.Contains("wall");
        var entity = new Common_Creature
        {
            Prefab = prefab,
            PhysicsRange = (int)(GameApp.Instance.GameData.StaticPrefabsData.colliderRadius.GetValueOrDefault(prefab) * MessageUnits),
            CollidesMask = MapColliders.COLLISION_CHARACTERS,
            CollidesType = MapColliders.COLLISION_OBSTACLES,
            Build = Text(placement, "build", ""),
            Bank = Text(placement, "bank", ""),
            Animname = Text(placement, "animname", "idle"),
            Orientation = (int)(fence ? UnitSkinBase.ORI_TYPE.Fence
                : wall ? UnitSkinBase.ORI_TYPE.Wall
                : (uint)GameApp.Instance.GameData.StaticPrefabsData.orientation.GetValueOrDefault(prefab)),
            UserObjId = id,
            Prop = new Server_Prop { ObjId = id },
        };
        if (fence || wall)
            Add(ValueType.PropFaced, (int)FACEING_MODEL.FACING_MODEL_EIGHT);

        // The fraction is cut off: these positions are whole world units.
        Add(ValueType.PropPosX, (int)position.X * MessageUnits);
        Add(ValueType.PropPosY, 0);
        Add(ValueType.PropPosZ, (int)position.Y * MessageUnits);
        // Entries are appended, so an object with a "light_radius" has this 0 first and the given
        // value after it.
        Add(ValueType.PropLightRadius, 0);
        AddGiven("light_radius", ValueType.PropLightRadius, ValueType.PropRadius);
        AddGiven("light_intensity", ValueType.PropIntensity);
        AddGiven("light_falloff", ValueType.PropFalloff);
        AddGiven("light_color", ValueType.PropColour);
        // A rotation overrides the orientation chosen above. If "data" is present, it must be an
        // object: for other kinds, TryGetProperty throws, and ReadLocalPrefabData ends the import.
        if (placement.TryGetProperty("data", out var data) && data.TryGetProperty("rotation", out var rotation))
        {
            entity.Orientation = (int)UnitSkinBase.ORI_TYPE.Fence;
            Add(ValueType.PropRotation, WholeNumber(rotation));
            Add(ValueType.PropFaced, (int)FACEING_MODEL.FACING_MODEL_EIGHT);
        }
        return entity;

        void Add(ValueType type, int value) => UtilFunc.AddProperty(entity.Prop, type, value);

        // Copies a value into one or more properties, and adds nothing if the key is missing.
        void AddGiven(string key, params ReadOnlySpan<ValueType> types)
        {
            if (!placement.TryGetProperty(key, out var value))
                return;
            foreach (var type in types)
                Add(type, WholeNumber(value));
        }
    }

    /// <summary>The light of a lamp is a separate unit that the lamp owns.</summary>
    static Common_Creature MakeLampLight(uint lamp, uint id) => new()
    {
        Prefab = "lamp02_fx",
        UserObjId = id,
        Type = (int)UnitType.Effect,
        Prop = new Server_Prop { ObjId = id },
        Owner = (int)lamp,
    };

    /// <summary>
    /// A JSON null gives the default, too. A number or an object makes GetString throw, which ends
    /// the import.
    /// </summary>
    static string Text(JsonElement placement, string key, string defaultValue) =>
        placement.TryGetProperty(key, out var value) ? value.GetString() ?? defaultValue : defaultValue;

    /// <summary>
    /// Accepts 7 as well as "7", because ToString gives the same text for both. A fraction isn't
    /// rounded: 7.5 gives 0.
    /// </summary>
    static int WholeNumber(JsonElement value) =>
        int.TryParse(value.ToString(), NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : 0;

    /// <summary>Reads a number or a string with a number. Anything else is 0.</summary>
    static float Number(JsonElement value) =>
        float.TryParse(value.ToString(), NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : 0;
}
