using System.Numerics;
using Engine;

namespace Game;

/// <summary>Lets a thing that the server leaves alone play by itself, now this and now that.</summary>
public sealed class AutoPlayBehaviour : BaseComponent
{
    ScriptableAnimState? states;
    ScriptableAnimState.StateInfo? currentState;

    /// <summary>That of the current state that plays; -1 before the first one. Behind the last one another state is due.</summary>
    int actionIndex;

    /// <summary>Seconds for which it is still repeated.</summary>
    float actionTimer;

    public void Init(ScriptableAnimState data)
    {
        states = data;
        currentState = null;
        ChangeState(data.startState);
        if (UnitBase?.Skin is { WexaAnimRender: { } figure } skin)
            figure.PlayFace = LookAt(skin.Position, Vector3.Zero);
        Enable = true;
    }

    /// <summary>How a figure stands at one place that looks to the other.</summary>
    public static ActorFaceEnum LookAt(Vector3 from, Vector3 to)
    {
        var way = from - to;
        return (way.X < way.Z, way.Z > -way.X) switch
        {
            (true, true) => ActorFaceEnum.FACING_DOWN,
            (true, false) => ActorFaceEnum.FACING_RIGHT,
            (false, true) => ActorFaceEnum.FACING_LEFT,
            _ => ActorFaceEnum.FACING_UP,
        };
    }

    /// <summary>From its first animation on. It stays as it is when there is no such state.</summary>
    public void ChangeState(string state)
    {
        if (states?.states.Find(one => one.stateName == state) is { } next)
            (currentState, actionIndex, actionTimer) = (next, -1, 0);
    }

    public override void Update()
    {
        if (currentState == null || UnitBase?.Skin is not { FirstLoadLock: false, WexaAnimRender: { } figure })
            return;
        actionTimer -= Clock.FrameTime;
        figure.PlayLoop = actionTimer > 0;
        var actions = currentState.actions;
        if (actions.ElementAtOrDefault(actionIndex) is { } played
            && (actionTimer > 0 || !figure.mPlayComplete && !played.stopBeforeComplete))
            return;
        actionIndex = Math.Min(actionIndex + 1, actions.Count);
        if (actionIndex == actions.Count)
        {
            ToNextState(currentState);
            return;
        }
        var action = actions[actionIndex];
        figure.Play(action.animName);
        actionTimer = Dice.Range(action.minLoopTime, action.maxLoopTime);
    }

    /// <summary>The more a state weighs, the more often it follows. Without others it begins again.</summary>
    void ToNextState(ScriptableAnimState.StateInfo last)
    {
        if (last.nextStates.Count == 0)
        {
            ChangeState(last.stateName);
            return;
        }
        int left = Dice.Range(0, last.nextStates.Sum(static next => next.rate));
        foreach (var next in last.nextStates)
        {
            left -= next.rate;
            if (left >= 0)
                continue;
            ChangeState(next.stateName);
            return;
        }
    }
}
