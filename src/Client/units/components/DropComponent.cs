using System.Numerics;
using Engine;

namespace Game;

/// <summary>Makes a new unit fly in an arc from where it was dropped to its position.</summary>
public sealed class DropComponent : BaseComponent
{
    public Vector3 startPos { get; private set; }

    public Vector3 endPos { get; private set; }

    /// <summary>The duration of the flight in seconds.</summary>
    public float duration { get; set; } = 0.5f;

    /// <summary>The height of the arc.</summary>
    public float height { get; set; } = 1;

    public double startTime { get; private set; }

    /// <summary>The progress: 0 at the start, 1 or more at the end.</summary>
    public float StepX => (float)(Clock.GameTime - startTime) / duration;

    /// <summary>The height of the start position, which falls to 0 during the flight.</summary>
    public float StepY => (1 - StepX) * startPos.Y;

    public override Vector3 LocalPosition
    {
        get
        {
            float t = StepX;
            if (t >= 1)
                return Vector3.Zero;
            var offset = Vector3.Lerp(startPos, endPos, Math.Clamp(t, 0, 1)) - endPos;
            return offset with { Y = MathF.Sin(t * MathF.PI) * height + StepY };
        }
    }

    public void setStartEndInfo(Vector3 start, Vector3 end)
    {
        (startPos, endPos) = (start, end);
        startTime = Clock.GameTime;
    }

    public override void Update()
    {
        Parent!.UpdateAdditionPosition();
        if (StepX >= 1)
            Enable = false;
    }

    public override void poolInitial()
    {
        base.poolInitial();
        startPos = endPos = Vector3.Zero;
        duration = 0.5f;
        height = Dice.Range(0.3f, 2);
        startTime = 0;
    }
}
