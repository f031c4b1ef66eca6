namespace Game;

/// <summary>Shows that the home has reached a new level.</summary>
public sealed class EventNodeHomeLeveUp : EventNodeBase
{
    bool isEnd;

    public override void StartAction()
    {
        GameEvents.GameMsgHomeLevelUpEnd.Add(OnEnd);
        GameEvents.GameMsgHomeLevelUp.Raise();
    }

    public override bool EndRequire() => isEnd;

    public override void DestoryNode() => GameEvents.GameMsgHomeLevelUpEnd.Remove(OnEnd);

    void OnEnd() => isEnd = true;
}
