/*
 * Creates the effect from row 12011 for its unit in Initial, keeps it in currentEffect, and
 * destroys it in Destroy; if the row is missing, no effect exists and Destroy skips it.
 */
namespace Game;

/// <summary>For scripts: makes a unit wet. Water drips from it.</summary>
[ForScripts]
public sealed class WetComponent : BaseComponent
{
    const int Drops = 12011;

    public EffectBase? currentEffect { get; private set; }

    public override void Initial()
    {
        base.Initial();
        if (DBManager.Getinstance().GetRescli_effect(Drops) is not { } row)
            return;
        currentEffect = GameApp.Instance.EffectManager.CreateEffect<EffectWithOwner>(UnitBase, row);
        currentEffect.Start();
    }

    public override void Destroy()
    {
        currentEffect?.Destroy();
        currentEffect = null;
        base.Destroy();
    }
}
