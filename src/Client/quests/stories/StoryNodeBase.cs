using System.Globalization;
using Engine;
using Engine.Audio;
using PallixResource;

namespace Game;

/// <summary>The progress of a row of a story.</summary>
[ForScripts]
public enum StoryStateE
{
    /// <summary>Not started yet.</summary>
    Enable,

    /// <summary>Waiting for its actors.</summary>
    Pending,

    Start,

    /// <summary>Ended, but some rows after it haven't started.</summary>
    End,

    /// <summary>Ended or skipped, and all rows after it have started.</summary>
    Disnable,
}

/// <summary>A row of a story. Other rows can follow after its start and its end.</summary>
[ForScripts]
public abstract class StoryNodeBase
{
    protected const string playerName = "player";

    /// <summary>A placeholder in a row. The caller of the story passes its value.</summary>
    const string TEMPLETEPARAM = nameof(TEMPLETEPARAM);

    const float MaxPendingTime = 2;

    readonly ResStory row;
    readonly StoryManager story;
    double pendTime;
    double? startTime;
    double? endTime;
    StoryStateE state;
    int afterStartID;
    int afterEndID;

    protected StoryNodeBase(ResStory row, StoryManager story)
    {
        (this.row, this.story) = (row, story);
        Params = [.. new[] { row.Param1, row.Param2, row.Param3, row.Param4 }
            .Select(param => (param == TEMPLETEPARAM ? story.GetNextParam() : param) ?? "")];
    }

    public int storyID => row.ID;

    /// <summary>The actor, whose server messages are held back; 0 if there is none.</summary>
    public virtual uint RoleID => 0;

    protected static GameApp Game => GameApp.Instance;

    /// <summary>The maximum duration in seconds.</summary>
    protected virtual float maxKeepingTime => 5;

    /// <summary>The actor.</summary>
    protected UnitBase? unit { get; set; }

    /// <summary>The unit that plays the row's animation and sound.</summary>
    protected virtual UnitBase? Performer => unit;

    protected string[] Params { get; }

    protected double SecondsSinceStart => Clock.GameTime - startTime ?? 0;

    /// <summary>Loads a row and those that follow it.</summary>
    /// <returns>Null if there is no such row.</returns>
    public static StoryNodeBase? StoryNodeFactory(int id, StoryManager story)
    {
        if (DBManager.Getinstance().GetResStory(id) is not { } row)
            return null;
        StoryNodeBase node = row.Type switch
        {
            0 => new StoryNodeUI(row, story),
            1 => new StoryNodeMove(row, story),
            2 => new StoryNodeAppear(row, story),
            3 => new StoryNodeAnim(row, story),
            4 => new StoryNodeTalk(row, story),
            5 => new StoryNodeEffect(row, story),
            6 => new StoryNodeCameraFollow(row, story),
            7 => new StoryNodeCameraMove(row, story),
            8 => new StoryNodeCameraScale(row, story),
            9 => new StoryNodeCameraReset(row, story),
            10 => new StoryNodeSound(row, story),
            11 => new StoryNodeCameraShake(row, story),
            12 => new StoryNodeFaceTo(row, story),
            13 => new StoryNodeLight(row, story),
            14 => new StoryNodeAttach(row, story),
            101 => new StoryNodeOverrideBuild(row, story),
            102 => new StoryNodeLayerHides(row, story),
            _ => new StoryForceStop(row, story),
        };
        node.LoadFollowers();
        return node;
    }

    public StoryStateE GetState() => state;

    /// <summary>Starts the row, or repeats it, as soon as all its actors are in the world.</summary>
    public void PendingAction()
    {
        (pendTime, state) = (Clock.GameTime, StoryStateE.Pending);
        if (StartRequire())
            StartAction();
    }

    /// <summary>Called in each frame.</summary>
    public void Update()
    {
        switch (state)
        {
            case StoryStateE.Enable or StoryStateE.Disnable:
                return;
            case StoryStateE.Pending when StartRequire():
                StartAction();
                break;
            case StoryStateE.Pending when Clock.GameTime - pendTime > MaxPendingTime:
                GiveUp();
                break;
            case StoryStateE.Start when EndRequire() || SecondsSinceStart > maxKeepingTime:
                EndAction();
                break;
            case StoryStateE.End when afterStartID == 0 && afterEndID == 0:
                state = StoryStateE.Disnable;
                break;
        }
        if (Clock.GameTime - startTime >= row.NextAfterStartTime)
            Next(ref afterStartID);
        if (Clock.GameTime - endTime >= row.NextAfterEndTime)
            Next(ref afterEndID);
    }

