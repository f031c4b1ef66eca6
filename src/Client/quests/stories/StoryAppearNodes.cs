using System.Numerics;
using Engine;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>
/// Creates a creature or a named point near a unit, or hides or shows a unit. Parameters: what to create, hide or show; the unit near
/// which to create it; the <see cref="Mode"/>; the direction from that unit.
/// </summary>
public sealed class StoryNodeAppear(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    /// <summary>The first parameter for creating a named point instead of a creature.</summary>
    const string VIRTUALPOINT = nameof(VIRTUALPOINT);

    /// <summary>The name of all these points in <see cref="StaticLayoutManager"/>.</summary>
    const string VirtualPoint = "virtualpoint";

    // Values of Mode.
    const int Hide = -1;
    const int Show = -2;

    /// <summary>The direction of creatures that jump out of the target.</summary>
    const int FromTarget = -1;

    /// <summary>How many cells are checked at most when looking for a free one.</summary>
    const int MaxCells = 1000;

    /// <summary>The unit that was created, hidden or shown.</summary>
    uint unitId;

    UnitBase? target;

    string VirtualPointID => $"story_pos_{storyID}";

    /// <summary>Hide, Show, or the distance from the target at which the unit is created.</summary>
    int Mode => Integer(Params[2]);

    bool Creates => Mode is not (Hide or Show);

    /// <summary>The unit's prefab. The row may have the creature's id instead.</summary>
    string Prefab => int.TryParse(Params[0], out _) ? Creature?.Prefab ?? "" : Params[0];

    Rescreature_appear? Creature => DBManager.Getinstance().GetRescreature_appear(Integer(Params[0]));

    public override void Destory()
    {
        if (unitId == 0 || Game.UnitManager.GetUnitByObjId(unitId) is not { } unit)
            return;
        if (!Creates)
            SetHidden(unit, hidden: Mode == Show); // as it was before
        else if (Params[0] == VIRTUALPOINT)
            Game.LevelManager?.StaticLayoutManager?.RemoveStaticConfig(VirtualPointID, VirtualPoint);
        else if (unit != Game.UnitManager.Self)
            Game.LevelManager?.RemoveUnitById(unitId);
    }

    protected override bool StartRequire()
    {
        target = GetUnitByPrefabName(Creates ? Params[1] : Prefab, hideExcept: Mode != Show);
        return target is { Alive: true };
    }

    protected override void StartAction()
    {
        base.StartAction();
        Change();
    }

    protected override void RevertOnGameServerReconnectSuccess()
    {
        if (StartRequire())
            Change();
    }

    /// <summary>Waits until the new unit is loaded.</summary>
    protected override bool EndRequire() =>
        !Creates || Game.UnitManager.GetUnitByObjId(unitId) is not { Skin.FirstLoadLock: true } || Params[0] == VIRTUALPOINT;

    void Change()
    {
        if (!Creates || Params[0] == playerName)
        {
            var unit = Creates ? Game.UnitManager.Self : target;
            if (unit is { Alive: true } && unit.Skin.Show == (Mode == Hide))
                unitId = IdOf(unit);
            SetHidden(unit!, Mode == Hide);
            return;
        }

        // After a reconnect, the earlier unit may still exist.
        Destory();
        unitId = UtilFunc.GetInstanceID();
        int direction = Integer(Params[3]);
        var from = target!.Skin!.Position;
        var position = FindPosition(from, Math.Abs(Mode), direction == FromTarget ? Dice.Range(2, 5) : direction);
        if (Params[0] == VIRTUALPOINT)
            Game.LevelManager?.StaticLayoutManager?.AddStaticConfig(CreateRecord(VIRTUALPOINT, position), VirtualPointID, VirtualPoint);
        else if (Creature is not { } creature || !CreateCreature(creature, position, direction == FromTarget ? from : null))
            unitId = 0;
    }

    static void SetHidden(UnitBase unit, bool hidden)
    {
        if (unit is not { Alive: true })
            return;
        unit.Data.Prop[ValueType.PropHide] = hidden ? 1 : 0;
        unit.Skin.Show = !hidden;
    }

    /// <param name="from">The position that it jumps from; null if it just appears.</param>
    bool CreateCreature(Rescreature_appear creature, Vector3 position, Vector3? from)
    {
        if (!DBManager.Getinstance().GetResanimAsset_defaultList().PrefabAnimAsset.TryGetValue(creature.Prefab, out var assets))
            return false;
        var record = CreateRecord(creature.Prefab, position);
        (record.Build, record.Bank) = (assets.Build, assets.Bank);
        record.Prop.PropertyInt.Add(Value(ValueType.PropSpeed, creature.Speed * 100));
        record.Prop.PropertyInt.Add(Value(ValueType.PropShadowsize, 200));
        var start = (from ?? Vector3.Zero) * 100;
        int drop = from == null ? LevelUnitManager.NoDrop : LevelUnitManager.DropFromPoint;
        if (Game.LevelManager?.CreateUnit(record, drop, start.X, start.Y, start.Z) != true
            || Game.UnitManager.GetUnitByObjId(unitId) is not { Alive: true } unit)
            return false;
        unit.Data.IsBoss = false;
        unit.Data.FACEING = creature.FaceNum == 6 ? FACEING_MODEL.FACING_MODEL_SIX : FACEING_MODEL.FACING_MODEL_FOUR;
        SetAppearance(unit.Skin.WexaAnimRender!, creature);
        Play(unit, creature.AnimDefault);
        StoryNodeAnim.FaceCamera(unit);
        return true;
    }

    static void SetAppearance(JAnimRender figure, Rescreature_appear creature)
    {
        foreach (string asset in List(creature.AddAssets))
            figure.AddAssets(asset);
        string[] symbols = List(creature.S1), builds = List(creature.S2), newSymbols = List(creature.S3);
        if (symbols.Length == builds.Length && builds.Length == newSymbols.Length)
        {
            for (int i = 0; i < symbols.Length; i++)
                figure.AddSymbolOverride(symbols[i], builds[i], newSymbols[i]);
        }
        foreach (string layer in List(creature.LayerHide))
            figure.AddHideLayers(layer);
        foreach (string build in List(creature.OverrideBuild))
            figure.AddOverrideBuild(build);
    }

    static string[] List(string text) => text.Split(',', StringSplitOptions.RemoveEmptyEntries);

    Common_Creature CreateRecord(string prefab, Vector3 position) => new()
    {
        UserObjId = unitId,
        Prefab = prefab,
        Prop = new Server_Prop
        {
            ObjId = unitId,
            PropertyInt =
            {
                Value(ValueType.PropPosX, (int)(position.X * 100)), Value(ValueType.PropPosY, 0), Value(ValueType.PropPosZ, (int)(position.Z * 100)),
            },
        },
    };

    static Property_Info_int Value(ValueType type, int value) => new() { Type = type, Value = value };

    /// <summary>
    /// The first position that is far enough away and reachable, searched in the given direction first. If that is too far, the farthest
    /// position found so far. If there is none, the start.
    /// </summary>
    static Vector3 FindPosition(Vector3 start, int distance, int direction)
    {
        if (distance == 0 || Game.LevelManager?.WorldMap is not { } map)
            return start;
        var (x, z) = direction switch
        {
            2 => (-1, 0),
            3 => (0, -1),
            4 => (1, 0),
            _ => (0, 1),
        };
        var visited = new HashSet<(int X, int Z)> { (0, 0) };
        var cells = new Queue<(int X, int Z)>(visited);
        for (int i = 0; i < MaxCells && cells.TryDequeue(out var cell); i++)
        {
            foreach (var (stepX, stepZ) in new[] { (x, z), (-z, x), (-x, -z), (z, -x) })
            {
                var next = (X: cell.X + stepX, Z: cell.Z + stepZ);
                var position = new Vector3(start.X + next.X, 0, start.Z + next.Z);
                if (!visited.Add(next) || !map.IsLand(position))
                    continue;
                if (next.X * next.X + next.Z * next.Z >= distance * distance)
                    return position;
                cells.Enqueue(next);
            }
        }
        return cells.TryDequeue(out var farthest) ? new Vector3(start.X + farthest.X, 0, start.Z + farthest.Z) : start;
    }
}

