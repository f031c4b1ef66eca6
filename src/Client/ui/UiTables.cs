using System.Globalization;
using Engine;
using Game;

namespace PallixResource;

/// <summary>How the action buttons choose their targets.</summary>
public sealed partial class ResActBtnCfgListImp
{
    Dictionary<int, ResActBtnCfg> lookUp = [];

    public override void FormatData()
    {
        lookUp = RowsBy(row => CalIndex(row.BtnID, row.OptMode, row.TargetSortFilter));
        foreach (var row in Rows)
        {
            row.LTargetFilterLst.AddRange(ParseNumbers(row.TargetFilterLink, row.ID));
            row.LInvalidLockType.AddRange(ParseNumbers(row.InvalidLockType, row.ID));
            if (row.PreSelectBlackLst != "")
                row.LPreSelectBlackLst.UnionWith(row.PreSelectBlackLst.Split(','));
            if (row.SwitchBlackLst != "")
                row.SwitchBlackItems.UnionWith(row.SwitchBlackLst.Split(','));
        }
    }

    public int CalIndex(int button, int mode, int sorting) => sorting | button << 20 | mode << 10;

    public ResActBtnCfg? GetConfig(int button, int mode, int sorting) =>
        lookUp.GetValueOrDefault(CalIndex(button, mode, sorting));

    /// <summary>The button's first row.</summary>
    public ResActBtnCfg? GetConfig(int button) => lookUp.Values.FirstOrDefault(row => row.BtnID == button);

    /// <summary>Skips parts that aren't numbers.</summary>
    static IEnumerable<int> ParseNumbers(string cell, int row)
    {
        if (cell == "")
            yield break;
        foreach (string piece in cell.Split(','))
        {
            if (int.TryParse(piece, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number))
                yield return number;
            else
                Log.Error($"Row {row} of the action buttons has \"{piece}\" instead of a number");
        }
    }
}

/// <summary>The tabs of the windows.</summary>
public sealed partial class ResTabgroupListImp
{
    Dictionary<int, List<ResTabgroup>>? kindFilter;

    /// <summary>The tabs of each kind, ordered by the column Sort.</summary>
    public Dictionary<int, List<ResTabgroup>> KindFilter => kindFilter ??=
        Rows.OrderBy(row => row.Sort).GroupBy(row => row.Kind).ToDictionary(kind => kind.Key, kind => kind.ToList());
}

/// <summary>How units are locked on to.</summary>
public sealed partial class ResTargetLockListImp
{
    public ResTargetLock? GetPlayerLockInfo() => Rows.FirstOrDefault(row => row.Name.Contains("player"));
}

/// <summary>The windows and texts that actions show before they are run, by target and used item.</summary>
public sealed partial class Resaction_uiListImp
{
    Dictionary<string, Resaction_ui> byActionAndPrefab = [];

    public override void FormatData() =>
        byActionAndPrefab = RowsBy(row => GetActionPrefabKey(row.Action, row.Prefab, row.ItemPrefab));

    public string GetActionPrefabKey(int action, string? prefab, string? itemPrefab) =>
        $"{action}&{NameOrPlaceholder(prefab)}&{NameOrPlaceholder(itemPrefab)}";

    /// <summary>The row for exactly this target and item, or the action's default row.</summary>
    public Resaction_ui? GetEntityByActionAndPrefabAndItemPrefab(int action, string? prefab, string? itemPrefab) =>
        byActionAndPrefab.GetValueOrDefault(GetActionPrefabKey(action, prefab, itemPrefab)) ??
        byActionAndPrefab.GetValueOrDefault(GetActionPrefabKey(action, "", ""));

    static string NameOrPlaceholder(string? name) => string.IsNullOrEmpty(name) ? "!" : name;
}

/// <summary>The actions that buttons offer.</summary>
public sealed partial class ResactionbuttonListImp
{
    static readonly List<int> attackBtnLst = [];
    static readonly List<int> mainBtnLst = [];
    static readonly List<int> subBtnLst = [];

    public override void FormatData()
    {
        Fill(attackBtnLst, ResactionbuttonExtension.IsAttackAction);
        Fill(mainBtnLst, ResactionbuttonExtension.IsMainBtnAction);
        Fill(subBtnLst, ResactionbuttonExtension.IsSubBtnAction);
    }

    /// <summary>The ids of the attack button's actions; empty until the table is loaded.</summary>
    public static List<int> GetAttackActions() => attackBtnLst;

    /// <inheritdoc cref="GetAttackActions"/>
    public static List<int> GetMainActions() => mainBtnLst;

    /// <inheritdoc cref="GetAttackActions"/>
    public static List<int> GetSubActions() => subBtnLst;

    void Fill(List<int> actions, Func<Resactionbutton, bool> hasType)
    {
        actions.Clear();
        actions.AddRange(Rows.Where(hasType).Select(row => row.ID));
    }
}

/// <summary>Buttons that each replace the buttons of several actions.</summary>
public sealed partial class Resactionbutton_mergeListImp
{
    const int FirstMergeId = 10000;

    readonly Dictionary<int, Resactionbutton_merge> mergeActionLookup = [];
    readonly Dictionary<int, int> mergeAction2ActionLookup = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            mergeActionLookup[CalMergeID(row.ID)] = row;
            AddActions(row);
        }
    }

    public int CalMergeID(int id) => id + FirstMergeId;

    /// <summary>The merged button of an action; 0 if the action has its own button.</summary>
    public int FindMergeID(int action) => mergeAction2ActionLookup.GetValueOrDefault(action);

    public Resactionbutton_merge? FindMergeMsg(int mergeId) => mergeActionLookup.GetValueOrDefault(mergeId);

    /// <summary>Skips invalid parts.</summary>
    void AddActions(Resactionbutton_merge row)
    {
        int button = CalMergeID(row.ID);
        foreach (string piece in row.MergeID.Replace('{', ' ').Replace('}', ' ').Split(','))
        {
            if (!int.TryParse(piece, NumberStyles.Integer, CultureInfo.InvariantCulture, out int action))
            {
                Log.Error("Error excel analyze.Error format MergeID.Can not Parse Int. " +
                    $"Error excel:actionbutton_merge,Error ID:{row.ID}");
                continue;
            }
            row.ActionIDLst.Add(action);
            if (mergeAction2ActionLookup.TryGetValue(action, out int before))
            {
                Log.Error("Error excel analyze.Repeat MergeID in multilines. " +
                    $"Before MergeID:{action},Before ID:{before},After MergeID:{action},After ID:{row.ID}");
            }
            mergeAction2ActionLookup[action] = button;
        }
    }
}

/// <summary>The tags for the states of properties.</summary>
public sealed partial class ResstateTabListImp
{
    readonly Dictionary<int, Dictionary<int, uint>> tagsByValueType = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (!tagsByValueType.TryGetValue(row.ValueType, out var tags))
                tagsByValueType[row.ValueType] = tags = [];
            tags[row.State] = (uint)row.MeisuState;
        }
    }

    /// <summary>0 for an unknown state; all bits for an unknown property.</summary>
    public uint GetMeisuTag(int ValueType, int state) =>
        tagsByValueType.TryGetValue(ValueType, out var tags) ? tags.GetValueOrDefault(state) : uint.MaxValue;
}
