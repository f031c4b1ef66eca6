using System.Numerics;
using Engine;

namespace Game;

/// <summary>Shows the range of a unit as a ring on the ground while the player is outside this range.</summary>
[ForScripts]
public sealed class RingEffectCompoment : BaseComponent
{
    const int RingId = 10003;

    /// <summary>The ring has a diameter of ten units in its template.</summary>
    const float ScaleOfRadius = 0.2f;

    public EffectBase? ringEffect { get; set; }

    public float EffectEnableDistance { get; private set; }

    public override void Initial()
    {
        if (DBManager.Getinstance().GetRescli_effect(RingId) is not { } row)
            return;
        ringEffect = GameApp.Instance.EffectManager.CreateEffect<EffectWithOwner>(UnitBase, row);
        ringEffect.Start();
        RefreshRing();
    }

    public void SetSize(float radius)
    {
        EffectEnableDistance = radius;
        ringEffect?.SetScale(new Vector3(radius * ScaleOfRadius));
    }

    public void RefreshRing()
    {
        if (ringEffect != null && UnitBase?.Skin is { } skin && GameApp.Instance.UnitManager.PlayerPosition is { } player)
            ringEffect.Show = Vector3.Distance(player, skin.Position) > EffectEnableDistance;
    }

    public override void Update()
    {
        if (Clock.Frame % 2 == 0)
            RefreshRing();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        ringEffect?.Destroy();
        ringEffect = null;
        EffectEnableDistance = 0;
    }
}
