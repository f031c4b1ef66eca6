namespace Game;

/// <summary>The location of an asset: its bundle and its name there.</summary>
[ForScripts]
public class ResourceItem : IModel, IReset
{
    [ConfigEditorField(-1)]
    public float LastUseTime;

    [ConfigEditorField(-1)]
    public object? Obj;

    /// <summary>The size of the asset in bytes.</summary>
    [ProtoNumber(21)]
    public int Size;

    [ProtoNumber(22)]
    public string AssetName = "";

    /// <summary>The bundle's path, relative to the packaged or downloaded files.</summary>
    [ProtoNumber(23)]
    public string AssetBundle = "";

    /// <summary>The key for loading the asset.</summary>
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
