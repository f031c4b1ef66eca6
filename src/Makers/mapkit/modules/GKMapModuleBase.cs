using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>The categories of search words for modules.</summary>
public enum SearchType
{
    All = 0,
    ID = 1,
    Type = 2,
    Tag = 3,
}

/// <summary>
/// An object that authors place on a map. It is active during test runs, while its room is visible. Exceptions in one module
/// don't affect the others.
/// </summary>
public abstract class GKMapModuleBase : Component
{
    [ExportClient, ExportServer]
    public int id;

    /// <summary>The type's name in exports.</summary>
    [ExportClient, ExportServer]
    public string type = "";

    /// <summary>The key of the class in saved maps.</summary>
    public string className = "";

    /// <summary>The saved position on the ground.</summary>
    [Saved]
    internal Vector3 _position;

    /// <summary>0 on maps without rooms.</summary>
    [ExportClient, ExportServer]
    public int roomId;

    bool started;

    /// <summary>The position in map units.</summary>
    [ExportClient, ExportServer]
    public Vector3 position
    {
        get
        {
            var settings = GKMapManager.Instance.Settings;
            float scale = (GKMapManager.Instance.CurMap?.mapConfig ?? settings.DefaultMapConfig).mapScale;
            var position = Transform.Position * scale - settings.GameObjectOffsetFromGround;
            return new Vector3(Round(position.X), Round(position.Y), Round(position.Z));

            float Round(float value) => (float)Math.Round((double)value, settings.PositionAccuracy);
        }
    }

    /// <summary>The radius in which the module has an effect, in world units.</summary>
    public virtual float Radius => 1;

    /// <summary>The handlers of the module's events, with the names of their fields.</summary>
    public IEnumerable<(string Name, GKMapEventHandler Handler)> Handlers => GetType().GetFields()
        .Where(member => member.FieldType == typeof(GKMapEventHandler))
        .Select(member => (member.Name, (GKMapEventHandler)member.GetValue(this)!));

    public virtual string GetTypeName() => "Module";

    public virtual string GetDisplayName() => $"{type}_{id}";

    /// <summary>The words by which authors can find the module.</summary>
    public virtual Dictionary<SearchType, List<string>> GetSearchTags() => new()
    {
        [SearchType.ID] = [$"{id}"],
        [SearchType.Type] = [type],
        [SearchType.Tag] = [],
    };

    /// <summary>Moves the object to its saved position, slightly above the ground, and updates the ids in its events.</summary>
    public virtual void Validate()
    {
        Transform.LocalPosition = _position + GKMapManager.Instance.Settings.GameObjectOffsetFromGround;
        foreach (var (_, handler) in Handlers)
            handler.eventKey.moduleId = id;
    }

    /// <summary>Saves the object's position.</summary>
    public void ApplayData() => _position = Transform.LocalPosition - GKMapManager.Instance.Settings.GameObjectOffsetFromGround;

    /// <summary>Updates references to modules whose ids have changed.</summary>
    /// <param name="newIds">The new ids by the old ones.</param>
    public void ReplaceModuleIdInProperties(IReadOnlyDictionary<int, int> newIds)
    {
        foreach (var (_, handler) in Handlers)
            handler.ReplaceModuleIdInProperties(newIds);
    }

    protected static Dictionary<SearchType, List<string>> WithTags(
        Dictionary<SearchType, List<string>> tags, SearchType kind, params ReadOnlySpan<string> more)
    {
        tags[kind].AddRange(more);
        return tags;
    }

    protected virtual void ModuleStart() { }

    /// <summary>Called each frame after <see cref="ModuleStart"/>.</summary>
    protected virtual void ModuleUpdate() { }

    protected virtual void ModuleDestroy() { }

    protected sealed override void OnFrame()
    {
        if (!EditorState.IsPlaying)
        {
            Stop();
            return;
        }
        if (!started)
        {
            started = true;
            ModuleStart();
        }
        ModuleUpdate();
    }

    protected sealed override void OnDisabled() => Stop();

    void Stop()
    {
        if (!started)
            return;
        started = false;
        ModuleDestroy();
    }
}
