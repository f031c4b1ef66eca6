using System.Globalization;
using Engine;
using Engine.Audio;
using PallixResource;

namespace Game;

[ForScripts]
public enum StoryStateE
{
    /// <summary>It hasn't its turn yet.</summary>
    Enable,

    /// <summary>It waits for whom it needs.</summary>
    Pending,

    Start,

    /// <summary>Those after it are still to begin.</summary>
    End,

    Disnable,
}

/// <summary>
/// One row of a story: it does something with somebody, and after its beginning and its end others have their turns.
/// </summary>
[ForScripts]
public abstract class StoryNodeBase
{
    protected const string playerName = "player";

    /// <summary>In a row: the story's caller says what stands there.</summary>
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

    /// <summary>Whom the server leaves alone meanwhile; 0: nobody.</summary>
    public virtual uint RoleID => 0;

    protected static GameApp Game => GameApp.Instance;

    /// <summary>It ends after so many seconds, whatever else it waits for.</summary>
    protected virtual float maxKeepingTime => 5;

    /// <summary>Who moves and is heard as the row says.</summary>
    protected UnitBase? unit { get; set; }

    /// <summary>Who plays the animation and sound of the row.</summary>
    protected virtual UnitBase? Performer => unit;

    protected string[] Params { get; }

    protected double SecondsSinceStart => Clock.GameTime - startTime ?? 0;

    /// <summary>Makes the node of a row, and those that follow it.</summary>
    /// <returns>None when there is no such row.</returns>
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

    /// <summary>It is its turn, perhaps once more.</summary>
    public void PendingAction()
    {
        (pendTime, state) = (Clock.GameTime, StoryStateE.Pending);
        if (StartRequire())
            StartAction();
    }

    /// <summary>In each frame.</summary>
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

    /// <summary>The story goes on without it.</summary>
    public void GiveUp()
    {
        Next(ref afterStartID);
        Next(ref afterEndID);
        state = StoryStateE.Disnable;
    }

    /// <summary>For scripts: the server has told of everything anew in the middle of the story.</summary>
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

    /// <summary>The story has ended: takes back what it has changed. It may never have begun.</summary>
    public virtual void Destory() { }

    /// <summary>Whether all are there whom it needs.</summary>
    protected virtual bool StartRequire() => true;

    protected virtual void StartAction()
    {
        (startTime, state) = (Clock.GameTime, StoryStateE.Start);
        if (Performer is not { Alive: true } unit)
            return;
        if (row.Anim.Length > 0)
            Play(unit, row.Anim);
        if (row.Sound.Length > 0)
            SoundManager.Instance.PlaySound(row.Sound, unit.Skin!.PrefabRootObj, 1);
    }

    protected virtual bool EndRequire() => true;

    protected virtual void EndAction()
    {
        (endTime, state) = (Clock.GameTime, StoryStateE.End);
        if (Performer is not { Alive: true } unit)
            return;
        if (row.Anim.Length > 0)
            Rest(unit);
        if (row.Sound.Length > 0)
            SoundManager.Instance.StopSound(row.Sound, unit.Skin!.PrefabRootObj, StopMode.AllowFadeout);
    }

    /// <summary>It is over: all is again as it has left it.</summary>
    protected virtual void RevertOnGameServerReconnectSuccess() { }

    protected static void Play(UnitBase unit, string animation, bool loop = true) =>
        unit.Skin!.DoAction(animation, loop, "", "", 0, 1);

    protected static void Rest(UnitBase unit) => Play(unit, "idle_loop");

    protected static uint IdOf(UnitBase? unit) => unit is { Alive: true } ? unit.Data.UserObjId : 0;

    /// <summary>What is no number is 0.</summary>
    protected static float Decimal(string text) => float.TryParse(text, CultureInfo.InvariantCulture, out float number) ? number : 0;

    protected static int Integer(string text) => int.TryParse(text, CultureInfo.InvariantCulture, out int number) ? number : 0;

    /// <summary>Most rows name first who does something.</summary>
    protected bool FindUnit() => (unit = GetUnitByPrefabName(Params[0])) is { Alive: true };

    /// <summary>
    /// The player, the unit of a point that has a name, or the nearest of a kind. Those that stories have made are preferred.
    /// </summary>
    /// <param name="hideExcept">Only those that can be seen.</param>
    protected static UnitBase? GetUnitByPrefabName(string prefabName, bool hideExcept = true)
    {
        const uint madeByStories = 1_000_000_000;
        if (prefabName.Length == 0)
            return null;
        if (prefabName == playerName)
            return Game.UnitManager.Self;
        if (Game.LevelManager?.StaticLayoutManager?.GetVPointByID(prefabName) is { } point)
            return point;
        return Nearest(static unit => unit.Data!.UserObjId >= madeByStories) ?? Nearest(static _ => true);

        UnitBase? Nearest(Predicate<UnitBase> fits) =>
            Game.UnitManager.GetNearest(prefabName, unit => fits(unit) && (!hideExcept || unit.Skin!.Show));
    }

    /// <summary>What follows its beginning comes first, with all that follows that.</summary>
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
