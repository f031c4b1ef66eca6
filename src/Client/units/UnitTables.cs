using System.Globalization;
using System.Numerics;
using Game;

namespace PallixResource;

/// <summary>How things show the actions done with them.</summary>
public sealed partial class ResArtActionConfigListImp
{
    readonly Dictionary<int, ArtAction> byId = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
            GetItemAndAdd(row.ResID).AddConfig(row);
    }

    public ArtAction GetItemAndAdd(int resId) => GetItem(resId) ?? (byId[resId] = new ArtAction());

    public ArtAction? GetItem(int resId) => byId.GetValueOrDefault(resId);

    public ArtActionItem? GetArtActionItem(int resId, string actionName) =>
        resId == 0 ? null : GetItem(resId)?.GetItem(actionName);
}

/// <summary>How units of a template show a state.</summary>
public sealed partial class ResArtActorStateConfigListImp
{
    readonly Dictionary<string, ResArtActorStateConfig> actorStateConfigDict = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
            actorStateConfigDict.TryAdd($"{row.ID}_{row.ActorStateName}", row);
    }

    /// <param name="state">The number of its word.</param>
    public ResArtActorStateConfig? GetActorStateConfig(uint templateId, uint state)
    {
        string tag = DBManager.Getinstance().GetResaction_trans_animList().GetTag(state);
        return actorStateConfigDict.GetValueOrDefault($"{templateId}_{tag}");
    }
}

/// <summary>Numbers for the words that tell what a unit does. Of several for one word the last is its own.</summary>
public sealed partial class Resaction_trans_animListImp
{
    readonly Dictionary<string, uint> nameToNumber = [];
    readonly Dictionary<uint, string> numberToName = [];
    readonly Dictionary<uint, uint> numberToNumber = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            nameToNumber[row.AnimTag] = (uint)row.ID;
            numberToName[(uint)row.ID] = row.AnimTag;
        }
        foreach (var (id, tag) in numberToName)
            numberToNumber[id] = GetID(tag);
    }

    /// <summary>0 for an unknown word.</summary>
    public uint GetID(string tag) => nameToNumber.GetValueOrDefault(tag);

    /// <summary>An empty text for an unknown number.</summary>
    public string GetTag(uint id) => numberToName.GetValueOrDefault(id, "");

    /// <summary>The number that its word has by itself; an unknown one stays as it is.</summary>
    public uint GetIDByID(uint id) => numberToNumber.GetValueOrDefault(id, id);
}

/// <summary>How high above units of a template their name floats.</summary>
public sealed partial class ResallprefabsListImp
{
    Dictionary<string, Resallprefabs> byPrefab = [];

    public override void FormatData() => byPrefab = RowsBy(row => row.Prefab);

    public Resallprefabs? GetPrefab(string prefab) => byPrefab.GetValueOrDefault(prefab);
}

/// <summary>What creatures are like, by the names of their templates.</summary>
public sealed partial class ResanimonsterfigListImp
{
    public Dictionary<string, Resanimonsterfig> Dict { get; private set; } = [];

    public override void FormatData() => Dict = RowsBy(row => row.Name);

    public Resanimonsterfig? GetByPrefab(string prefab) => Dict.GetValueOrDefault(prefab);
}

/// <summary>The buffs that units can have.</summary>
public sealed partial class Resbuff_statusListImp
{
    public override void FormatData() => AnalyzeEffectField();

    public void AnalyzeEffectField()
    {
        foreach (var row in Rows)
        {
            row.SplitBuffPositionField();
            row.SplitEffectField();
        }
    }
}

/// <summary>What the player's handbook tells about creatures and things.</summary>
public sealed partial class ReshandbookListImp
{
    public Dictionary<string, Reshandbook> Dict { get; private set; } = [];

    public override void FormatData() => Dict = RowsBy(row => row.Prefab);

    public Reshandbook? GetItemByPreafab(string prefab) => Dict.GetValueOrDefault(prefab);

    public bool CheckPrefabIsBoss(string prefab) => GetItemByPreafab(prefab)?.IsBoss == true;
}

/// <summary>The numbers of unit templates.</summary>
public sealed partial class Resprefab2templateListImp
{
    Dictionary<string, Resprefab2template> byPrefab = [];

    public override void FormatData() => byPrefab = RowsBy(row => row.Name);

    /// <summary>0 when the name has none.</summary>
    public int GetTemplateId(string name) => byPrefab.GetValueOrDefault(name)?.Id ?? 0;

    /// <summary>An empty text when nothing has that number.</summary>
    public string GetName(int templateId) => Find(templateId)?.Name ?? "";
}

/// <summary>How much room units of a template take.</summary>
public sealed partial class ResprefabradiusListImp
{
    Dictionary<string, Resprefabradius> byPrefab = [];

    public override void FormatData() => byPrefab = RowsBy(row => row.Preafab);

    public Resprefabradius? GetEntity(string prefabName) => byPrefab.GetValueOrDefault(prefabName);
}

/// <summary>The skills that players learn.</summary>
public sealed partial class ResskillListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (!string.IsNullOrWhiteSpace(row.TargetRange))
                row.TargetRangeLst = ReadMasks(row.TargetRange);
            if (row.AOErectangle.Split(',') is [var width, var length])
                row.SkillRect = new Vector2(ReadNumber(width), ReadNumber(length));
        }
    }

    static List<int> ReadMasks(string cell)
    {
        var masks = new List<int>();
        foreach (string part in cell.Split(' '))
        {
            if (int.TryParse(part, NumberStyles.Integer, CultureInfo.InvariantCulture, out int mask))
                masks.Add(mask);
        }
        return masks;
    }

    static float ReadNumber(string text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : 0;
}

/// <summary>The templates whose units stay, however far they are from the camera.</summary>
public sealed partial class RessquaredUnitBlackLstListImp
{
    readonly HashSet<string> blackLst = [];

    public override void FormatData() => blackLst.UnionWith(Rows.Select(row => row.Prefab.Trim()));

    public bool IsInBlackLst(string prefab) => blackLst.Contains(prefab.Trim());
}

/// <summary>What structures are like, and which tags they have and accept.</summary>
public sealed partial class Resstructure_templateListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
            row.Initial();
    }
}
