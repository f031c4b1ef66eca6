/*
 * Watches the objects of a test run and broadcasts an event when one crosses the border of an
 * area. The base class does the work in ModuleUpdate: it asks IsInTrigger about each living object
 * that passes the key filter, compares the answer with stayRes and broadcasts only on a change.
 * Subclasses supply the shape of the area. ModuleStart empties stayRes and starts the two
 * handlers, and ModuleDestroy ends them.
 */
using System.Numerics;
using Game;

namespace GKMap;

/// <summary>Raises events when objects enter or leave an area.</summary>
public abstract class GKMapTriggerModuleBase : SwitchedModule
{
    public const string ENTER_EVENT_TYPE = "TriggerEnter";
    public const string EXIT_EVENT_TYPE = "TriggerExit";

    /// <summary>The keys of the objects to watch. Empty for all.</summary>
    [ExportClient, ExportServer]
    public string[] aimResourceKey = [];

    [ExportClient, ExportServer]
    public GKMapEventHandler enterTriggerHandler = new();

    [ExportClient, ExportServer]
    public GKMapEventHandler exitTriggerHandler = new();

    [ExportClient, ExportServer]
    public string shape = "Circle";

    /// <summary>The radius of the circle.</summary>
    [ExportClient, ExportServer]
    public float size = 5;

    /// <summary>The objects inside. Those that were killed stay in the list, because they haven't left.</summary>
    readonly List<GKMapResourceBase> stayRes = [];

    public override float Radius => size;

    public override string GetTypeName() => "Trigger";

    public override string GetDisplayName() => $"触发器_{id}";

    public override Dictionary<SearchType, List<string>> GetSearchTags() =>
        WithTags(base.GetSearchTags(), SearchType.Type, "触发器", "trigger");

    public override void Validate()
    {
        base.Validate();
        // Overwrites the event types, so that the handlers listen for the same types that
        // ModuleUpdate broadcasts.
        enterTriggerHandler.eventKey.eventType = ENTER_EVENT_TYPE;
        exitTriggerHandler.eventKey.eventType = EXIT_EVENT_TYPE;
    }

    protected abstract bool IsInTrigger(Vector3 position);

    protected override void ModuleStart()
    {
        // Nothing counts as inside at first, so an object that already stands in the area raises
        // an enter event in the first update.
        stayRes.Clear();
        enterTriggerHandler.Start();
        exitTriggerHandler.Start();
    }

    protected override void ModuleUpdate()
    {
        // While the module is off, stayRes doesn't change. An object that leaves meanwhile raises
        // its exit event in the first update after the module is on again.
        if (!isActive)
            return;
        var all = GKMapManager.Instance.ResourceManager.resources;

        // Event handlers can add objects at the end of the list.
        for (int i = 0; i < all.Count; i++)
        {
            var resource = all[i];
            if (resource.go is not { Alive: true } || aimResourceKey.Length > 0 && !aimResourceKey.Contains(resource.resourceKey))
                continue;
            bool inside = IsInTrigger(resource.go.Transform.Position);
            // Equal answers mean that no border was crossed: still inside or still outside.
            if (inside == stayRes.Contains(resource))
                continue;
            if (inside)
                stayRes.Add(resource);
            else
                stayRes.Remove(resource);
            EventCenter.Broadcast(new EventKey(inside ? ENTER_EVENT_TYPE : EXIT_EVENT_TYPE, id));
        }
    }

    protected override void ModuleDestroy()
    {
        enterTriggerHandler.Destroy();
        exitTriggerHandler.Destroy();
    }
}

[TypeTree("触发器/基础触发器", "Chinese"), TypeTree("Trigger/Basic Trigger", "English")]
[Description("一个基础的圆形触发器模组。", "Chinese"), Description("A basic circle trigger module.", "English")]
[Icon("ZoneTrigger"), Prefab("CircleTrigger")]
public sealed class GKMapBasicTriggerModule : GKMapTriggerModuleBase
{
    /// <summary>
    /// The border counts as inside, and height matters. With size 5, an offset of (3, 0, 4) is
    /// inside at distance 5, but (3, 1, 4) is outside at about 5.1.
    /// </summary>
    protected override bool IsInTrigger(Vector3 position) => Vector3.Distance(position, Transform.Position) <= size;
}
