using System.Globalization;
using System.Numerics;
using Game;

namespace PallixResource;

/// <summary>How objects show the actions that players use on them.</summary>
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

    /// <param name="state">The id of the state's tag.</param>
    public ResArtActorStateConfig? GetActorStateConfig(uint templateId, uint state)
    {
        string tag = DBManager.Getinstance().GetResaction_trans_animList().GetTag(state);
        return actorStateConfigDict.GetValueOrDefault($"{templateId}_{tag}");
    }
}

/// <summary>Ids for the tags that describe what a unit does. If a tag has several ids, the last one is its main id.</summary>
public sealed partial class Resaction_trans_animListImp
{
    readonly Dictionary<string, uint> nameToId = [];
    readonly Dictionary<uint, string> idToName = [];
    readonly Dictionary<uint, uint> idToMainId = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            nameToId[row.AnimTag] = (uint)row.ID;
            idToName[(uint)row.ID] = row.AnimTag;
        }
        foreach (var (id, tag) in idToName)
            idToMainId[id] = GetID(tag);
    }

    /// <returns>0 for an unknown tag.</returns>
    public uint GetID(string tag) => nameToId.GetValueOrDefault(tag);

    /// <returns>An empty text for an unknown id.</returns>
    public string GetTag(uint id) => idToName.GetValueOrDefault(id, "");

    /// <summary>The main id of a tag, given any of its ids. Unknown ids are returned unchanged.</summary>
    public uint GetIDByID(uint id) => idToMainId.GetValueOrDefault(id, id);
}

/// <summary>The height of the names above units of a template.</summary>
public sealed partial class ResallprefabsListImp
{
    Dictionary<string, Resallprefabs> byPrefab = [];

    public override void FormatData() => byPrefab = RowsBy(row => row.Prefab);

    public Resallprefabs? GetPrefab(string prefab) => byPrefab.GetValueOrDefault(prefab);
}

/// <summary>Creatures by the names of their templates.</summary>
public sealed partial class ResanimonsterfigListImp
{
    public Dictionary<string, Resanimonsterfig> Dict { get; private set; } = [];

    public override void FormatData() => Dict = RowsBy(row => row.Name);

    public Resanimonsterfig? GetByPrefab(string prefab) => Dict.GetValueOrDefault(prefab);
}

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

/// <summary>The entries of the player's handbook about creatures and objects.</summary>
public sealed partial class ReshandbookListImp
{
    public Dictionary<string, Reshandbook> Dict { get; private set; } = [];

    public override void FormatData() => Dict = RowsBy(row => row.Prefab);

    public Reshandbook? GetItemByPreafab(string prefab) => Dict.GetValueOrDefault(prefab);

    public bool CheckPrefabIsBoss(string prefab) => GetItemByPreafab(prefab)?.IsBoss == true;
}

/// <summary>The ids of unit templates.</summary>
public sealed partial class Resprefab2templateListImp
{
    Dictionary<string, Resprefab2template> byPrefab = [];

    public override void FormatData() => byPrefab = RowsBy(row => row.Name);

    /// <returns>0 for an unknown name.</returns>
    public int GetTemplateId(string name) => byPrefab.GetValueOrDefault(name)?.Id ?? 0;

    /// <returns>An empty text for an unknown id.</returns>
    public string GetName(int templateId) => Find(templateId)?.Name ?? "";
}

/// <summary>The sizes of units by prefab.</summary>
public sealed partial class ResprefabradiusListImp
{
    Dictionary<string, Resprefabradius> byPrefab = [];

    public override void FormatData() => byPrefab = RowsBy(row => row.Preafab);

    public Resprefabradius? GetEntity(string prefabName) => byPrefab.GetValueOrDefault(prefabName);
}

/// <summary>The skills that players can learn.</summary>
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

/// <summary>Prefabs whose units exist even outside the camera's view.</summary>
public sealed partial class RessquaredUnitBlackLstListImp
{
    readonly HashSet<string> blackLst = [];

    public override void FormatData() => blackLst.UnionWith(Rows.Select(row => row.Prefab.Trim()));

    public bool IsInBlackLst(string prefab) => blackLst.Contains(prefab.Trim());
}

/// <summary>Structures, with the tags that they have and accept.</summary>
public sealed partial class Resstructure_templateListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
            row.Initial();
    }
}
