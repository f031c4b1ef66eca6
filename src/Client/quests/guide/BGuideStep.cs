using PallixResource;
using Tovrin;

namespace Game;

/// <summary>A step of a lesson. It ends when its id is reported with BGuide_Msg_CompeleteStepAction.</summary>
[ForScripts]
public class BGuideStep(ResGuideAction row, BGuideNode parent)
{
    const int Started = 1;
    const int Finished = 2;

    static readonly (string Channel, string Start, string End)[] statistics =
    [
        (PlatformChannel.AppsFlyer, PlatformReportEvent.APPFLYER_TutorialStart, PlatformReportEvent.APPFLYER_TutorialCompletion),
        (PlatformChannel.Firebase, PlatformReportEvent.Firebase_TutorialStart, PlatformReportEvent.Firebase_TutorialCompletion),
        (PlatformChannel.Facebook, PlatformReportEvent.Facebook_TutorialStart, PlatformReportEvent.Facebook_TutorialCompletion),
    ];

    public int Id => row.ID;

    /// <summary>The text's id.</summary>
    public int GuideText => row.GuideText;

    /// <summary>In seconds.</summary>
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
        Qlog(Started);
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

    /// <summary>Waits until no story hides the windows.</summary>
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
        Qlog(Finished);
    }

    void Qlog(int type)
    {
        foreach (var (channel, start, end) in statistics)
            PlatformManager.Instance.ReportEvent(type == Started ? start : end, [], channel);
        GNetUtil.SendNetMessage(
            new Client_Guide_Qlog_Req { FirstGuideID = parent.Id, SecondGuideID = Id, IGuideType = type }, GGameTcpConnect.Name);
    }
}

/// <summary>A step that only shows its toast.</summary>
public sealed class BGuideStepNone(ResGuideAction row, BGuideNode parent) : BGuideStep(row, parent)
{
    public override void DoAction()
    {
        base.DoAction();
        Complete();
    }
}

/// <summary>Highlights a part of the main window. Scripts do this, and report when the player has finished the step.</summary>
[ForScripts]
public sealed class BGuideStepUI(ResGuideAction row, BGuideNode parent) : BGuideStep(row, parent)
{
    public int GuideType => Row.GuideType;

    /// <summary>The shape of the opening in the overlay that covers the screen.</summary>
    public int ComShape => Row.ComShape;

    /// <summary>The highlighted component of the main window.</summary>
    public string GuideCom => Row.GuideCom;

    /// <summary>Whether all other clicks are blocked.</summary>
    public int ForceGuide => Row.ForceGuide;

    public override void DoAction()
    {
        base.DoAction();
        GameEvents.BGuide_Msg_UI_DoStepAction.Raise(this);
    }
}

/// <summary>Moves the camera to an object, and back.</summary>
[ForScripts]
public sealed class BGuideStepCamera(ResGuideAction row, BGuideNode parent) : BGuideStep(row, parent)
{
    public string CameraMoveTo => Row.CameraMoveTo;

    /// <summary>In seconds.</summary>
    public float CameraStaytime => Row.CameraStaytime;

    public override void DoAction()
    {
        base.DoAction();
        GameEvents.BGuide_Msg_Camera_DoStepAction.Raise(this);
    }
}

/// <summary>Marks the nearest unit of a type until the player uses any unit of this type.</summary>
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
        RemoveMark();
    }

    void OnAction(NetActionCmdInfo action)
    {
        if (GameApp.Instance.UnitManager.GetUnitByObjId(action.TargetUnit)?.Data?.Prefab != prefab)
            return;
        RemoveMark();
        Complete();
    }

    void RemoveMark()
    {
        effect?.Destroy();
        effect = null;
        GameEvents.BGuide_Msg_Compelete_SceneGuide.Remove(OnAction);
    }
}
