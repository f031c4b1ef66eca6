/*
 * Defines the actions that a module's event can trigger. GKMapEventHandler creates the handlers
 * from saved data and, when its event is broadcast, calls Implement on each of them. The handlers
 * that switch modules hold only the target's id, so ReplaceModuleIdInProperties has to update it
 * when modules get new ids.
 */
using Engine;
using Game;

namespace GKMap;

/// <summary>An action that a module's event triggers.</summary>
public abstract class EventHandlerBase
{
    public string name = "";

    /// <summary>The key of the class in saved modules.</summary>
    public string className = "";

    /// <summary>The type's name in exports.</summary>
    [ExportClient, ExportServer]
    public string type = "";

    /// <summary>
    /// GetType returns the concrete subclass even in this base constructor, so className gets the
    /// key of the class that is being created.
    /// </summary>
    protected EventHandlerBase(string type) => (className, this.type) = (PluginClasses.KeyOf(GetType()), type);

    /// <summary>Performs the action.</summary>
    public abstract void Implement(EventKey eventKey);

    /// <inheritdoc cref="GKMapModuleBase.ReplaceModuleIdInProperties"/>
    public virtual void ReplaceModuleIdInProperties(IReadOnlyDictionary<int, int> newIds) { }
}

/// <summary>Switches another module on or off.</summary>
public abstract class SetActiveEventHandler<T>(string type) : EventHandlerBase(type) where T : SwitchedModule
{
    [ExportClient, ExportServer]
    public int aimModuleId;

    [ExportClient, ExportServer]
    public bool setActive;

    public override void Implement(EventKey eventKey)
    {
        // Looked up at each event, so the result depends on which modules exist then. A missing
        // target is skipped silently, while one of another class logs a warning.
        var target = GKMapManager.Instance.ModuleManager.GetModule(aimModuleId);
        if (target is T module)
            module.Switch(setActive);
        else if (target != null)
            Log.Warning($"{eventKey} can't switch {target.GetDisplayName()}: it isn't a {typeof(T).Name}");
    }

    /// <summary>
    /// An id without an entry stays as it is: with 3 → 8 in the dictionary, 3 becomes 8 and 5
    /// remains 5.
    /// </summary>
    public override void ReplaceModuleIdInProperties(IReadOnlyDictionary<int, int> newIds) =>
        aimModuleId = newIds.GetValueOrDefault(aimModuleId, aimModuleId);
}

[TypeTree("出生点/激活出生点", "Chinese"), TypeTree("Spawn/Activate Spawn", "English")]
[Description("激活/禁用某个出生点。", "Chinese"), Description("Activate or deactivate a spawn.", "English")]
public sealed class GKMapSetSpawnActiveEventHandler() : SetActiveEventHandler<GKMapSpawnModuleBase>("ActiveSpawn");

[TypeTree("触发器/激活触发器", "Chinese"), TypeTree("Trigger/Activate Trigger", "English")]
[Description("激活/禁用某个触发器。", "Chinese"), Description("Activate or deactivate a trigger.", "English")]
public sealed class GKMapSetTriggerActiveEventHandler() : SetActiveEventHandler<GKMapTriggerModuleBase>("ActiveTrigger");
