using Engine;
using Game;

namespace GKMap;

/// <summary>Does one thing when an event comes.</summary>
public abstract class EventHandlerBase
{
    public string name = "";

    public abstract void Implement(EventKey eventKey);

    /// <inheritdoc cref="GKMapModuleBase.ReplaceModuleIdInProperties"/>
    public virtual void ReplaceModuleIdInProperties(IReadOnlyDictionary<int, int> newIds) { }
}

/// <summary>Switches another module on or off.</summary>
public abstract class SetActiveEventHandler<T> : EventHandlerBase where T : SwitchedModule
{
    [ExportClient, ExportServer]
    public int aimModuleId;

    [ExportClient, ExportServer]
    public bool setActive;

    public override void Implement(EventKey eventKey)
    {
        var aim = GKMapManager.Instance.ModuleManager.GetModule(aimModuleId);
        if (aim is T module)
            module.Switch(setActive);
        else if (aim != null)
            Log.Warning($"{eventKey} can't switch {aim.GetDisplayName()}: that is no {typeof(T).Name}");
    }

    public override void ReplaceModuleIdInProperties(IReadOnlyDictionary<int, int> newIds) =>
        aimModuleId = newIds.GetValueOrDefault(aimModuleId, aimModuleId);
}

public sealed class GKMapSetSpawnActiveEventHandler : SetActiveEventHandler<GKMapSpawnModuleBase>;

public sealed class GKMapSetTriggerActiveEventHandler : SetActiveEventHandler<GKMapTriggerModuleBase>;
