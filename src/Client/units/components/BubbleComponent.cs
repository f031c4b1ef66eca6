using Engine;

namespace Game;

/// <summary>Shrinks the bubble around a unit each second. The server sets its size and how fast it shrinks.</summary>
public sealed class BubbleComponent : BaseComponent
{
    const float Interval = 1;

    /// <summary>Seconds since the last step.</summary>
    float passed;

    public override void Update()
    {
        if (GameApp.Instance.LevelManager is { isPause: true } || UnitBase?.Data is not { Prop: var state })
            return;
        passed += Clock.UnscaledFrameTime;
        if (passed <= Interval)
            return;
        passed -= Interval;
        float size = state[ValueType.PropBubbleCurrent] - state[ValueType.PropBubbleRate] / 100f;
        state[ValueType.PropBubbleCurrent] = (int)Math.Max(size, 0);
    }

    public override void poolInitial()
    {
        base.poolInitial();
        passed = 0;
    }
}
