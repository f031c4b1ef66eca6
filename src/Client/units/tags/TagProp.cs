using System.Globalization;
using System.Text;
using PallixResource;

namespace Game;

/// <summary>
/// Tags such as "night" and "chop" that say what an animation or a state is for. Scripts use them to find the best match for a
/// situation, see <see cref="CompareWithTag"/>.
/// </summary>
[ForScripts]
public partial class TagProp : IObjectPoolItem, IPoolStatus
{
    const string TagTo = "-to-";

    /// <summary>A transition between two tags is a tag too: the first one times this number, plus the second.</summary>
    const uint TransitionFactor = 100000;

    static readonly char[] separators = ['_', ',', '\\', '/'];

    bool isInPool;

    /// <summary>All tags that were ever added. Equal for sets that were built in the same way.</summary>
    public StringBuilder Key { get; } = new();

    public List<uint> TagStrLst { get; } = [];

    /// <summary>As long as there are any, <see cref="TagStrLst"/> stays empty.</summary>
    public List<uint> OnlyTagLst { get; } = [];

    /// <summary>The object that the tags belong to.</summary>
    public object? mTarget { get; private set; }

    public bool BLoop { get; private set; }

    bool IPoolStatus.InPool => isInPool;

    protected static Resaction_trans_animListImp TagTable => DBManager.Getinstance().GetResaction_trans_animList();

    public static TagProp New(object? target)
    {
        var created = ObjectPool<TagProp>.New();
        created.Initial(target);
        return created;
    }

    public static void Delete(TagProp? tag) => ObjectPool.Push(tag);

    public static uint MakeTag2Tag(uint from, uint to) => from * TransitionFactor + to;

    public virtual void Initial(object? target) => mTarget = target;

    public void AddTag(uint tag) => AddOneTag(tag);

    public void AddOneTag(uint tag)
    {
        uint id = TagTable.GetIDByID(tag);
        if (tag == 0 || OnlyTagLst.Count > 0 || TagStrLst.Contains(id))
            return;
        BLoop |= id == tag_loop;
        TagStrLst.Add(id);
        Key.Append(CultureInfo.InvariantCulture, $"_{id}");
    }

    public virtual void AddOnlyTag(uint tag)
    {
        TagStrLst.Clear();
        uint id = TagTable.GetIDByID(tag);
        if (OnlyTagLst.Contains(id))
            return;
        OnlyTagLst.Add(id);
        Key.Append(CultureInfo.InvariantCulture, $"_Only{id}");
    }

    /// <param name="text">The name of an animation, such as "chop_side.anim" or "idle-to-run".</param>
    public void AddTagFromString(string text)
    {
        string[] pieces = text.Split('.');
        foreach (string piece in pieces.Length > 1 ? pieces[..^1] : pieces)
        {
            foreach (string part in piece.Split(separators))
            {
                if (TagTable.GetID(part.ToLowerInvariant()) is not 0 and var word)
                    AddOneTag(word);
                else if (part.Split(TagTo) is [var from, var to] && TagTable.GetID(from) != 0 && TagTable.GetID(to) != 0)
                    AddOneTag(MakeTag2Tag(TagTable.GetID(from), TagTable.GetID(to)));
            }
        }
    }

    public void AddTagFromString(List<string> texts) => texts.ForEach(AddTagFromString);

    public bool ContainsKey(uint tag) => TagStrLst.Contains(TagTable.GetIDByID(tag));

    public bool BHaveOnlyTag(uint tag) => OnlyTagLst.Contains(TagTable.GetIDByID(tag));

    public bool BHaveTag(IReadOnlyList<uint> tags) => tags.All(ContainsKey);

    /// <summary>Keeps the tags in <see cref="OnlyTagLst"/>.</summary>
    public void Clear()
    {
        TagStrLst.Clear();
        Key.Clear();
        BLoop = false;
    }

    /// <summary>
    /// Whether this matches the key better than the best match so far: it has more of the requested tags, or as many of them and fewer
    /// that weren't requested. The key collects the targets of all equally good matches.
    /// </summary>
    public bool CompareWithTag(TagProp best, TagKeyProp key)
    {
        if (!BHaveTag(key.MainTagLst) || !BHaveTag(key.OnlyTagLst))
            return false;
        var own = KeyCache.Instance.GetKeyCacheItem(this, key);
        var other = KeyCache.Instance.GetKeyCacheItem(best, key);
        int order = (own.SameCount, -own.LeftCount).CompareTo((other.SameCount, -other.LeftCount));
        if (order < 0)
            return false;
        if (order > 0)
            key.ClearResult();
        key.AddTarget(mTarget);
        return order > 0;
    }

    public virtual void poolInitial() => isInPool = false;

    public virtual void poolRecycle()
    {
        isInPool = true;
        Clear();
        OnlyTagLst.Clear();
        mTarget = null;
    }
}
