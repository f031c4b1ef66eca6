using PallixResource;

namespace Game;

/// <summary>The progress of a lesson.</summary>
public enum BGuideNodeStateE
{
    /// <summary>Not started yet, or interrupted.</summary>
    Enable,

    /// <summary>Waiting in the queue.</summary>
    Pending,

    Start,
    End,
}

/// <summary>A lesson with several steps.</summary>
public sealed class BGuideNode
{
    readonly ConditionBase? startCondition;
    readonly ConditionBase? endCondition;
    readonly List<BGuideStep> steps;
    int curStepIndex = -1;

    public BGuideNode(ResGuideStep row)
    {
        (Id, Index) = (row.Id, row.Index);
        startCondition = row.StartCondition.Length > 0 ? ConditionFactory.FactoryCondition(row.StartCondition) : null;
        endCondition = row.EndCondition.Length > 0 ? ConditionFactory.FactoryCondition(row.EndCondition) : null;
        steps =
        [
            .. (GameApp.Instance.BeginnerGuideManager.GetIntArrByTable(row.Steps) ?? [])
                .Select(static step => DBManager.Getinstance().GetResGuideAction(step)).OfType<ResGuideAction>()
                .Select(step => BGuideStep.Factory(step, this)),
        ];
    }

    public int Id { get; }

    /// <summary>The position among the lessons in a fixed order; negative if the lesson starts whenever it is needed.</summary>
    public int Index { get; }

    public BGuideNodeStateE State { get; set; }

    public Action? CallBack { get; set; }

    /// <summary>Lessons without a start condition are only started by scripts or quests.</summary>
    public bool HasStart => startCondition != null;

    public bool CanStart => startCondition?.CheckCondition() != false;

    /// <summary>Whether the lesson isn't needed any more.</summary>
    public bool IsOver => endCondition?.CheckCondition() == true;

    public bool HasUI => steps.Exists(static step => step is BGuideStepUI);

    public void DoNextAction()
    {
        if (++curStepIndex < steps.Count)
            steps[curStepIndex].PreDoAction();
        else
            GameApp.Instance.BeginnerGuideManager.OnCompelteNode();
    }

    /// <summary>Stops the lesson. If it is started again, it begins with the first step.</summary>
    public void Destroy()
    {
        if (curStepIndex >= 0 && curStepIndex < steps.Count)
            steps[curStepIndex].Destroy();
        curStepIndex = -1;
    }

    public void ReleaseConditions()
    {
        startCondition?.Destroy();
        endCondition?.Destroy();
    }
}
