using System.Numerics;
using Engine;

namespace Game;

/// <summary>Plays random animations on an object that the server doesn't animate.</summary>
public sealed class AutoPlayBehaviour : BaseComponent
{
    ScriptableAnimState? states;
    ScriptableAnimState.StateInfo? currentState;

    /// <summary>The index in the current state's actions: -1 before the first, and their count when the state is over.</summary>
    int actionIndex;

    /// <summary>How many seconds the action still repeats.</summary>
    float actionTimer;

    public void Init(ScriptableAnimState data)
    {
        states = data;
        currentState = null;
        ChangeState(data.startState);
        if (UnitBase?.Skin is { WexaAnimRender: { } renderer } skin)
            renderer.PlayFace = LookAt(skin.Position, Vector3.Zero);
        Enable = true;
    }

    /// <summary>The facing of a unit that looks from one position to another.</summary>
    public static ActorFaceEnum LookAt(Vector3 from, Vector3 to)
    {
        var offset = from - to;
        return (offset.X < offset.Z, offset.Z > -offset.X) switch
        {
            (true, true) => ActorFaceEnum.FACING_DOWN,
            (true, false) => ActorFaceEnum.FACING_RIGHT,
            (false, true) => ActorFaceEnum.FACING_LEFT,
            _ => ActorFaceEnum.FACING_UP,
        };
    }

    /// <summary>Starts with the state's first action. Does nothing if the state doesn't exist.</summary>
    public void ChangeState(string state)
    {
        if (states?.states.Find(info => info.stateName == state) is { } next)
            (currentState, actionIndex, actionTimer) = (next, -1, 0);
    }

    public override void Update()
    {
        if (currentState == null || UnitBase?.Skin is not { FirstLoadLock: false, WexaAnimRender: { } renderer })
            return;
        actionTimer -= Clock.FrameTime;
        renderer.PlayLoop = actionTimer > 0;
        var actions = currentState.actions;
        if (actions.ElementAtOrDefault(actionIndex) is { } played
            && (actionTimer > 0 || !renderer.mPlayComplete && !played.stopBeforeComplete))
            return;
        actionIndex = Math.Min(actionIndex + 1, actions.Count);
        if (actionIndex == actions.Count)
        {
            ChangeToNextState(currentState);
            return;
        }
        var action = actions[actionIndex];
        renderer.Play(action.animName);
        actionTimer = Dice.Range(action.minLoopTime, action.maxLoopTime);
    }

    /// <summary>Picks one of the following states at random, by their rates. If there are none, the current state starts over.</summary>
    void ChangeToNextState(ScriptableAnimState.StateInfo last)
    {
        if (last.nextStates.Count == 0)
        {
            ChangeState(last.stateName);
            return;
        }
        int remaining = Dice.Range(0, last.nextStates.Sum(static next => next.rate));
        foreach (var next in last.nextStates)
        {
            remaining -= next.rate;
            if (remaining >= 0)
                continue;
            ChangeState(next.stateName);
            return;
        }
    }
}
