namespace Game;

/// <summary>An invisible unit, such as a point that stories refer to.</summary>
[ForScripts]
public sealed class UnitVirtual : UnitBase
{
    public override void SetSkinModule()
    {
        Skin = ObjectPool<UnitSkinVirtual>.New();
        Skin.Initial(this);
    }
}
