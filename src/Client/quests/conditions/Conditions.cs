using Engine;
using PallixResource;

namespace Game;

/// <summary>
/// "1,Recieve,3005" holds while the player has the quest 3005, and "1,Submit,3005" after it is finished. The words can be replaced by
/// their numbers, as in "1,1,3005" and "1,2,3005".
/// </summary>
public sealed class ConditionTask : ConditionBase
{
    const float SecondsBetweenReminders = 15;

    TaskConditionE taskCondition;
    int taskID;

    float secondsSinceReminder;

    enum TaskConditionE
    {
        Recieve = 1,
        Submit,

        /// <summary>Holds every few seconds while the player has the quest, for reminders.</summary>
        WaitSubmit,
    }

    static TaskManager Tasks => GameApp.Instance.TaskManager;

    public override void Initial()
    {
        if (!IsComplete(3))
            return;
        Enum.TryParse(paramLst[1], out taskCondition);
        taskID = Integer(2);
    }

    public override bool Check() => taskCondition switch
    {
        TaskConditionE.Recieve => Tasks.ActiveDict.ContainsKey(taskID),
        TaskConditionE.Submit => Tasks.CompleteDict.ContainsKey(taskID),
        TaskConditionE.WaitSubmit => IsReminderDue(),
        _ => true,
    };

    bool IsReminderDue()
    {
        if (!Tasks.ActiveDict.ContainsKey(taskID) || (secondsSinceReminder += Clock.FrameTime) <= SecondsBetweenReminders)
            return false;
        secondsSinceReminder = 0;
        return true;
    }
}

/// <summary>"2,40" holds in the dungeon 40.</summary>
public sealed class ConditionStayWorld : ConditionBase
{
    int dungeonID;

    public override void Initial() => dungeonID = IsComplete(2) ? Integer(1) : 0;

    public override bool Check() => GameApp.Instance.GameData.CurLevelData.CurDungeonID == dungeonID;
}

/// <summary>"3,Main,tree" holds while the target of the main button is a tree.</summary>
public sealed class ConditionPreSelectTarget : ConditionBase
{
    EInteractionBtn btnType;
    string prefabName = "";

    enum EInteractionBtn
    {
        Attack = InteractionManager.AttackButton,
        Main = InteractionManager.MainButton,
        SubMain = InteractionManager.ToolButton,
    }

    public override void Initial()
    {
        if (!IsComplete(3))
            return;
        Enum.TryParse(paramLst[1], out btnType);
        prefabName = paramLst[2];
    }

    public override bool Check() =>
        GameApp.Instance.InteractionManager.Find((int)btnType)?.LockUnit is { Alive: true } unit && unit.Data.Prefab == prefabName;
}

/// <summary>"4,BagWnd" holds while the window BagWnd is open.</summary>
public sealed class ConditionWndShow : ConditionBase
{
    public override bool Check() => GameApp.Instance.FairyManager.uiMgr?.IsWndShowing(IsComplete(2) ? paramLst[1] : "") == true;
}

/// <summary>"5,7" holds once, in the first check after the player has closed the guide window 7.</summary>
public sealed class ConditionGuideWnd : ConditionBase
{
    int guideWndID;
    int guideWndCurrentID;
    bool guideWndShow;

    public override void Initial()
    {
        if (!IsComplete(2))
            return;
        guideWndID = Integer(1);
        GameEvents.GuideShow.Add(OnGuideWndShow);
    }

    public override void Destroy() => GameEvents.GuideShow.Remove(OnGuideWndShow);

    public override bool Check()
    {
        bool shows = GameApp.Instance.FairyManager.uiMgr?.IsWndShowing(UIWNDNAME.GuideWnd) == true;
        if (shows == guideWndShow)
            return false;
        guideWndShow = shows;
        return !shows && guideWndCurrentID == guideWndID;
    }

    void OnGuideWndShow(object? shown) => guideWndCurrentID = shown is Resguidewindow row ? row.ID : guideWndCurrentID;
}

/// <summary>"6,1,900" holds after the story 900 has started, "6,2,900" after it has ended.</summary>
public sealed class ConditionStory : ConditionBase
{
    int storyID;
    bool holds;

    public override void Initial()
    {
        const int started = 1;
        const int ended = 2;
        if (!IsComplete(3))
            return;
        storyID = Integer(2);
        int storyType = Integer(1);
        if (storyType == started)
            GameEvents.Story_Msg_Start_Rsp.Add(OnStoryStartOrEnd);
        else if (storyType == ended)
            GameEvents.Story_Msg_End_Rsp.Add(OnStoryStartOrEnd);
        else
            holds = true;
    }

    public override void Destroy()
    {
        GameEvents.Story_Msg_Start_Rsp.Remove(OnStoryStartOrEnd);
        GameEvents.Story_Msg_End_Rsp.Remove(OnStoryStartOrEnd);
    }

    public override bool Check() => holds;

    void OnStoryStartOrEnd(int story) => holds |= story == storyID;
}

/// <summary>"7,12" holds when the feature 12 is unlocked.</summary>
public sealed class ConditionSystemUnLock : ConditionBase
{
    int featureID;

    public override void Initial() => featureID = IsComplete(2) ? Integer(1) : 0;

    public override bool Check() => GameApp.Instance.SystemLockManager.GetUnLockState(featureID);
}

/// <summary>"101" holds when the player can't gain more experience today. Unknown types never hold.</summary>
public sealed class ConditionSpecial : ConditionBase
{
    const int SpecialDayExpLimit = 101;

    public override bool Check() => Integer(0) == SpecialDayExpLimit
        && GameApp.Instance.UnitManager.Self is { Alive: true } player
        && player.Data.Prop[ValueType.PropExplimit] is not 0 and var limit
        && player.Data.Prop[ValueType.PropDayExp] >= limit;
}
