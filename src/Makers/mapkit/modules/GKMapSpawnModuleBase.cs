using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

public enum SpawnConstraint
{
    /// <summary>Spawns one object per frame until the maximum is reached.</summary>
    Count = 0,

    /// <summary>Spawns one object per interval, without a maximum.</summary>
    Time = 1,

    /// <summary>Spawns one object per interval until the maximum is reached.</summary>
    TimeWithMaxCount = 2,
}

public sealed class SpawnObject
{
    /// <summary>From 0 to 1. The probabilities of all objects should add up to 1.</summary>
    [ExportClient, ExportServer]
    public float probability;

    [ExportClient, ExportServer]
    public string objectName = "";
}

/// <summary>Spawns objects in a circle.</summary>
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

    /// <summary>The radius of the circle.</summary>
    [ExportClient, ExportServer]
    public float size = 5;

    /// <summary>The height from which the ground below a new object is searched.</summary>
    const float SearchHeight = 1000;

    readonly List<GKMapResourceBase> resources = [];
    float curTime;

    /// <summary>The time until the next object spawns, in seconds.</summary>
    protected virtual float Interval => spawnInterval;

    public override float Radius => size;

    public override string GetTypeName() => "Spawn";

    public override string GetDisplayName() => $"出生点_{id}";

    public override Dictionary<SearchType, List<string>> GetSearchTags() => WithTags(base.GetSearchTags(), SearchType.Type, "出生点", "spawn");

    /// <summary>Returns a random offset in the circle. Offsets near the centre are more likely.</summary>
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

    /// <summary>Changes the rotation or scale of a new object.</summary>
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
        var chosen = Array.Find(spawnObjects, candidate => (sum += candidate.probability) >= drawn) ?? spawnObjects.LastOrDefault();
        if (chosen is not { objectName.Length: > 0 })
            return; // The author has not chosen an object yet.
        var resource = Spawn(chosen.objectName);
        resource.ResourceStart();
        resources.Add(resource);

        // Put it on top of whatever is there.
        var start = Transform.Position + GetRandomPos() + Vector3.UnitY * SearchHeight;
        var placement = resource.go!.Transform;
        placement.Position = GeometryHelper.GetProjectionPoint(start, -Vector3.UnitY, GKMapManager.Instance.TerrainLayerMask)
            + GKMapManager.Instance.Settings.GameObjectOffsetFromGround;
        DealTransform(placement);
    }
}
