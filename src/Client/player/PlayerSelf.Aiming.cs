using System.Numerics;
using Engine;
using Engine.Scenes;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>
/// The skill stick: a press marks the targets, moving the stick aims, and releasing it casts. The server decides what the skill does.
/// </summary>
public partial class PlayerSelf
{
    // What a skill hits: the units in an area, a unit that was found nearby before, or the locked unit.
    const int Circle = 1;
    const int Line = 2;
    const int FoundBefore = 4;
    const int OnLocked = 5;
    const int Rectangle = 6;

    /// <summary>"It's too dark. I need a light."</summary>
    internal const int TooDark = 5242002;

    /// <summary>Skills also hit the obstacle that stops them, so they reach this much farther.</summary>
    const float BehindStop = 2;

    readonly Client_Player_Attack_Req attackRequest = new();
    readonly List<uint> targets = [];

    /// <summary>The marked targets of the aimed skill.</summary>
    public List<UnitBase> SkillSelectTargets { get; set; } = [];

    /// <summary>Where the player has begun the latest slow skill, and when it ends.</summary>
    (Vector3 Position, double End) slowCast;

    /// <summary>The last state of the stick; -1 if no skill is aimed.</summary>
    int releaseState = -1;

    /// <summary>The aimed skill.</summary>
    public Resskill? CurrentSkill { get; set; }

    /// <summary>The target position. For circles and rectangles, it is relative to the player until the skill is cast.</summary>
    public Vector3 SKillTargetPos { get; private set; }

    /// <summary>While a skill is aimed, its direction in degrees clockwise from north.</summary>
    public float SkillAngle { get; private set; }

    /// <summary>The marker on the ground.</summary>
    public EffectBase? SkillDirectionEffect { get; set; }

    public bool SkillEffectCreated { get; private set; }

    /// <summary>The player is casting a slow skill. Moving interrupts it.</summary>
    internal bool IsCasting => Clock.RealTime < slowCast.End && Skin?.Position == slowCast.Position;

    /// <summary>The target if the player doesn't aim: the locked unit, or the target of the attack button.</summary>
    static UnitBase? LikelyTarget => GameApp.Instance.InteractionManager.Locked is { Alive: true } locked
        ? locked
        : GameApp.Instance.InteractionManager.Find(InteractionManager.AttackButton)?.LockUnit is { Alive: true } enemy ? enemy : null;

    public void OnRecvRightSkillStick(GEvent e)
    {
        if (e.Data is not ClientLua_JoystickRight stick || !Alive)
            return;
        releaseState = stick.ReleaseState;
        CurrentSkill = GetSkillFromContrainer(stick.SkillID);
        if (CurrentSkill is not { } skill)
            return;
        if (releaseState != ClientLua_JoystickRight.Cancelled)
            CreateSkillEffect(skill);
        if (releaseState == ClientLua_JoystickRight.Aiming)
        {
            if (skill.DirectionEffect != 0 && stick.Direction != Vector3.Zero)
                Aim(skill, OnGround(stick.Direction) * skill.DirectionRadius);
            CalculateSkillRange();
            return;
        }
        if (releaseState == ClientLua_JoystickRight.Cast)
            Cast(skill);
        RemoveSkillEffectOrCurrentSkill();
    }

    /// <summary>The stick direction that aims at a point of the screen.</summary>
    /// <param name="range">The distance that a fully moved stick aims at.</param>
    public Vector3 StickToward(Vector2 screenPos, float range)
    {
        if (!Alive || GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf is not { } camera)
            return Vector3.Zero;
        var offset = (WorldMapManager.ScreenToWorldPos(screenPos) - Skin.Position) with { Y = 0 } / Math.Max(range, 1);
        offset /= Math.Max(offset.Length(), 1);
        return new Vector3(
            Vector3.Dot(offset, (camera.Right with { Y = 0 }).Normalized()), 0,
            Vector3.Dot(offset, (camera.Forward with { Y = 0 }).Normalized()));
    }

