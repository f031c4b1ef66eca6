namespace Game;

/// <summary>Where one asset lies: in which bundle, and by which name there.</summary>
public class ResourceItem : IModel, IReset
{
    [ConfigEditorField(-1)]
    public float LastUseTime;

    [ConfigEditorField(-1)]
    public object? Obj;

    /// <summary>Of the asset, as the packer noted it.</summary>
    [ProtoNumber(21)]
    public int Size;

    [ProtoNumber(22)]
    public string AssetName = "";

    /// <summary>The bundle's file, below one of the program's folders.</summary>
    [ProtoNumber(23)]
    public string AssetBundle = "";

    /// <summary>The key by which everybody asks for the asset.</summary>
    [ProtoNumber(24)]
    public string AssetRelPath = "";

    [ProtoNumber(26)]
    [ConfigEditorField(11001)]
    public string Comments = "";

    [ProtoNumber(27)]
    [ConfigEditorField(11000)]
    public int ID;

    int references;

    public int RefCount
    {
        get => references;
        set => references = Math.Max(value, 0);
    }

    public virtual int GetOrderKey() => ID;

    public virtual void SetOrderKey(int key) => ID = key;

    public virtual string GetComments() => Comments;

    public virtual void Reset() => Obj = null;
}
