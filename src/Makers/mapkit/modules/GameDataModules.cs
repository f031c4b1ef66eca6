/*
 * Describes spawn points purely as settings: the classes export fields to client and server but
 * contain no code that creates anything. GameDataModule adds tags to the on/off switch it
 * inherits, and the sealed classes add a type name and, where needed, names, items and event
 * handlers. Two of them also implement IMigrated: their Migrate methods rewrite the raw JSON of
 * older files into the form that the fields have now, so they must run before the fields are read
 * from it.
 */
using System.Text.Json.Nodes;
using Engine;
using Game;

namespace GKMap;

/// <summary>Marks a position for something that only servers can create.</summary>
public abstract class GameDataModule : SwitchedModule
{
    [ExportClient, ExportServer]
    public string MainTag = "";

    [ExportClient, ExportServer]
    public List<string> SubTag = [];
}

[TypeTree("出生点/NPC出生点", "Chinese"), TypeTree("Spawn/NPC Spawn", "English")]
[Description("一个包含NPC的圆形出生点模组。", "Chinese"), Description("A circle spawn module with a npc.", "English")]
[Icon("CampSpawn"), Prefab("CircleSpawn")]
public sealed class GKMapNPCSpawnModule : GameDataModule
{
    [ExportClient, ExportServer]
    public string NpcName = "";

    [ExportClient, ExportServer]
    public GKMapEventHandler onAsk = new();

    [ExportClient, ExportServer]
    public GKMapEventHandler onKilled = new();

    public override string GetTypeName() => "npcSpawn";
}

[TypeTree("出生点/商店出生点", "Chinese"), TypeTree("Spawn/Shop Spawn", "English")]
[Description("一个包含商店的圆形出生点模组。", "Chinese"), Description("A circle spawn module with a shop.", "English")]
[Icon("CampSpawn"), Prefab("CircleSpawn")]
public sealed class GKMapShopSpawnModule : GameDataModule, IMigrated
{
    [ExportClient, ExportServer]
    public string shopName = "";

    /// <summary>The chest with the goods.</summary>
    [ExportClient, ExportServer]
    public SelectableBoxItem shopItem = new();

    [ExportClient, ExportServer]
    public GKMapEventHandler onBuy = new();

    [ExportClient, ExportServer]
    public GKMapEventHandler onSell = new();

    public override string GetTypeName() => "shopSpawn";

    /// <summary>Older files contain only the chest's id.</summary>
    public void Migrate(JsonObject saved)
    {
        // Only a bare value matches. A missing entry is null and a newer one is a JsonObject, so
        // both stay unchanged, and a second call does nothing. For example, "shopItem": "a"
        // becomes "shopItem": {"id": "a"}. The clone is needed because a JsonNode can have only
        // one parent, and chest still belongs to saved.
        if (saved["shopItem"] is JsonValue chest)
            saved["shopItem"] = new JsonObject { ["id"] = chest.DeepClone() };
    }
}

/// <summary>
/// Adds no settings to the inherited ones. Only its type name and its attributes set it apart.
/// </summary>
[TypeTree("出生点/Spawn出生点", "Chinese"), TypeTree("Spawn/Spawn Spawn", "English")]
[Description("一个Spawner出生点模组。", "Chinese"), Description("A spawner spawn module.", "English")]
[Icon("BasicSpawn"), Prefab("CircleSpawn")]
public sealed class GKMapSpawnSpawnModule : GameDataModule
{
    public override string GetTypeName() => "SpawnerSpawn";
}

[TypeTree("出生点/宝箱出生点", "Chinese"), TypeTree("Spawn/Box Spawn", "English")]
[Description("一个宝箱出生点模组。", "Chinese"), Description("A basic circle spawn module.", "English")]
[Icon("BasicSpawn"), Prefab("CircleSpawn")]
public sealed class GKMapBoxSpawnModule : GameDataModule, IMigrated
{
    [ExportClient, ExportServer]
    public string Name = "";

    [ExportClient, ExportServer]
    public GKMapEventHandler onOpen = new();

    [ExportClient, ExportServer]
    public GKMapEventHandler onClose = new();

    /// <summary>The chests from which one is chosen.</summary>
    [ExportClient, ExportServer]
    public Selection boxItems = new(GKMapConfigData.BoxItem);

    public override string GetTypeName() => "chestspawn";

    /// <summary>Older files contain only a list of ids.</summary>
    public void Migrate(JsonObject saved)
    {
        // A newer file has an object here and not an array, so it is left alone.
        if (saved["boxItems"] is JsonArray chests)
        {
            // The ids must be JSON strings, because GetValues throws for other kinds of value,
            // such as numbers.
            var selection = new Selection(GKMapConfigData.BoxItem) { Ids = chests.GetValues<string>() };
            // Going through SavedObject.Write gives the entry the form in which a Selection is
            // saved, so this method needn't know its layout.
            saved["boxItems"] = JsonNode.Parse(SavedObject.Write(selection));
        }
    }
}
