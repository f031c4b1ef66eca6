using System.Globalization;
using System.Numerics;
using Engine;
using Game;
using Google.Protobuf.Reflection;

namespace PallixResource;

/// <summary>The skins for buildings at home.</summary>
public sealed partial class ResHomeStructureAvatarListImp
{
    readonly Dictionary<string, List<string>> skinsByStructure = [];
    readonly Dictionary<(string Structure, string Skin), ResHomeStructureAvatar> rowsBySkin = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (!rowsBySkin.TryAdd((row.HomeStructure, row.Avatar), row))
            {
                Log.Error($"Row {row.ID} defines the skin \"{row.Avatar}\" of \"{row.HomeStructure}\" again, and is ignored");
                continue;
            }
            if (!skinsByStructure.TryGetValue(row.HomeStructure, out var skins))
                skinsByStructure[row.HomeStructure] = skins = [];
            skins.Add(row.Avatar);
        }
    }

    /// <param name="build">The name of the skin.</param>
    public ResHomeStructureAvatar? GetConfigByBuild(string prefab, string build) => rowsBySkin.GetValueOrDefault((prefab, build));

    /// <summary>Returns the names of a structure's skins.</summary>
    public List<string>? GetBuildingsByPrefab(string prefab) => skinsByStructure.GetValueOrDefault(prefab);
}

/// <summary>The decorations for homes.</summary>
public sealed partial class ResdecorationListImp
{
    Dictionary<string, Resdecoration> dict = [];

    public override void FormatData() => dict = RowsBy(row => row.PrefabName);

    public Resdecoration? GetItemByPrefabName(string name) => dict.GetValueOrDefault(name);
}

/// <summary>The furniture that players can sit on.</summary>
public sealed partial class Reshome_interactive_buildingListImp
{
    public Dictionary<string, Reshome_interactive_building> HomeInterActiveBuildDic = [];

    public override void FormatData() => HomeInterActiveBuildDic = RowsBy(row => row.Prefab);
}

/// <summary>The price of each area at home.</summary>
public sealed partial class ReshomeareaopenListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            row.NeedCurrencyDict = row.NeedCurrency.ToPairsOrNone();
            row.NeedItemDict = row.NeedItem.ToPairsOrNone();
        }
    }
}

/// <summary>The layout of the areas at home. Each row of the table is a row of tiles, from north to south.</summary>
public sealed partial class ReshomeareastartListImp
{
    /// <summary>The area of each tile, row by row.</summary>
    public readonly List<int> TileIndex = [];

    public int Width { get; set; }

    public int Height { get; set; }

    public override void FormatData()
    {
        FieldDescriptor[] tiles =
            [.. Reshomeareastart.Descriptor.Fields.InFieldNumberOrder().Where(column => column.Name.StartsWith("Row"))];
        TileIndex.AddRange(Rows.SelectMany(row => tiles.Select(tile => (int)tile.Accessor.GetValue(row))));
        Height = dictTable.Count;
        Width = Height == 0 ? 0 : tiles.Length;
    }
}

/// <summary>The structures that players can build at home.</summary>
public sealed partial class ReshomestructureListImp
{
    public readonly Dictionary<string, Reshomestructure> Dic = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
            Dic.TryAdd(row.Structurename, row);
    }

    public bool GetResData(string name, out Reshomestructure? row) => Dic.TryGetValue(name, out row);

    /// <exception cref="KeyNotFoundException">There is no such structure.</exception>
    public Reshomestructure GetResData(string name) => Dic[name];
}

/// <summary>The functions of the structures at home.</summary>
public sealed partial class Reshomestructure_globalListImp
{
    public readonly Dictionary<string, Reshomestructure_global> Reshomestructures = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (!Reshomestructures.TryAdd(row.Structure, row)
                || row.Relativecoordinate.Replace('{', ' ').Replace('}', ' ').Split(',') is not [var right, var away, ..])
                continue;
            if (TryRead(right, out float x) && TryRead(away, out float y))
                row.Offset = new Vector2(x, y);
            else
                Log.Error($"The structure {row.ID} has an invalid position for its users: \"{row.Relativecoordinate}\"");
        }

        static bool TryRead(string text, out float number) =>
            float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out number);
    }

    public Reshomestructure_global? FindItemByPrefab(string prefab) =>
        prefab == "" ? null : Reshomestructures.GetValueOrDefault(prefab);
}

/// <summary>The upgrades of the structures at home. Looking up a name returns the first level.</summary>
public sealed partial class ReshomestructurelevelListImp
{
    public readonly Dictionary<string, Reshomestructurelevel> Dic = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
            Dic.TryAdd(row.Structure, row);
    }

    public bool GetResData(string name, out Reshomestructurelevel? row) => Dic.TryGetValue(name, out row);
}

/// <summary>The icons on the minimap.</summary>
public sealed partial class ResminimapiconListImp
{
    /// <summary>The highest priority of any icon.</summary>
    public static int LayerMax { get; private set; } = 40;

    public override void FormatData() => LayerMax = Rows.Select(row => row.Priority).DefaultIfEmpty(LayerMax).Max();

    public Resminimapicon? GetConfigByPrefab(string prefab) => (Resminimapicon?)dictTable.GetValueOrDefault(prefab);
}

/// <summary>The behaviour and texts of NPCs.</summary>
public sealed partial class ResnpcscriptListImp
{
    readonly HashSet<string> npcPrefabs = [];

