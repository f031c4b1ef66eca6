using System.Numerics;

namespace Game;

/// <summary>The skin of an invisible unit. It has a position, but no figure.</summary>
public sealed class UnitSkinVirtual : UnitSkinBase
{
    public override bool Show
    {
        get => false;
        set { }
    }

    public override Vector3 HeadUpPosition => Vector3.Zero;

    public override void Initial(UnitBase parent) => Parent = parent;

    public override void OnUpdate() { }

    public override bool DoAction(string anim, bool loop, string build, string bank, int percent, float speed) => true;
}