    /// <summary>Skips the row.</summary>
    public void GiveUp()
    {
        Next(ref afterStartID);
        Next(ref afterEndID);
        state = StoryStateE.Disnable;
    }

    /// <summary>For scripts: called after a reconnect, when the server has sent all units again.</summary>
    public void OnGameServerReconnectSuccess()
    {
        switch (state)
        {
            case StoryStateE.Pending:
                pendTime = Clock.GameTime;
                break;
            case StoryStateE.Start:
                (startTime, state) = (null, StoryStateE.Pending);
                break;
            case StoryStateE.End:
                endTime = Clock.GameTime;
                break;
            case StoryStateE.Disnable:
                RevertOnGameServerReconnectSuccess();
                break;
        }
    }

    /// <summary>Reverts the row's changes at the end of the story. The row may never have started.</summary>
    public virtual void Destory() { }

    /// <summary>Whether the row can start, because all its actors are in the world.</summary>
    protected virtual bool StartRequire() => true;

    protected virtual void StartAction()
    {
        (startTime, state) = (Clock.GameTime, StoryStateE.Start);
        if (Performer is not { Alive: true } unit)
            return;
        if (row.Anim.Length > 0)
            Play(unit, row.Anim);
        if (row.Sound.Length > 0)
            SoundManager.Instance.PlaySound(row.Sound, unit.Skin!.SkinObj, volume: 1);
    }

    protected virtual bool EndRequire() => true;

    protected virtual void EndAction()
    {
        (endTime, state) = (Clock.GameTime, StoryStateE.End);
        if (Performer is not { Alive: true } unit)
            return;
        if (row.Anim.Length > 0)
            PlayIdle(unit);
        if (row.Sound.Length > 0)
            SoundManager.Instance.StopSound(row.Sound, unit.Skin!.SkinObj, StopMode.AllowFadeout);
    }

    /// <summary>Restores the row's result after a reconnect.</summary>
    protected virtual void RevertOnGameServerReconnectSuccess() { }

    protected static void Play(UnitBase unit, string animation, bool loop = true) =>
        unit.PlayAnimation(animation, loop);

    protected static void PlayIdle(UnitBase unit) => Play(unit, "idle_loop");

    protected static uint IdOf(UnitBase? unit) => unit is { Alive: true } ? unit.Data.UserObjId : 0;

    /// <summary>0 if it isn't a number.</summary>
    protected static float Decimal(string text) => float.TryParse(text, CultureInfo.InvariantCulture, out float number) ? number : 0;

    protected static int Integer(string text) => int.TryParse(text, CultureInfo.InvariantCulture, out int number) ? number : 0;

    /// <summary>In most rows, the first parameter is the actor.</summary>
    protected bool FindUnit() => (unit = GetUnitByPrefabName(Params[0])) is { Alive: true };

    /// <summary>The player, a named point, or the nearest unit of a type. Units that a story has created are preferred.</summary>
    /// <param name="hideExcept">Whether to ignore hidden units.</param>
    protected static UnitBase? GetUnitByPrefabName(string prefabName, bool hideExcept = true)
    {
        const uint firstIdOfClient = 1_000_000_000; // Server units have lower ids.
        if (prefabName.Length == 0)
            return null;
        if (prefabName == playerName)
            return Game.UnitManager.Self;
        if (Game.LevelManager?.StaticLayoutManager?.GetVPointByID(prefabName) is { } point)
            return point;
        return Nearest(static unit => unit.Data!.UserObjId >= firstIdOfClient) ?? Nearest(static _ => true);

        UnitBase? Nearest(Predicate<UnitBase> fits) =>
            Game.UnitManager.GetNearest(prefabName, unit => fits(unit) && (!hideExcept || unit.Skin!.Show));
    }

    /// <summary>Loads the next rows: first the one after the start, then the one after the end.</summary>
    void LoadFollowers()
    {
        afterStartID = row.NextAfterStartID;
        afterEndID = row.NextAfterEndID;
        foreach (int follower in new[] { afterStartID, afterEndID })
        {
            if (follower != 0)
                story.LoadStory(follower);
        }
    }

    void Next(ref int follower)
    {
        int next = follower;
        follower = 0;
        if (next != 0)
            story.NextStory(next);
    }
}
