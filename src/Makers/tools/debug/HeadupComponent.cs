namespace Game;

/// <summary>Marks the position of a unit's name with a large text, which says "This is where its name is".</summary>
public sealed class HeadupComponent() : UnitLabel("这是它名字的位置！！！！！！", 25)
{
    public int ID;
    public float Length;

    protected override void OnLateFrame() => Show((uint)ID, Length);
}