    /// <summary>Marks the units that the skill would hit now.</summary>
    /// <returns>Their ids.</returns>
    public List<uint> CalculateSkillRange()
    {
        targets.Clear();
        if (CurrentSkill is not { } skill || !Alive)
            return targets;
        var units = GameApp.Instance.UnitManager;
        var position = Skin.Position;
        if (SkillDirectionEffect != null && skill.AOEtype != Line)
            SkillDirectionEffect.Position = position + SKillTargetPos;
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(SkillAngle));
        var direction = new Vector3(sin, 0, cos);
        switch (skill.AOEtype)
        {
            case Circle:
                TerrianCheckEffect(skill, position + SKillTargetPos);
                DiffTargets(skill, units.GetUnitListCircleRange(position + SKillTargetPos, skill.AOEhitrange));
                break;
            case Rectangle:
                TerrianCheckEffect(skill, position + SKillTargetPos);
                DiffTargets(skill, units.GetUnitListRectRange(position + SKillTargetPos, direction, skill.SkillRect.Y, skill.SkillRect.X));
                break;
            case Line:
                float stop = AimUntilObstacle(skill, direction);
                float length = Math.Min(stop + BehindStop, Math.Max(stop, skill.DirectionRadius));
                TerrianCheckEffect(skill, SKillTargetPos);
                DiffTargets(skill, units.GetUnitListRectRange(position, direction, length, skill.AOEhitrange));
                break;
        }
        return targets;
    }

    /// <summary>Ends the aiming.</summary>
    public void RemoveSkillEffectOrCurrentSkill()
    {
        if (CurrentSkill is not { } skill)
            return;
        (releaseState, SkillEffectCreated, CurrentSkill) = (-1, false, null);
        foreach (var unit in SkillSelectTargets)
            unit.UpdateSkillSelect(displayEffectID: -1, hightlightModel: false);
        SkillSelectTargets = [];
        if (SkillDirectionEffect == null || Data == null)
            return;
        GameApp.Instance.EffectManager.StopEffectByIdDelayFrame(this, skill.DirectionEffect, frames: 1);
        SkillDirectionEffect = null;
        SkillAngle = ConvertDiretionClientFace2Server(Skin?.FaceDirection ?? ActorFaceEnum.FACING_DOWN);
    }

    public void SendSkillReq(int status, List<uint> targets, Vector3 pos, float direction, int skill_id, int attackType)
    {
        State.CurActorState?.OnBInMove(bInMove: false);
        TimeOutOperationLock = TIMEOUT_OPEARATION_LOCK_INTERVAL;
        StandToAct();
        attackRequest.TargetObjIds.Clear();
        foreach (uint target in targets)
            attackRequest.TargetObjIds.Add((int)target);
        (attackRequest.AttackState, attackRequest.AttackType, attackRequest.Direction, attackRequest.Skillid) =
            (status, attackType, (int)direction, skill_id);
        attackRequest.Pos = pos == Vector3.Zero ? null : DInteractionUtil.Hundredths(pos);
        GNetUtil.SendNetMessage(attackRequest, GGameTcpConnect.Name);
    }

    /// <summary>Converts a stick direction to one in the world. It depends on the camera.</summary>
    static Vector3 OnGround(Vector3 stick) => GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf is { } camera
        ? (camera.Forward with { Y = 0 }).Normalized() * stick.Z + (camera.Right with { Y = 0 }).Normalized() * stick.X
        : stick;

    /// <summary>At first, the skill is aimed at the likely target, or straight ahead.</summary>
    void CreateSkillEffect(Resskill skill)
    {
        if (SkillEffectCreated)
            return;
        (SkillEffectCreated, SKillTargetPos) = (true, Vector3.Zero);
        if (skill.DirectionEffect == 0)
            return;
        SkillDirectionEffect = GameApp.Instance.EffectManager.CreateEffectById(this, skill.DirectionEffect, Vector3.Zero);
        if (SkillDirectionEffect is { EffectGameObjectRoot: { } marker } effect)
            ScaleMarker(effect, marker, skill);
        var direction = LikelyTarget?.Skin is { } enemy
            ? enemy.Position - Skin!.Position
            : OnGround(ActorFaceEnum2JoystickerDir(Skin!.FaceDirection)) * skill.DirectionRadius;

        // A rectangle that starts at the enemy would miss it.
        Aim(skill, skill.AOEtype == Rectangle ? direction.Normalized() * skill.DirectionRadius : direction);
    }

    /// <summary>Scales the marker to the area of the skill.</summary>
    static void ScaleMarker(EffectBase effect, SceneObject marker, Resskill skill)
    {
        // The radius of the markers in their templates.
        const float Radius = 5;
        if (skill.AOEtype is Circle or Rectangle)
            effect.SetScale(new Vector3(skill.AOEhitrange / Radius));
        if (skill.AOEtype == Rectangle && marker.GetInChildren<SpriteRenderer>() is { } rectangle)
            rectangle.Size = skill.SkillRect;
        if (skill.AOEtype != Line)
            return;
        marker.Get<IndicationScaleCtrl>()?.SetScale(skill.DirectionRadius);
        foreach (var part in marker.Transform.Children)
            part.Object.Get<IndicationScaleCtrl>()?.SetScale(skill.DirectionRadius);
    }

    /// <param name="direction">From the player to the target.</param>
    void Aim(Resskill skill, Vector3 direction)
    {
        direction.Y = 0;
        switch (skill.AOEtype)
        {
            case Circle or Rectangle:
                SKillTargetPos = direction;
                break;
            case Line:
                SKillTargetPos = Skin!.Position + direction.Normalized() * skill.DirectionRadius;
                break;
            default:
                return;
        }
        if (skill.AOEtype != Circle)
            SkillAngle = float.RadiansToDegrees(MathF.Atan2(direction.X, direction.Z));
        if (SkillDirectionEffect != null && skill.AOEtype != Circle)
            SkillDirectionEffect.AulerAngles = new Vector3(0, SkillAngle, 0);
    }

    void Cast(Resskill skill)
    {
        if (skill.DarkEnable == 0 && !InteractionHelper.CheckInLightArea(this))
        {
            ShowTalk_ntf(TooDark);
            return;
        }
        ChooseTargets(skill);
        if (SKillTargetPos != Vector3.Zero && SKillTargetPos != Skin!.Position)
            Face2TargetPos(SKillTargetPos);
        if (skill.TerrianCheck != 0 && !IsLand(SKillTargetPos))
        {
            ShowTalk_ntf(skill.TerrianCheck);
            return;
        }
        if (targets.Count == 0 && skill.NeedTarget != 0)
        {
            ShowTalk_ntf(skill.NeedTarget);
            return;
        }
        if (skill.Spelltime != 0)
        {
            LetGoOfStick(); // Walking on would interrupt the skill.
            if (!IsCasting)
                slowCast = (Skin!.Position, Clock.RealTime + skill.Spelltime);
        }
        SendSkillReq(status: 0, targets, SKillTargetPos, SkillAngle, skill.ID, attackType: 1);
        if (skill.Spelltime != 0)
            GameEvents.SetProgressBarTime.Raise();
        else
            GameEvents.SetSkillButtonDisable.Raise(skill.ID);
    }

    /// <summary>Collects the targets, and converts the aim to world coordinates.</summary>
    void ChooseTargets(Resskill skill)
    {
        var position = Skin!.Position;
        CalculateSkillRange();
        switch (skill.AOEtype)
        {
            case Circle or Rectangle:
                SKillTargetPos += position;
                break;
            case Line:
                SkillAngle = GetAngleToPoint(position, SKillTargetPos);
                break;
            case FoundBefore:
                AimAt(GameApp.Instance.UnitManager.GetUnitByObjId((uint)skill.SkillTarget));
                break;
            case OnLocked:
                AimAt(LikelyTarget);
                break;
        }

        void AimAt(UnitBase? unit)
        {
            if (unit is not { Alive: true })
                return;
            SKillTargetPos = unit.Skin.Position;
            SkillAngle = GetAngleToPoint(position, SKillTargetPos);
            targets.Add(unit.Data.UserObjId);
        }
    }

    /// <summary>Aims at the point where an obstacle stops the skill, or at its full range. Returns the distance of that point.</summary>
    float AimUntilObstacle(Resskill skill, Vector3 direction)
    {
        const float Step = 0.1f;
        var finder = GameApp.Instance.LevelManager?.WorldMap?.WorldMapManager.pathFinding;
        SKillTargetPos = finder?.GetStopPoint(this, direction, skill.DirectionRadius, Step) ?? Skin!.Position + direction * skill.DirectionRadius;
        return Vector3.Distance(SKillTargetPos, Skin!.Position);
    }

    /// <summary>Chooses the valid targets, and marks them instead of the previous ones.</summary>
    void DiffTargets(Resskill skill, List<UnitBase> units)
    {
        const int IfNoOtherTarget = 2;
        bool containsSelf = units.Remove(this);
        if (!string.IsNullOrWhiteSpace(skill.TargetRange))
        {
            containsSelf = skill.TargetRangeLstContains(Data!.CreatureCompomentsDetail);
            units.RemoveAll(unit => !skill.TargetRangeLstContains(unit.Data!.CreatureCompomentsDetail));
        }
        containsSelf &= skill.TargetSelf != 0;
        if (skill.TargetNum != 0 && units.Count > 1)
        {
            containsSelf = false;
            units = [units.MinBy(static unit => unit.SqrLengthWithHost)!];
        }
        if (containsSelf || skill.TargetSelf == IfNoOtherTarget && units.Count == 0)
            units.Add(this);
        foreach (var unit in SkillSelectTargets)
        {
            if (!units.Contains(unit))
                unit.UpdateSkillSelect(displayEffectID: -1, hightlightModel: false);
        }
        foreach (var unit in units)
        {
            unit.UpdateSkillSelect(skill.SelectEffect, skill.SelectHightlight == 1);
            targets.Add(unit.Data!.UserObjId);
        }
        SkillSelectTargets = units;
    }

    static void TerrianCheckEffect(Resskill skill, Vector3 position)
    {
        if (skill.TerrianCheck != 0)
            (IsLand(position) ? GameEvents.SetSkillJoystickStatusNormal : GameEvents.SetSkillJoystickStatusError).Raise(skill.ID);
    }

    static bool IsLand(Vector3 position) => GameApp.Instance.LevelManager?.WorldMap?.IsLand(position) == true;
}
