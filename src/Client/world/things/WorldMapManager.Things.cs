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

    static readonly string[] vines = ["vine_02", "vine_04"];

    /// <summary>Reads what stands on the level's map from the beginning, in place of what the level had.</summary>
    /// <param name="fileName">Without one, a personal world has its own.</param>
    public static void ReadLocalPrefabData(string? fileName)
    {
        var data = GameApp.Instance.GameData;
        if (fileName is null or "" or LevelData.NoThings && data.CurLevelData.CurPlayModel == WorldType.WorldPersonal)
            fileName = data.StaticPrefabsData.personalMapFile.GetValueOrDefault(data.CurLevelData.personalWorldID)?[1];
        GameApp.Instance.LevelManager?.ClearStaticPrefabs();
        if (string.IsNullOrEmpty(fileName) || RM.GetInstance().LoadResource<DataAsset>(fileName, 1) is not { } file)
            return;
        try
        {
            ImportJSONPrefab(file.Text);
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException)
        {
            Log.Error($"What stands on the map isn't all there, {fileName} is wrong: {e.Message}");
        }
    }

    /// <summary>Makes a record of each thing, as the server would send it, and files it by its tile.</summary>
    public static void ImportJSONPrefab(string text)
    {
        var level = GameApp.Instance.LevelManager;
        if (level is not { staticPrefabMap: { } things, WorldMap.WorldMapManager.worldGen: { } grid })
            return;
        using var document = JsonDocument.Parse(text);
        uint id = FirstThing;
        foreach (var kind in document.RootElement.GetProperty("ents").EnumerateObject())
        {
            foreach (var placement in kind.Value.EnumerateArray())
            {
                if (!placement.TryGetProperty("x", out var x) || !placement.TryGetProperty("z", out var z))
                {
                    Log.Error($"One \"{kind.Name}\" of the map has no place, so it isn't there");
                    continue;
                }
                var place = new Vector2(Number(x), Number(z));
                var thing = MakeThing(kind.Name, placement, place, id++);
                if (Text(placement, "type", "") == "NPC")
                {
                    level.StaticLayoutManager?.AddOfMap(
                        thing, Text(placement, "npc_id", "invalid_id"), Text(placement, "npc_name", "invalid_name"));
                    continue;
                }
                if (vines.Contains(kind.Name))
                {
                    AddVine(level, thing);
                    continue;
                }
                var tile = new Vector2(
                    MathF.Floor(place.X / TileSize) + grid.MapWidth / 2, MathF.Floor(place.Y / TileSize) + grid.MapHeight / 2);
                if (!things.TryGetValue(tile, out var list))
                    things[tile] = list = [];
                list.Add(thing);
                if (kind.Name == "lamp02")
                    list.Add(MakeLampLight(id - 1, id++));
            }
        }
    }

    /// <summary>Only homes have them, and scripts decide what becomes of them there.</summary>
    static void AddVine(ILevelManager level, Common_Creature vine)
    {
        vine.AnimScaleX = vine.AnimScaleY = Dice.Range(0.6f, 1.5f);
        if (level.LevelType == LevelTypeE.home)
            HomeCirrusManager.Instance.CirrusAppear(vine);
    }

    static Common_Creature MakeThing(string prefab, JsonElement placement, Vector2 place, uint id)
    {
        bool fence = prefab.Contains("fence");
        bool wall = !fence && prefab.Contains("wall");
        var thing = new Common_Creature
        {
            Prefab = prefab,
            PhysicsRange = (int)(GameApp.Instance.GameData.StaticPrefabsData.colliderRadius.GetValueOrDefault(prefab) * Hundred),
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
            Add(ValueType.PropFaced, FacedDown);

        // Positions are whole units here: what comes after the point is lost.
        Add(ValueType.PropPosX, (int)place.X * Hundred);
        Add(ValueType.PropPosY, 0);
        Add(ValueType.PropPosZ, (int)place.Y * Hundred);
        Add(ValueType.PropLightRadius, 0);
        AddGiven("light_radius", ValueType.PropLightRadius, ValueType.PropRadius);
        AddGiven("light_intensity", ValueType.PropIntensity);
        AddGiven("light_falloff", ValueType.PropFalloff);
        AddGiven("light_color", ValueType.PropColour);
        if (placement.TryGetProperty("data", out var data) && data.TryGetProperty("rotation", out var rotation))
        {
            thing.Orientation = (int)UnitSkinBase.ORI_TYPE.Fence;
            Add(ValueType.PropRotation, Whole(rotation));
            Add(ValueType.PropFaced, FacedDown);
        }
        return thing;

        void Add(ValueType type, int value) => thing.Prop.PropertyInt.Add(new Property_Info_int { Type = type, Value = value });

        void AddGiven(string key, params ReadOnlySpan<ValueType> types)
        {
            if (!placement.TryGetProperty(key, out var value))
                return;
            foreach (var type in types)
                Add(type, Whole(value));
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

    static string Text(JsonElement placement, string key, string otherwise) =>
        placement.TryGetProperty(key, out var value) ? value.GetString() ?? otherwise : otherwise;

    static int Whole(JsonElement value) =>
        int.TryParse(value.ToString(), NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : 0;

    /// <summary>A number, or a text of one; any other text is 0.</summary>
    static float Number(JsonElement value) =>
        float.TryParse(value.ToString(), NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : 0;
}
