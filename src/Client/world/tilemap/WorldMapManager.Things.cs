/*
 * Fills the level's staticPrefabMap from a JSON file, so that things placed in advance have the
 * same kind of record as objects from the server. ReadLocalPrefabData empties the map and loads
 * the text, ImportJSONPrefab walks through the placements, and MakeThing turns each into a record.
 * The world grid must exist first, since its size gives the tile keys.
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
    /// <summary>Objects that the server doesn't know have numbers from here on.</summary>
    const uint FirstThing = 100000;

    const int Hundred = 100;
    const int FacedDown = 3;

    /// <summary>Reads what stands on the level's map from the beginning, in place of what the level had.</summary>
    public static void ReadLocalPrefabData(string? fileName)
    {
        var level = GameApp.Instance.LevelManager;
        // Cleared before the file is looked for, so a level without a file ends up with no things
        // instead of the previous ones.
        level?.staticPrefabMap?.Clear();
        if (string.IsNullOrEmpty(fileName) || RM.GetInstance().LoadResource<DataAsset>(fileName, 1) is not { } file)
            return;
        try
        {
            ImportJSONPrefab(file.Text);
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException)
        {
            // Things read before the error stay in the map.
            Log.Error($"What stands on the map isn't all there, {fileName} is wrong: {e.Message}");
        }
    }

    /// <summary>Makes a record of each thing, as the server would send it, and files it by its tile.</summary>
    public static void ImportJSONPrefab(string text)
    {
        // Without a level, a map of things or a grid, nothing is read and nothing is logged.
        if (GameApp.Instance.LevelManager is not { staticPrefabMap: { } things, WorldMap.WorldMapManager.worldGen: { } grid })
            return;
        using var document = JsonDocument.Parse(text);
        // Numbering restarts with each import, so importing twice without clearing the map repeats
        // numbers.
        uint id = FirstThing;
        foreach (var kind in document.RootElement.GetProperty("ents").EnumerateObject())
        {
            foreach (var placement in kind.Value.EnumerateArray())
            {
                var place = new Vector2(Number(placement.GetProperty("x")), Number(placement.GetProperty("z")));
                // Floor keeps tiles left of the origin apart: with a map width of 400, x = -0.5
                // gives -1 + 200 = 199, where a cast would give 200.
                var tile = new Vector2(
                    MathF.Floor(place.X / TileSize) + grid.MapWidth / 2, MathF.Floor(place.Y / TileSize) + grid.MapHeight / 2);
                if (!things.TryGetValue(tile, out var list))
                    things[tile] = list = [];
                list.Add(MakeThing(kind.Name, placement, place, id++));
                // The lamp has just used up a number, so id - 1 is the lamp. If it got 100000, its
                // light gets 100001 and the next thing 100002.
                if (kind.Name == "lamp02")
                    list.Add(MakeLampLight(id - 1, id++));
            }
        }
    }

    static Common_Creature MakeThing(string prefab, JsonElement placement, Vector2 place, uint id)
    {
        // A name with both words counts as a fence.
        bool fence = prefab.Contains("fence");
        bool wall = !fence && prefab.Contains("wall");
        var thing = new Common_Creature
        {
            Prefab = prefab,
            PhysicsRange = (int)(GameApp.Instance.Parts.FindColliderRadius(prefab) * Hundred),
            CollidesMask = MapColliders.COLLISION_CHARACTERS,
            CollidesType = MapColliders.COLLISION_OBSTACLES,
            Build = Text(placement, "build", ""),
            Bank = Text(placement, "bank", ""),
            Animname = Text(placement, "animname", "idle"),
            Orientation = fence ? 3 : wall ? 4 : 0,
            UserObjId = id,
            Prop = new Server_Prop { ObjId = id },
        };
        if (fence || wall)
            Add(ValueType.PropFaced, FacedDown);

        // Positions are whole units here: what comes after the point is lost.
        Add(ValueType.PropPosX, (int)place.X * Hundred);
        Add(ValueType.PropPosY, 0);
        // The vector's Y holds the file's z. The cast comes before the multiplication and cuts
        // towards zero, so -12.7 becomes -1200.
        Add(ValueType.PropPosZ, (int)place.Y * Hundred);
        Add(ValueType.PropLightRadius, 0);
        // One given radius fills two properties. Its PropLightRadius entry follows the 0 added
        // above and doesn't replace it.
        AddGiven("light_radius", ValueType.PropLightRadius, ValueType.PropRadius);
        AddGiven("light_intensity", ValueType.PropIntensity);
        AddGiven("light_falloff", ValueType.PropFalloff);
        AddGiven("light_color", ValueType.PropColour);
        if (placement.TryGetProperty("data", out var data) && data.TryGetProperty("rotation", out var rotation))
        {
            // A given rotation overrides the orientation chosen by name, so a wall changes from 4
            // to 3.
            thing.Orientation = 3;
            Add(ValueType.PropRotation, (int)Number(rotation));
            Add(ValueType.PropFaced, FacedDown);
        }
        return thing;

        void Add(ValueType type, int value) => thing.Prop.PropertyInt.Add(new Property_Info_int { Type = type, Value = value });

        void AddGiven(string key, params ReadOnlySpan<ValueType> types)
        {
            // A missing key adds no property at all, not a zero.
            if (!placement.TryGetProperty(key, out var value))
                return;
            foreach (var type in types)
                Add(type, value.GetInt32());
        }
    }

    /// <summary>The light of a lamp is an object of its own, which belongs to it.</summary>
    static Common_Creature MakeLampLight(uint lamp, uint id) => new()
    {
        Prefab = "lamp02_fx",
        UserObjId = id,
        Type = 5,
        Prop = new Server_Prop { ObjId = id },
        Owner = (int)lamp,
    };

    /// <summary>
    /// A missing key or a JSON null gives the fallback. A value of another kind, such as a number,
    /// throws and ends the import.
    /// </summary>
    static string Text(JsonElement placement, string key, string otherwise) =>
        placement.TryGetProperty(key, out var value) ? value.GetString() ?? otherwise : otherwise;

    /// <summary>A number, or a text of one; any other text is 0.</summary>
    static float Number(JsonElement value) =>
        float.TryParse(value.ToString(), NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : 0;
}
