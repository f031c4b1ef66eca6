namespace Game;

/// <summary>Plays the animations that the server requested, one after the other.</summary>
[ForScripts]
public class ActorStateEmpty : ActorStateBase
{
    /// <summary>If one of these is requested again, it continues instead of starting over.</summary>
    static readonly string[] cantRepeatAnim = ["walk_loop", "walk", "run", "run_loop", "idle_loop", "idle"];

    readonly Action<GEvent> animLoadCompleteAction;
    readonly Action<GEvent> onAnimCompleteAction;

    public ActorStateEmpty()
    {
        animLoadCompleteAction = AnimLoadComplete;
        onAnimCompleteAction = OnAnimComplete;
    }

    /// <summary>The progress in the queue of animations.</summary>
    public enum StateEmptyStatus
    {
        EMPTY,
        PLAYING,
        ANIM_COMPLETE,
        QUEUE_COMPLETE,
    }

    /// <summary>Belongs to the unit, which adds the animations. This state removes them.</summary>
    public AnimationQueue? AnimationStateQueue { get; private set; }

    /// <summary>Scripts use this spelling.</summary>
    public StateEmptyStatus EmptySEmptyStatustatus { get; private set; }

    UnitSkinBase? Skin => Actor?.Skin;

    public virtual void Enter(AnimationQueue? queue, bool forceConvertAnim)
    {
        AnimationStateQueue = queue;
        if (queue == null)
            return;
        if (queue.Count == 0)
        {
            OnIdleWithNoTag();
            return;
        }
        ClearBlockAnim(queue);
        if (forceConvertAnim)
        {
            EmptySEmptyStatustatus = StateEmptyStatus.ANIM_COMPLETE;
            Skin?.RemoveEventListener(GameMessage.AnimCompleteMsg, onAnimCompleteAction);
        }
        if (Skin is { FirstLoadLock: true })
        {
            Skin.AddEventListener(GameMessage.AnimLoadCompleteMsg, animLoadCompleteAction);
            return;
        }
        PlayQueue();
    }

    public override void OnStateEmpty(AnimationQueue queue, bool forceConvert)
    {
        if (forceConvert || EmptySEmptyStatustatus != StateEmptyStatus.PLAYING)
            Enter(queue, forceConvert);
    }

    public virtual void AnimLoadComplete(GEvent e)
    {
        Skin?.RemoveEventListener(GameMessage.AnimLoadCompleteMsg, animLoadCompleteAction);
        PlayQueue();
    }

    public virtual void PlayQueue()
    {
        if (EmptySEmptyStatustatus == StateEmptyStatus.PLAYING || AnimationStateQueue is not { Count: > 0 } queue || Skin == null)
            return;
        var head = queue[0];
        if (!head.Isloop)
            Skin.AddEventListener(GameMessage.AnimCompleteMsg, onAnimCompleteAction);

        // Set this first: the animation may end at once, and a queue that ends can lead to another state.
        EmptySEmptyStatustatus = StateEmptyStatus.PLAYING;
        if (Skin.WexaAnimRender is { } renderer && cantRepeatAnim.Contains(head.Animname)
            && renderer.PlayLoop == head.Isloop && renderer.AnimName == head.Animname && (head.Isloop || !renderer.mPlayComplete))
            renderer.mFrameSpeed = head.Speed;
        else if (!Skin.DoAction(head.Animname, head.Isloop, head.Build, head.Bank, head.Percent, head.Speed))
            OnAnimComplete(forceRemove: true);
    }

    /// <param name="forceRemove">Remove the animation even if it loops.</param>
    public virtual void OnAnimComplete(bool forceRemove)
    {
        Skin?.RemoveEventListener(GameMessage.AnimCompleteMsg, onAnimCompleteAction);
        if (AnimationStateQueue is { Count: > 0 } queue && (forceRemove || !queue[0].Isloop))
            ClearCurrentAnim();
        bool done = AnimationStateQueue is not { Count: > 0 };
        EmptySEmptyStatustatus = done ? StateEmptyStatus.QUEUE_COMPLETE : StateEmptyStatus.ANIM_COMPLETE;
        if (!done)
            PlayQueue();
    }

    public virtual void OnAnimComplete(GEvent e) => OnAnimComplete(forceRemove: false);

    /// <summary>Removes looping animations, except at the end of the queue: they would never end, and block those behind them.</summary>
    public AnimationQueue ClearBlockAnim(AnimationQueue queue)
    {
        for (int i = queue.Count - 2; i >= 0; i--)
        {
            if (queue[i].Isloop)
                queue.RemoveAt(i);
        }
        return queue;
    }

    public void ClearCurrentAnim()
    {
        if (AnimationStateQueue is { Count: > 0 } queue)
            queue.RemoveAt(0);
    }

    public override void Exit()
    {
        EmptySEmptyStatustatus = StateEmptyStatus.EMPTY;
        Skin?.RemoveEventListener(GameMessage.AnimLoadCompleteMsg, animLoadCompleteAction);
        Skin?.RemoveEventListener(GameMessage.AnimCompleteMsg, onAnimCompleteAction);
        base.Exit();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        AnimationStateQueue = null;
        EmptySEmptyStatustatus = StateEmptyStatus.EMPTY;
    }
}