    public override void FormatData() =>
        npcPrefabs.UnionWith(Rows.Select(row => row.Prefabs.Trim().Trim('"')).Where(prefab => prefab != ""));

    public bool IsNpc(string? prefab) => !string.IsNullOrEmpty(prefab) && npcPrefabs.Contains(prefab.Trim());
}

/// <summary>The themes for personal worlds.</summary>
public sealed partial class Respersonalworld_themeListImp
{
    public readonly List<Respersonalworld_theme> List = [];

    public override void FormatData()
    {
        List.AddRange(Rows);
        foreach (var row in List)
            row.Settings.AddRange(row.Setting.Split(',', StringSplitOptions.RemoveEmptyEntries).Select(ExtentionFunction.ToInt));
    }

    /// <summary>Unlocked themes first.</summary>
    public void Sort() => List.Sort((one, other) => (!one.Unlock, one.PRI).CompareTo((!other.Unlock, other.PRI)));
}

/// <summary>The scores for the steps of a shadow book.</summary>
public sealed partial class Resshadowbook_scoreListImp
{
    public readonly List<Resshadowbook_score> List = [];

    public override void FormatData()
    {
        List.Clear();
        List.AddRange(Rows);
    }
}

/// <summary>The dishes that guests order.</summary>
public sealed partial class Ressullbeck_new_orderListImp
{
    Dictionary<string, Ressullbeck_new_order> orderLookup = [];

    public override void FormatData()
    {
        orderLookup = RowsBy(row => row.Food.Trim());
        foreach (var row in Rows)
            row.Analyze();
    }

    public Ressullbeck_new_order? GetOrder(string orderName) => orderLookup.GetValueOrDefault(orderName);
}

/// <summary>The dungeons. An invalid cell must not cause an exception, because the game reads this table when it starts.</summary>
public sealed partial class RestranscriptListImp
{
    // For scripts that look up dungeons by the name of their type. Both stay empty, because types are numbers.
    readonly List<string> types = [];
    readonly Dictionary<string, List<Restranscript>> byType = [];

    public List<string> GetTypeList() => types;

    /// <exception cref="KeyNotFoundException">There is no such type.</exception>
    public List<Restranscript> GetLevelList(string type) => byType[type];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            (row.DugeonType, row.SortIndex) = ReadPair(row.Type);
            (row.EnterMinxNum, row.EnterMaxNum) = ReadPair(row.SuggestPeople);
            ReadCondition(row);
            if (!string.IsNullOrWhiteSpace(row.EndBg))
                row.EndBackGrounds.AddRange(row.EndBg.Split(';', StringSplitOptions.TrimEntries));
            foreach (string group in row.BackgroundPrefab.Split(';', StringSplitOptions.RemoveEmptyEntries))
                row.prefabs.AddRange(ReadPrefabs(group));
        }
    }

    static (int, int) ReadPair(string cell)
    {
        int[] numbers = cell.ToIntsOrNone();
        return (numbers.ElementAtOrDefault(0), numbers.ElementAtOrDefault(1));
    }

    static void ReadCondition(Restranscript row)
    {
        _ = int.TryParse(row.Entry, NumberStyles.Integer, CultureInfo.InvariantCulture, out int needed);
        switch (row.EntryType)
        {
            case "1":
                row.NeedLevel = needed;
                break;
            case "2":
                row.NeedMission = needed;
                break;
            case "3":
                row.NeedCompletedDungeonID = needed;
                break;
        }
    }

    /// <param name="group">Pairs of names and animations, followed by the position that they share.</param>
    static IEnumerable<Restranscript.PrefabInfo> ReadPrefabs(string group)
    {
        string[] fields = group.Split(',');
        if (fields is not [.., var right, var up] || !float.TryParse(right, CultureInfo.InvariantCulture, out float x)
            || !float.TryParse(up, CultureInfo.InvariantCulture, out float y))
        {
            Log.Error($"A dungeon has invalid background objects: \"{group}\"");
            yield break;
        }
        for (int i = 0; i < fields.Length - 2; i += 2)
            yield return new Restranscript.PrefabInfo(fields[i], fields[i + 1], new Vector3(x, y, 0));
    }
}

/// <summary>The personal goals in dungeons.</summary>
public sealed partial class Restranscript_persondateListImp
{
    static readonly List<int> emptyLst = [];

    readonly Dictionary<int, List<int>> sortedEventMatch = [];

    public override void FormatData()
    {
        foreach (var row in Rows.OrderBy(row => row.Rank))
        {
            foreach (string piece in row.EventMatch.Split(','))
            {
                if (int.TryParse(piece, NumberStyles.Integer, CultureInfo.InvariantCulture, out int match))
                    AddEventMatchLst(match, row.Id);
            }
        }
    }

    /// <summary>The ids of all rows for an event, sorted by rank.</summary>
    public List<int> GetEventMatch(int match) => sortedEventMatch.GetValueOrDefault(match, emptyLst);

    void AddEventMatchLst(int eventMatchId, int persondateId)
    {
        if (!sortedEventMatch.TryGetValue(eventMatchId, out var rows))
            sortedEventMatch[eventMatchId] = rows = [];
        rows.Add(persondateId);
    }
}

/// <summary>The equipment with which players start a dungeon.</summary>
public sealed partial class Restranscript_roledefaultListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
            row.SetCanTakeItemNum();
    }

    public Restranscript_roledefault? GetConfig(int dungeonID, int level) =>
        Rows.FirstOrDefault(row => row.TranscriptId == dungeonID && row.Difficulty == level);
}
