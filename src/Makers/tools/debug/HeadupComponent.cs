namespace Game;

/// <summary>Marks where the name of a unit belongs, so that it can be seen from afar.</summary>
public sealed class HeadupComponent() : UnitLabel("这是它名字的位置！！！！！！", 25)
{
    public int ID;
    public float Length;

    protected override void OnLateFrame() => Show((uint)ID, Length);
}
