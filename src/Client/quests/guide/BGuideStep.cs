using PallixResource;
using Tovrin;

namespace Game;

/// <summary>A step of a lesson. It is shown, and somebody says when it is done.</summary>
[ForScripts]
public class BGuideStep(ResGuideAction row, BGuideNode parent)
{
    const int Starts = 1;
    const int Ends = 2;

    static readonly (string Channel, string Start, string End)[] statistics =
    [
        (PlatformChannel.AppsFlyer, PlatformReportEvent.APPFLYER_TutorialStart, PlatformReportEvent.APPFLYER_TutorialCompletion),
        (PlatformChannel.Firebase, PlatformReportEvent.Firebase_TutorialStart, PlatformReportEvent.Firebase_TutorialCompletion),
        (PlatformChannel.Facebook, PlatformReportEvent.Facebook_TutorialStart, PlatformReportEvent.Facebook_TutorialCompletion),
    ];

    public int Id => row.ID;

    /// <summary>Of a text.</summary>
    public int GuideText => row.GuideText;

    /// <summary>Seconds.</summary>
    public float DelayDisappear => row.DelayDisappear;

    protected ResGuideAction Row => row;

    public static BGuideStep Factory(ResGuideAction row, BGuideNode parent) => row.Type switch
    {
        0 => new BGuideStepNone(row, parent),
        1 => new BGuideStepUI(row, parent),
        2 => new BGuideStepCamera(row, parent),
        3 => new BGuideStepScene(row, parent),
        _ => new BGuideStep(row, parent),
    };

    public void PreDoAction()
    {
        if (row.DelayAppear > 0)
            XTimerManager.Instance.AddTimer(this, DelayDoAction, row.DelayAppear);
        else
            DoAction();
    }

    public virtual void DoAction()
    {
        Qlog(Starts);
        if (row.Toast != 0)
            GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(row.Toast));
        GameEvents.BGuide_Msg_CompeleteStepAction.Add(NextStep);
    }

    public virtual void Destroy()
    {
        XTimerManager.Instance.Clear(this);
        GameEvents.BGuide_Msg_CompeleteStepAction.Remove(NextStep);
    }

    protected void Complete() => GameEvents.BGuide_Msg_CompeleteStepAction.Raise(Id);

    /// <summary>Not while a story hides everything.</summary>
    void DelayDoAction()
    {
        if (GameApp.Instance.StoryManager.UIHideInStory)
            PreDoAction();
        else
            DoAction();
    }

    void NextStep(int id)
    {
        if (id != Id)
            return;
        GameEvents.BGuide_Msg_CompeleteStepAction.Remove(NextStep);
        parent.DoNextAction();
        Qlog(Ends);
    }

    void Qlog(int type)
    {
        foreach (var (channel, start, end) in statistics)
            PlatformManager.Instance.ReportEvent(type == Starts ? start : end, [], channel);
        GNetUtil.SendNetMessage(
            new Client_Guide_Qlog_Req { FirstGuideID = parent.Id, SecondGuideID = Id, IGuideType = type }, GGameTcpConnect.Name);
    }
}

/// <summary>Only says something.</summary>
public sealed class BGuideStepNone(ResGuideAction row, BGuideNode parent) : BGuideStep(row, parent)
{
    public override void DoAction()
    {
        base.DoAction();
        Complete();
    }
}

/// <summary>Shows something in a window. Scripts do, and say when the player has understood.</summary>
[ForScripts]
public sealed class BGuideStepUI(ResGuideAction row, BGuideNode parent) : BGuideStep(row, parent)
{
    public int GuideType => Row.GuideType;

    /// <summary>Of the hole through which the rest of the screen is seen.</summary>
    public int ComShape => Row.ComShape;

    /// <summary>The part of the main window that it is about.</summary>
    public string GuideCom => Row.GuideCom;

    /// <summary>Nothing else can be clicked meanwhile.</summary>
    public int ForceGuide => Row.ForceGuide;

    public override void DoAction()
    {
        base.DoAction();
        GameEvents.BGuide_Msg_UI_DoStepAction.Raise(this);
    }
}

/// <summary>Lets the camera fly to something, and back.</summary>
[ForScripts]
public sealed class BGuideStepCamera(ResGuideAction row, BGuideNode parent) : BGuideStep(row, parent)
{
    public string CameraMoveTo => Row.CameraMoveTo;

    /// <summary>Seconds.</summary>
    public float CameraStaytime => Row.CameraStaytime;

    public override void DoAction()
    {
        base.DoAction();
        GameEvents.BGuide_Msg_Camera_DoStepAction.Raise(this);
    }
}

/// <summary>Marks the nearest thing of a kind until the player does something with one.</summary>
public sealed class BGuideStepScene(ResGuideAction row, BGuideNode parent) : BGuideStep(row, parent)
{
    readonly string prefab = row.SceneGuidePrefab;
    readonly string style = row.SceneGuideType;
    EffectBase? effect;

    public override void DoAction()
    {
        base.DoAction();
        if (GameApp.Instance.UnitManager.GetNearest(prefab) is not { } unit)
        {
            Complete();
            return;
        }
        GameEvents.BGuide_Msg_Compelete_SceneGuide.Add(OnAction);
        effect = GameApp.Instance.EffectManager.CreateEffect<EffectWithOwner>(unit, style);
        effect.Start();
    }

    public override void Destroy()
    {
        base.Destroy();
        Unmark();
    }

    void OnAction(NetActionCmdInfo action)
    {
        if (GameApp.Instance.UnitManager.GetUnitByObjId(action.TargetUnit)?.Data?.Prefab != prefab)
            return;
        Unmark();
        Complete();
    }

    void Unmark()
    {
        effect?.Destroy();
        effect = null;
        GameEvents.BGuide_Msg_Compelete_SceneGuide.Remove(OnAction);
    }
}
