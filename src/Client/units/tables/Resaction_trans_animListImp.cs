namespace PallixResource;

/// <summary>Numbers for the words that tell what a unit does. Of several for one word the last is its own.</summary>
public sealed partial class Resaction_trans_animListImp
{
    readonly Dictionary<string, uint> mStrToInt = [];
    readonly Dictionary<uint, string> mIntToStr = [];
    readonly Dictionary<uint, uint> mIntToInt = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            mStrToInt[row.AnimTag] = (uint)row.ID;
            mIntToStr[(uint)row.ID] = row.AnimTag;
        }
        foreach (var (id, tag) in mIntToStr)
            mIntToInt[id] = GetID(tag);
    }

    /// <summary>0 for an unknown word.</summary>
    public uint GetID(string tag) => mStrToInt.GetValueOrDefault(tag);

    /// <summary>An empty text for an unknown number.</summary>
    public string GetTag(uint id) => mIntToStr.GetValueOrDefault(id, "");

    /// <summary>The number that its word has by itself; an unknown one stays as it is.</summary>
    public uint GetIDByID(uint id) => mIntToInt.GetValueOrDefault(id, id);
}
