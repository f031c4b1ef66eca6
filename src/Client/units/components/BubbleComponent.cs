using Engine;

namespace Game;

/// <summary>A bubble around a unit gets thinner each second. The server says how fast, and how thick it is.</summary>
public sealed class BubbleComponent : BaseComponent
{
    const float Interval = 1;

    /// <summary>Seconds since it last got thinner.</summary>
    float passed;

    public override void Update()
    {
        if (GameApp.Instance.LevelManager is { isPause: true } || UnitBase?.Data is not { Prop: var state })
            return;
        passed += Clock.UnscaledFrameTime;
        if (passed <= Interval)
            return;
        passed -= Interval;
        float left = state[ValueType.PropBubbleCurrent] - state[ValueType.PropBubbleRate] / 100f;
        state[ValueType.PropBubbleCurrent] = (int)Math.Max(left, 0);
    }

    public override void poolInitial()
    {
        base.poolInitial();
        passed = 0;
    }
}
