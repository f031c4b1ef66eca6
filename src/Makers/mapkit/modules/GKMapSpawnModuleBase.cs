using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

public enum SpawnConstraint
{
    /// <summary>One each frame until there are enough.</summary>
    Count = 0,

    /// <summary>One each time the interval has passed, without end.</summary>
    Time = 1,

    /// <summary>As <see cref="Time"/>, until there are enough.</summary>
    TimeWithMaxCount = 2,
}

public sealed class SpawnObject
{
    /// <summary>Its share of 1.</summary>
    [ExportClient, ExportServer]
    public float probability;

    [ExportClient, ExportServer]
    public string objectName = "";
}

/// <summary>Lets things appear in a circle around it.</summary>
public abstract class GKMapSpawnModuleBase : SwitchedModule
{
    [ExportClient, ExportServer]
    public SpawnConstraint constraint;

    /// <summary>In seconds.</summary>
    [ExportClient, ExportServer]
    public int spawnInterval;

    [ExportClient, ExportServer]
    public int maxCount;

    [ExportClient, ExportServer]
    public SpawnObject[] spawnObjects = [];

    [ExportClient, ExportServer]
    public string shape = "Circle";

    /// <summary>The circle's radius.</summary>
    [ExportClient, ExportServer]
    public float size = 5;

    /// <summary>From so high above the module is looked for what things can stand on.</summary>
    const float Above = 1000;

    readonly List<GKMapResourceBase> resources = [];
    float curTime;

    /// <summary>How long it waits for the next thing, in seconds.</summary>
    protected virtual float Interval => spawnInterval;

    public override float Reach => size;

    public override string GetTypeName() => "Spawn";

    public override string GetDisplayName() => $"出生点_{id}";

    public override Dictionary<SearchType, List<string>> GetSearchTags() => WithTags(base.GetSearchTags(), SearchType.Type, "出生点", "spawn");

    /// <summary>Where the next thing appears, as seen from here: in the circle, more often near its middle.</summary>
    protected virtual Vector3 GetRandomPos()
    {
        var (sin, cos) = MathF.SinCos(Dice.Range(0, MathF.Tau));
        return new Vector3(cos, 0, sin) * Dice.Range(0, size);
    }

    /// <summary>Removes a spawned object. Another can then spawn in its place.</summary>
    public void Kill(GKMapResourceBase resource)
    {
        GKMapManager.Instance.ResourceManager.Kill(resource);
        resources.Remove(resource);
    }

    protected virtual GKMapResourceBase Spawn(string resourceKey) => GKMapResourceManager.GetResource<GKMapAnimResource>(resourceKey);

    /// <summary>Something has appeared here, and may be turned or stretched.</summary>
    protected virtual void DealTransform(Transform placement) { }

    protected override void ModuleStart() => curTime = 0;

    protected override void ModuleUpdate()
    {
        if (!isActive || constraint != SpawnConstraint.Time && resources.Count >= maxCount)
            return;
        if (constraint != SpawnConstraint.Count)
        {
            curTime += Clock.FrameTime;
            if (curTime < Interval)
                return;
            curTime = 0;
        }
        CreateResource();
    }

    protected override void ModuleDestroy()
    {
        while (resources.Count > 0)
            Kill(resources[^1]);
    }

    void CreateResource()
    {
        float drawn = Dice.Value;
        float sum = 0;
        var chosen = Array.Find(spawnObjects, one => (sum += one.probability) >= drawn) ?? spawnObjects.LastOrDefault();
        if (chosen is not { objectName.Length: > 0 })
            return; // Makers haven't said yet what appears.
        var resource = Spawn(chosen.objectName);
        resources.Add(resource);

        // They stand on whatever is there.
        var above = Transform.Position + GetRandomPos() + Vector3.UnitY * Above;
        var placement = resource.go!.Transform;
        placement.Position = GeometryHelper.GetProjectionPoint(above, -Vector3.UnitY, GKMapManager.Instance.TerrainLayerMask)
            + GKMapManager.Instance.Settings.GameObjectOffsetFromGround;
        DealTransform(placement);
    }
}
