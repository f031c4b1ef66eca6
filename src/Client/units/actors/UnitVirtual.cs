namespace Game;

/// <summary>A unit that nobody sees.</summary>
[ForScripts]
public sealed class UnitVirtual : UnitBase
{
    public override void SetSkinModule()
    {
        Skin = ObjectPool<UnitSkinVirtual>.New();
        Skin.Initial(this);
    }
}
