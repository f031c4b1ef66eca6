using System.Numerics;
using Engine;

namespace Game;

/// <summary>A projectile: flies to a position or unit with growing speed, and explodes there.</summary>
[ForScripts]
public sealed class EffectBullet : EffectBase
{
    /// <summary>The usual height of start and end above the ground.</summary>
    const float UsualHeight = 1.5f;

    const float ArrivalDistance = 0.01f;

    // Values of Fxtype.
    const int Wobbling = 1;
    const int InArc = 2;

    /// <summary>The height of the arc, relative to the distance.</summary>
    const float HeightOfArc = 0.16f;

    Vector3 startPos;
    Vector3? endPos;
    UnitBase? targetUnit;
    float endHeight = UsualHeight;
    float elapsedTime;

    public EffectBullet() => currentEffectHeight = UsualHeight;

    /// <summary>The table row of the explosion; 0 if there is none.</summary>
    public int AfterEffectID { get; set; }

    /// <summary>The target's current or last position, or the one from <see cref="SetEndPos"/>. Without either, the start.</summary>
    public Vector3 EndPos
    {
        get
        {
            if (targetUnit is { Alive: true, Skin: { } skin })
                endPos = trasPos(skin.Position, endHeight);
            return endPos ?? startPos;
        }
    }

    public override Vector3 Position => Vector3.Lerp(startPos, EndPos, Progress);

    /// <summary>The completed part of the flight.</summary>
    float Progress => LifeTime > 0 ? MathF.Pow(Math.Min(elapsedTime / LifeTime, 1), 2) : 1;

    public EffectBullet SetStart(Vector3 position)
    {
        startPos = position + (CameraTransf?.Up ?? Vector3.UnitY) * currentEffectHeight;
        return this;
    }

    public EffectBullet SetEndPos(Vector3 position)
    {
        endPos = trasPos(position, endHeight);
        return this;
    }

    public EffectBullet SetEndTarget(UnitBase unit)
    {
        targetUnit = unit;
        return this;
    }

    public EffectBullet SetEndHeight(float height)
    {
        endHeight = height;
        return this;
    }

    public override void Update()
    {
        if (!DelayRemove)
            elapsedTime += Clock.FrameTime;
        base.Update();
        if (DelayRemove || poolDestroyed || Vector3.Distance(Position, EndPos) > ArrivalDistance)
            return;
        if (DBManager.Getinstance().GetRescli_effect(AfterEffectID) is { } explosionRow)
            GameApp.Instance.EffectManager.ShowAt(explosionRow, Position);
        Destroy();
    }

    protected override void SyncTransformInfo()
    {
        if (EffectGameObjectRoot is not { } shown)
            return;
        var offset = EndPos - startPos;
        float length = offset.Length();
        float progress = Progress;
        float arc = effectInfo is { Fxtype: InArc } ? 4 * HeightOfArc * length : 0;
        float climbAngle = length > 0 ? MathF.Atan(arc * (1 - 2 * progress) / length) : 0;
        shown.Transform.LocalPosition = Position + new Vector3(0, arc * progress * (1 - progress), 0);
        shown.Transform.LocalEulerAngles =
            new Vector3(float.RadiansToDegrees(-climbAngle), float.RadiansToDegrees(MathF.Atan2(offset.X, offset.Z)), 0);
        const float WobbleSpeed = 15;
        if (effectInfo is { Fxtype: Wobbling } && shown.Transform.Children is [var inner, ..])
            inner.LocalPosition = new Vector3((float)Math.Sin(Clock.GameTime * WobbleSpeed), 0, 0);
    }
}