/// <summary>An actor plays an animation. Parameters: the actor, the animation, the seconds for which to repeat it (0: once).</summary>
public sealed class StoryNodeAnim(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    /// <summary>After this animation, the actor keeps its last pose.</summary>
    const string Landing = "astroport_in";

    UnitBase? actor;

    public override uint RoleID => IdOf(actor);

    protected override float maxKeepingTime => 30;

    float LoopTime => Decimal(Params[2]);

    public override void Destory()
    {
        if (actor is { Alive: true })
            PlayIdle(actor);
    }

    protected override bool StartRequire() =>
        (actor = GetUnitByPrefabName(Params[0])) is { Alive: true, Skin.FirstLoadLock: false };

    protected override void StartAction()
    {
        base.StartAction();
        Play(actor!, Params[1], loop: LoopTime > 0);
    }

    protected override bool EndRequire()
    {
        if (LoopTime > 0)
            return SecondsSinceStart >= LoopTime;
        return actor is not { Alive: true, Skin: { Show: true, WexaAnimRender: { } figure } }
            || figure.AnimationName != Params[1] || figure.mPlayComplete;
    }

    protected override void EndAction()
    {
        base.EndAction();
        if (Params[1] == Landing || actor is not { Alive: true })
            return;
        FaceCamera(actor);
        PlayIdle(actor);
    }

    /// <summary>Finds the actor again. It may be a new object, which must be idle after the story.</summary>
    protected override void RevertOnGameServerReconnectSuccess() => StartRequire();

    internal static void FaceCamera(UnitBase unit)
    {
        if (Game.LevelManager?.CameraCtrl?.CameraTransf is { } camera)
            unit.Face2TargetPos(unit.Skin!.Position - Vector3.Normalize(camera.Forward with { Y = 0 }));
    }
}

/// <summary>An actor carries another one until the story ends. Parameters: the carrier, the carried actor, the carrier's part.</summary>
public sealed class StoryNodeAttach(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    UnitBase? unitChild;
    UnitBase? unitParent;

    public override void Destory()
    {
        if (GetState() == StoryStateE.Enable || unitChild is not { Alive: true })
            return;
        unitChild.Skin.RemoveAttachSymbols();
        unitChild.Skin.Position = unitChild.Skin.Position with { Y = 0 };
        unitChild.Skin.Face2Camera();
    }

    protected override bool StartRequire()
    {
        (unitParent, unitChild) = (GetUnitByPrefabName(Params[0]), GetUnitByPrefabName(Params[1]));
        return unitParent is { Alive: true, Skin.FirstLoadLock: false } && unitChild is { Alive: true, Skin.FirstLoadLock: false };
    }

    protected override void StartAction()
    {
        base.StartAction();
        unitParent!.Skin!.AttachSymbols(unitChild!.Skin!, Params[2], Vector3.Zero);
    }

    protected override void RevertOnGameServerReconnectSuccess() => PendingAction();
}

/// <summary>Ends the whole story, even if other rows are still running.</summary>
public sealed class StoryForceStop(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    protected override bool EndRequire() => false;
}
