namespace Game;

/// <summary>For scripts: marks a unit while the component is enabled.</summary>
[ForScripts]
public sealed class TargetComponent : BaseComponent
{
    EffectWithOwner? effect;

    /// <summary>1 for a special mark.</summary>
    public int TargetType { get; set; }

    string ResId => TargetType == 1 ? "1007" : "1006";

    public override void OnEnable()
    {
        base.OnEnable();
        effect?.Destroy();
        effect = Enable ? GameApp.Instance.EffectManager.CreateEffect<EffectWithOwner>(UnitBase, ResId) : null;
        effect?.Start();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        effect?.Destroy();
        (effect, TargetType) = (null, 0);
    }
}
