namespace Game;

/// <summary>The tags that describe a situation, and the best matches for them.</summary>
[ForScripts]
public sealed class TagKeyProp : TagProp
{
    /// <summary>Required tags: without all of them, nothing matches.</summary>
    public List<uint> MainTagLst { get; } = [];

    /// <summary>The best match, or several equally good ones.</summary>
    public List<object?> TargetList { get; } = [];

    /// <summary>The tags as text, updated by <see cref="DebugTagKeyPropMsg"/>.</summary>
    public ShowTagKeyProp prop { get; } = new();

    public static new TagKeyProp New(object? target)
    {
        var created = ObjectPool<TagKeyProp>.New();
        created.Initial(target);
        return created;
    }

    /// <returns>Always null, so that the caller can clear its reference.</returns>
    public static TagKeyProp? Delete(TagKeyProp? tag)
    {
        ObjectPool.Push(tag);
        return null;
    }

    public void AddMainTag(uint tag)
    {
        uint id = TagTable.GetIDByID(tag);
        if (tag == 0 || OnlyTagLst.Count > 0)
            return;
        if (!MainTagLst.Contains(id))
            MainTagLst.Add(id);
        AddOneTag(tag);
    }

    /// <summary>Requires a transition between two tags.</summary>
    public void AddToTag(uint from, uint to) => AddMainTag(MakeTag2Tag(TagTable.GetIDByID(from), TagTable.GetIDByID(to)));

    public bool ContainsMainKey(uint tag) => MainTagLst.Contains(TagTable.GetIDByID(tag));

    public override void AddOnlyTag(uint tag)
    {
        base.AddOnlyTag(tag);
        MainTagLst.Clear();
    }

    public void ClearResult() => TargetList.Clear();

    public void AddTarget(object? target) => TargetList.Add(target);

    public void DebugTagKeyPropMsg()
    {
        prop.Reset();
        prop.GetInfoFromTagKeyProp(this);
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        MainTagLst.Clear();
        TargetList.Clear();
        prop.Reset();
    }
}

/// <summary>For debugging: the tags as text.</summary>
[ForScripts]
public sealed class ShowTagKeyProp
{
    public List<string> TagStrLst { get; } = [];

    public List<string> OnlyTagLst { get; } = [];

    public List<string> MainTagLst { get; } = [];

    public void Reset()
    {
        TagStrLst.Clear();
        OnlyTagLst.Clear();
        MainTagLst.Clear();
    }

    public void GetInfoFromTagKeyProp(TagKeyProp key)
    {
        TagStrLst.AddRange(TextsOf(key.TagStrLst));
        OnlyTagLst.AddRange(TextsOf(key.OnlyTagLst));
        MainTagLst.AddRange(TextsOf(key.MainTagLst));
    }

    static IEnumerable<string> TextsOf(List<uint> tags) =>
        tags.Select(DBManager.Getinstance().GetResaction_trans_animList().GetTag).Where(static text => text.Length > 0);
}
