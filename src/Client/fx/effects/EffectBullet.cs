using System.Numerics;
using Engine;

namespace Game;

/// <summary>Flies to a place or after a unit, faster and faster, bursts there and ends.</summary>
[ForScripts]
public sealed class EffectBullet : EffectBase
{
    /// <summary>Between feet and head of most.</summary>
    const float BreastHeight = 1.5f;

    const float Arrived = 0.01f;

    // Kinds of flight, by the row's Fxtype.
    const int Wobbling = 1;
    const int InArc = 2;

    /// <summary>How high it rises, compared with the way.</summary>
    const float HeightOfArc = 0.16f;

    Vector3 startPos;
    Vector3? endPos;
    UnitBase? targetUnit;
    float endHeight = BreastHeight;
    float elapsedTime;

    public EffectBullet() => currentEffectHeight = BreastHeight;

    /// <summary>The row of the effect that it bursts with; 0: none.</summary>
    public int AfterEffectID { get; set; }

    /// <summary>A target that is gone leaves its last place; who was given neither ends where it began.</summary>
    public Vector3 EndPos
    {
        get
        {
            if (targetUnit is { Alive: true, Skin: { } skin })
                endPos = trasPos(skin.Position, endHeight);
            return endPos ?? startPos;
        }
    }

    public override Vector3 Position => Vector3.Lerp(startPos, EndPos, Done);

    /// <summary>The part of the way that lies behind it.</summary>
    float Done => LifeTime > 0 ? MathF.Pow(Math.Min(elapsedTime / LifeTime, 1), 2) : 1;

    public EffectBullet SetStart(Vector3 place)
    {
        startPos = place + (CameraTransf?.Up ?? Vector3.UnitY) * currentEffectHeight;
        return this;
    }

    public EffectBullet SetEndPos(Vector3 place)
    {
        endPos = trasPos(place, endHeight);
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
        if (DelayRemove || poolDestroyed || Vector3.Distance(Position, EndPos) > Arrived)
            return;
        if (DBManager.Getinstance().GetRescli_effect(AfterEffectID) is { } burst)
            GameApp.Instance.EffectManager.ShowAt(burst, Position);
        Destroy();
    }

    protected override void SyncTransformInfo()
    {
        if (EffectObj is not { } shown)
            return;
        var way = EndPos - startPos;
        float length = way.Length();
        float done = Done;
        float arc = effectInfo is { Fxtype: InArc } ? 4 * HeightOfArc * length : 0;
        float climbs = length > 0 ? MathF.Atan(arc * (1 - 2 * done) / length) : 0;
        shown.Transform.LocalPosition = Position + new Vector3(0, arc * done * (1 - done), 0);
        shown.Transform.LocalEulerAngles =
            new Vector3(float.RadiansToDegrees(-climbs), float.RadiansToDegrees(MathF.Atan2(way.X, way.Z)), 0);
        const float quickly = 15;
        if (effectInfo is { Fxtype: Wobbling } && shown.Transform.Children is [var inner, ..])
            inner.LocalPosition = new Vector3((float)Math.Sin(Clock.GameTime * quickly), 0, 0);
    }
}
