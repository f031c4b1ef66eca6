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

    readonly List<GKMapResourceBase> resources = [];
    float curTime;

    /// <summary>How long it waits for the next thing, in seconds.</summary>
    protected virtual float Interval => spawnInterval;

    public override float Reach => size;

    public override string GetTypeName() => "Spawn";

    public override string GetDisplayName() => $"出生点_{id}";

    public override Dictionary<SearchType, List<string>> GetSearchTags() => WithTags(base.GetSearchTags(), SearchType.Type, "出生点", "spawn");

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
        foreach (var resource in resources)
            GKMapManager.Instance.ResourceManager.Kill(resource);
        resources.Clear();
    }

    void CreateResource()
    {
        float drawn = Dice.Value;
        float sum = 0;
        var chosen = Array.Find(spawnObjects, one => (sum += one.probability) >= drawn) ?? spawnObjects.LastOrDefault();
        if (chosen is not { objectName.Length: > 0 })
            return; // Makers haven't said yet what appears.
        var resource = GKMapResourceManager.GetResource<GKMapAnimResource>(chosen.objectName);
        resources.Add(resource);

        // More of them near the middle. The ground is where the module lies.
        var (sin, cos) = MathF.SinCos(Dice.Range(0, MathF.Tau));
        var placement = resource.go!.Transform;
        placement.Position = Transform.Position + new Vector3(cos, 0, sin) * Dice.Range(0, size);
        DealTransform(placement);
    }
}
