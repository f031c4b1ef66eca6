using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>The look of a lightning template.</summary>
public sealed class UVChainLightning : Component
{
    /// <summary>Segments are divided until their displacement is less than this.</summary>
    public float detail { get; set; } = 1;

    /// <summary>How far the middle may deviate from the straight line.</summary>
    public float displacement { get; set; } = 15;

    /// <summary>The height above the connected units' feet.</summary>
    public float yOffset { get; set; }

    /// <summary>For scripts. The game draws all lightning at the same rate.</summary>
    public float RefreshInterval { get; set; } = 0.2f;

    /// <summary>The renderer that draws the lightning. By default, the one on the same object.</summary>
    public LineRenderer? lineRender
    {
        get => field ?? Object.Get<LineRenderer>();
        set;
    }
}

/// <summary>Flickering lightning that connects units.</summary>
[ForScripts]
public sealed class EffectChainLighting : EffectBase
{
    const float RefreshInterval = 0.2f;

    /// <summary>Each halving doubles the number of segments.</summary>
    const int MaxHalvings = 8;

    readonly List<UnitBase> targets = [];
    readonly List<uint> targetIds = [];
    UVChainLightning? look;
    float sinceRefresh;

    public void AddTarget(uint objId)
    {
        if (GameApp.Instance.UnitManager.GetUnitByObjId(objId) is not { Alive: true } unit)
            return;
        targets.Add(unit);
        targetIds.Add(objId);
    }

    /// <summary>Whether the lightning connects all these units.</summary>
    public bool ContainsTarget(IEnumerable<uint> objIds) => objIds.All(targetIds.Contains);

    public override void Start() => Load();

    public override void Update()
    {
        if (targets.Count < 2 || LifeTime >= 0 && Age >= LifeTime || targets.Exists(static unit => !unit.Alive) || look == null)
        {
            Destroy();
            return;
        }
        sinceRefresh += Clock.FrameTime;
        if (sinceRefresh <= RefreshInterval)
            return;
        sinceRefresh = 0;
        Draw(look);
    }

    /// <summary>Ends at once, without fading.</summary>
    public override void Destroy()
    {
        look?.lineRender?.Points.Clear();
        if (!poolDestroyed)
            DelayRemoveEffectObj();
    }

    protected override void InitObj(SceneObject loaded)
    {
        look = loaded.GetInChildren<UVChainLightning>();
        if (look is { } found)
            Draw(found);
    }

    /// <summary>Does nothing: the points are in world coordinates.</summary>
    protected override void SyncTransformInfo() { }

    void Draw(UVChainLightning look)
    {
        if (look.lineRender?.Points is not { } points)
            return;
        points.Clear();
        var above = new Vector3(0, look.yOffset, 0);
        for (int i = 1; i < targets.Count; i++)
            CollectLinPos(targets[i - 1].Skin!.Position + above, targets[i].Skin!.Position + above, look.displacement, MaxHalvings);
        if (targets.Count > 0)
            points.Add(targets[^1].Skin!.Position + above);

        // Halves the line again and again, and moves each new point aside.
        void CollectLinPos(Vector3 start, Vector3 end, float aside, int halvings)
        {
            if (aside < look.detail || halvings == 0)
            {
                points.Add(start);
                return;
            }
            var middle = (start + end) / 2 + new Vector3(Dice.Value - 0.5f, Dice.Value - 0.5f, Dice.Value - 0.5f) * aside;
            CollectLinPos(start, middle, aside / 2, halvings - 1);
            CollectLinPos(middle, end, aside / 2, halvings - 1);
        }
    }
}
