namespace Game;

/// <summary>An animation that the server wants a unit to play.</summary>
[ForScripts]
public sealed class AnimState_Play : ObjectPoolItem<AnimState_Play>
{
    float speed;

    public string Animname { get; set; } = "";

    /// <summary>Empty to keep the current build.</summary>
    public string Build { get; set; } = "";

    /// <summary>Empty for the unit's default bank.</summary>
    public string Bank { get; set; } = "";

    public uint ObjId { get; set; }

    public bool Isloop { get; set; }

    /// <summary>How much of the animation is played; 0 for all.</summary>
    public int Percent { get; set; }

    /// <summary>1 is the normal speed; 0 means the same.</summary>
    public float Speed
    {
        get => speed == 0 ? 1 : speed;
        set => speed = value;
    }

    public void Reset()
    {
        Animname = Build = Bank = "";
        ObjId = 0;
        Isloop = false;
        Percent = 0;
        speed = 1;
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        Reset();
    }
}
