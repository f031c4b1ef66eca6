using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>What makers look for a module by.</summary>
public enum SearchType
{
    All = 0,
    ID = 1,
    Type = 2,
    Tag = 3,
}

/// <summary>
/// Something that makers place on a map. It acts while the map is tried out and its room is shown; what goes wrong in one
/// doesn't disturb the others.
/// </summary>
public abstract class GKMapModuleBase : Component
{
    [ExportClient, ExportServer]
    public int id;

    /// <summary>A word for its kind.</summary>
    [ExportClient, ExportServer]
    public string type = "";

    /// <summary>By which saved maps find its class again.</summary>
    public string className = "";

    /// <summary>On the ground, as last saved.</summary>
    [Saved]
    internal Vector3 _position;

    /// <summary>0 on a map without rooms.</summary>
    [ExportClient, ExportServer]
    public int roomId;

    bool begun;

    /// <summary>Where it lies on the map, in the map's own units.</summary>
    [ExportClient, ExportServer]
    public Vector3 position
    {
        get
        {
            var settings = GKMapManager.Instance.Settings;
            float scale = (GKMapManager.Instance.CurMap?.mapConfig ?? settings.DefaultMapConfig).mapScale;
            var place = Transform.Position * scale - settings.GameObjectOffsetFromGround;
            return new Vector3(Round(place.X), Round(place.Y), Round(place.Z));

            float Round(float value) => (float)Math.Round((double)value, settings.PositionAccuracy);
        }
    }

    /// <summary>How far around it something happens, in world units.</summary>
    public virtual float Reach => 1;

    /// <summary>What it does about each event, by the names of its fields.</summary>
    public IEnumerable<(string Name, GKMapEventHandler Handler)> Handlers => GetType().GetFields()
        .Where(one => one.FieldType == typeof(GKMapEventHandler)).Select(one => (one.Name, (GKMapEventHandler)one.GetValue(this)!));

    public virtual string GetTypeName() => "Module";

    public virtual string GetDisplayName() => $"{type}_{id}";

    /// <summary>The words by which makers find it.</summary>
    public virtual Dictionary<SearchType, List<string>> GetSearchTags() => new()
    {
        [SearchType.ID] = [$"{id}"],
        [SearchType.Type] = [type],
        [SearchType.Tag] = [],
    };

    /// <summary>Puts its object where it was saved, a little above the ground. Its events are those of its id.</summary>
    public virtual void Validate()
    {
        Transform.LocalPosition = _position + GKMapManager.Instance.Settings.GameObjectOffsetFromGround;
        foreach (var (_, handler) in Handlers)
            handler.eventKey.moduleId = id;
    }

    /// <summary>Keeps the place of its object.</summary>
    public void ApplayData() => _position = Transform.LocalPosition - GKMapManager.Instance.Settings.GameObjectOffsetFromGround;

    /// <summary>Modules that it may refer to have got new ids.</summary>
    /// <param name="newIds">By the ids they had.</param>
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

    /// <summary>Each frame, from its start on.</summary>
    protected virtual void ModuleUpdate() { }

    protected virtual void ModuleDestroy() { }

    protected sealed override void OnFrame()
    {
        if (!EditorState.IsPlaying)
        {
            Finish();
            return;
        }
        if (!begun)
        {
            begun = true;
            ModuleStart();
        }
        ModuleUpdate();
    }

    protected sealed override void OnDisabled() => Finish();

    void Finish()
    {
        if (!begun)
            return;
        begun = false;
        ModuleDestroy();
    }
}
