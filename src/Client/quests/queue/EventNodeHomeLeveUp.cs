namespace Game;

/// <summary>The home has grown.</summary>
public sealed class EventNodeHomeLeveUp : EventNodeBase
{
    bool isEnd;

    public override void StartAction()
    {
        GameEvents.GameMsgHomeLevelUpEnd.Add(Hear);
        GameEvents.GameMsgHomeLevelUp.Raise();
    }

    public override bool EndRequire() => isEnd;

    public override void DestoryNode() => GameEvents.GameMsgHomeLevelUpEnd.Remove(Hear);

    void Hear() => isEnd = true;
}
