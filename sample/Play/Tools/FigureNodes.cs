/*
 * Nodes that a graph updates frame by frame to let a figure act. WalkNode moves its overlord's
 * transform towards a place, and SayNode holds a text until its time is over. Both wait while
 * _bLock is set and call NextAll once they are done.
 */
using System.Numerics;
using Engine;
using ZERur;

namespace Play.Tools;

/// <summary>A node that moves its object to a position.</summary>
[NodeTypeTree("行为/人物/行走", "Chinese"), NodeTypeTree("Action/Figure/Walk", "English")]
[NodeDescription("走到某个位置。", "Chinese"), NodeDescription("Walks to a place.", "English")]
public sealed class WalkNode(int _id) : ZERurNode(_id)
{
    public Vector3 place;

    /// <summary>In world units per second.</summary>
    public ZERurSharedFloat? Pace { get; set; }

    public override int Update()
    {
        if (_bLock)
            return 0;
        var walker = _overlord!.Transform;
        var rest = place - walker.Position;
        float step = (Pace?.Value ?? 1) * Clock.FrameTime;
        // Arrival is tested before the step, so the figure lands exactly on the place instead of
        // overshooting it. At pace 3 and a frame time of 0.02 the step is 0.06.
        if (rest.Length() > step)
            walker.Position += Vector3.Normalize(rest) * step;
        else
        {
            walker.Position = place;
            NextAll();
        }
        return 0;
    }
}

/// <summary>A node that shows a text for a while.</summary>
[NodeTypeTree("行为/人物/说话", "Chinese"), NodeTypeTree("Action/Figure/Say", "English")]
[NodeDescription("说一句话。", "Chinese"), NodeDescription("Says something.", "English")]
public sealed class SayNode(int _id) : ZERurNode(_id)
{
    public string text = "";
    public float seconds = 2;

    double until;

    public override void Enter()
    {
        base.Enter();
        until = Clock.GameTime + seconds;
    }

    public override int Update()
    {
        if (!_bLock && Clock.GameTime >= until)
            NextAll();
        return 0;
    }
}
