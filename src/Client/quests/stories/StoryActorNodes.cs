using PallixResource;

namespace Game;

/// <summary>An actor walks to a unit. Parameters: the actor, the unit, the distance to keep, and 1 to move there at once.</summary>
public sealed class StoryNodeMove(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    UnitBase? pointUnit;

    public override uint RoleID => IdOf(unit);

    bool IsFlash => Params[3] == "1";

    PathfindingComponent? Walk => unit?.Component?.GetComponent<PathfindingComponent>();

    public override void Destory()
    {
        if (GetState() != StoryStateE.Enable)
            Stop();
    }

    protected override bool StartRequire()
    {
        (unit, pointUnit) = (GetUnitByPrefabName(Params[0]), GetUnitByPrefabName(Params[1]));
        return unit is { Alive: true } && pointUnit is { Alive: true };
    }

    protected override void StartAction()
    {
        base.StartAction();
        if (unit == pointUnit)
            return;
        if (IsFlash)
            unit!.Skin!.Position = pointUnit!.Skin!.Position;
        else
            unit!.Component!.GetOrAddComponent<PathfindingComponent>().Start(pointUnit!, Decimal(Params[2]));
    }

    protected override bool EndRequire() => IsFlash || Walk is not { Enable: true };

    protected override void EndAction()
    {
        base.EndAction();
        if (!IsFlash)
            Stop();
    }

    protected override void RevertOnGameServerReconnectSuccess()
    {
        if (StartRequire())
            unit!.Skin!.Position = pointUnit!.Skin!.Position;
    }

    void Stop()
    {
        if (unit is not { Alive: true })
            return;
        PlayIdle(unit);
        if (Params[0] != playerName)
            unit.Component!.RemoveComponent<PathfindingComponent>();
    }
}

/// <summary>An actor turns to a unit, or to the camera if the unit is the actor itself. Parameters: the actor, the unit.</summary>
public sealed class StoryNodeFaceTo(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    UnitBase? unitSource;
    UnitBase? unitFace;

    public override uint RoleID => IdOf(unitSource);

    protected override bool StartRequire()
    {
        (unitSource, unitFace) = (GetUnitByPrefabName(Params[0]), GetUnitByPrefabName(Params[1]));
        return unitSource is { Alive: true } && unitFace is { Alive: true };
    }

    protected override void StartAction()
    {
        base.StartAction();
        if (unitSource == unitFace)
            unitSource!.Skin!.FaceDirection = ActorFaceEnum.FACING_DOWN;
        else
            unitSource!.Face2TargetPos(unitFace!.Skin!.Position);
    }
}

/// <summary>An actor speaks. Parameters: the actor, the text's id, and the seconds (by default, enough to read it).</summary>
public sealed class StoryNodeTalk(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    const string TalkerWndName = "TalkerWnd";

    /// <summary>Kept after speaking, because the unit stays an actor until the story ends.</summary>
    TalkInfo? talkInfo;

    public override uint RoleID => (uint)(talkInfo?.objid ?? 0);

    public override void Destory() => StopTalk();

    protected override bool StartRequire() => FindUnit();

    protected override void StartAction()
    {
        base.StartAction();
        if (Game.FairyManager.uiMgr?.IsWndShowing(TalkerWndName) == false)
            Game.FairyManager.uiMgr.OpenWindow(TalkerWndName, withAnim: false);
        string text = LanguageManager.Instance.GetText(Integer(Params[1]));
        float seconds = Decimal(Params[2]);
        talkInfo = new TalkInfo((int)IdOf(unit), text, seconds > 0 ? seconds : TalkInfo.TimeFor(text));
        GameEvents.MainWnd_AddOneTalkWithPare.Raise(talkInfo);
    }

    protected override bool EndRequire() => SecondsSinceStart >= talkInfo!.duration;

    protected override void EndAction()
    {
        base.EndAction();
        StopTalk();
    }

    void StopTalk()
    {
        if (talkInfo != null)
            GameEvents.MainWnd_stop_talk_by_id.Raise(talkInfo.objid);
    }
}

/// <summary>Changes an actor's appearance until the story ends. Parameters: the actor, the part, and 1 to apply or 0 to revert.</summary>
public abstract class StoryNodeLooks(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    bool changed;

    public override uint RoleID => IdOf(unit);

    protected string PartName => Params[1];

    bool MustApply => Integer(Params[2]) == 1;

    public override void Destory()
    {
        if (changed && unit?.Skin?.WexaAnimRender is { } figure && IsApplied(figure) == MustApply)
            Apply(figure, !MustApply);
    }

    protected abstract bool IsApplied(JAnimRender figure);

    protected abstract void Apply(JAnimRender figure, bool apply);

    protected override bool StartRequire() => FindUnit();

    protected override void StartAction()
    {
        base.StartAction();
        if (unit!.Skin!.WexaAnimRender is not { } figure || IsApplied(figure) == MustApply)
            return;
        changed = true;
        Apply(figure, MustApply);
    }
}

/// <summary>An actor puts something on, or takes it off.</summary>
public sealed class StoryNodeOverrideBuild(ResStory row, StoryManager story) : StoryNodeLooks(row, story)
{
    /// <summary>Null, because rows of this type play neither an animation nor a sound.</summary>
    protected override UnitBase? Performer => null;

    protected override bool IsApplied(JAnimRender figure) => figure.OverrideBuild.Contains(PartName);

    protected override void Apply(JAnimRender figure, bool apply)
    {
        if (apply)
            figure.AddOverrideBuild(PartName);
        else
            figure.RemoveOverrideBuild(PartName);
    }
}

/// <summary>Hides or shows a part of an actor.</summary>
public sealed class StoryNodeLayerHides(ResStory row, StoryManager story) : StoryNodeLooks(row, story)
{
    protected override bool IsApplied(JAnimRender figure) => figure.HideLayers.Contains(PartName);

    protected override void Apply(JAnimRender figure, bool apply)
    {
        if (apply)
            figure.AddHideLayers(PartName);
        else
            figure.RemoveHideLayers(PartName);
    }
}
