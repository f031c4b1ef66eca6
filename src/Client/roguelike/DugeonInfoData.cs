using PallixResource;
using Tovrin;

namespace Game;

/// <summary>The dungeons that the player can choose, by type.</summary>
[ForScripts]
public sealed class DugeonInfoData
{
    public DugeonInfoData()
    {
        foreach (var row in DBManager.Getinstance().GetRestranscriptList().Rows.Where(static row => row.ActivityLevels != 0))
        {
            if (!TableDict.TryGetValue(row.DugeonType, out var rows))
                TableDict[row.DugeonType] = rows = [];
            rows.Add(row);
            if (!DugeonTypesDic.TryGetValue(row.DugeonType, out var type))
                DugeonTypesDic[row.DugeonType] = type = new DugeonTypeInfo { index = row.DugeonType };
            type.Name = row.TranscriptType;
            if (type.DugeonDic.TryGetValue(row.SortIndex, out var dungeon))
                dungeon.Initial(row);
            else
                type.DugeonDic[row.SortIndex] = dungeon = new DugeonInfo(row);
            dugeonsDic[row.ID] = dungeon;
        }
        DugeonTypesLst = [.. DugeonTypesDic.Values.OrderBy(static type => type.index)];
    }

    /// <summary>The latest state from the server. Null until the first message.</summary>
    public Server_Instance_Team_Instance_Info_Ntf? ServerDungeonInfo { get; set; }

    /// <summary>The rows of each type.</summary>
    public Dictionary<int, List<Restranscript>> TableDict { get; } = [];

    public List<DugeonTypeInfo> DugeonTypesLst { get; }

    public Dictionary<int, DugeonTypeInfo> DugeonTypesDic { get; } = [];

    public Dictionary<int, DugeonInfo> dugeonsDic { get; } = [];

    /// <summary>The types with at least one visible dungeon, see <see cref="HandleShowList"/>.</summary>
    public List<DugeonTypeInfo> DugeonShowTypesLst { get; } = [];

    /// <summary>Only scripts use this list.</summary>
    public List<DugeonTypeInfo> SingleGuildTypesLst { get; } = [];

    /// <summary>The dungeon at that position in the lists, or null.</summary>
    public DugeonInfo? GetDugeonInfo(int typeIndex, int elementIndex) =>
        DugeonTypesLst.ElementAtOrDefault(typeIndex)?.DugeonsLst.ElementAtOrDefault(elementIndex);

    /// <summary>The position of a dungeon in the lists, or [0, 0] if they don't contain it.</summary>
    public int[] GetDungeonIndex(Restranscript row)
    {
        for (int type = 0; type < DugeonTypesLst.Count; type++)
        {
            int index = DugeonTypesLst[type].DugeonsLst.FindIndex(dungeon => dungeon.StaticData.ID == row.ID);
            if (index >= 0)
                return [type, index];
        }
        return [0, 0];
    }

    /// <summary>Also returns dungeons that players can't choose.</summary>
    public DugeonInfo? GetDugeonInfoByID(int id) => dugeonsDic.GetValueOrDefault(id)
        ?? (DBManager.Getinstance().GetRestranscript(id) is { } row ? new DugeonInfo(row) : null);

    /// <summary>Updates the lists after scripts have changed what is visible.</summary>
    public void HandleShowList()
    {
        SingleGuildTypesLst.Clear();
        DugeonShowTypesLst.Clear();
        DugeonTypesLst.ForEach(static type => type.HandleShowList());
        DugeonShowTypesLst.AddRange(DugeonTypesLst.Where(static type => type.DugeonsShowLst.Count > 0));
    }

    /// <summary>For testing: marks all dungeons as completed.</summary>
    public void FakeMsg() => DugeonTypesLst.ForEach(static type =>
        type.DugeonsLst.ForEach(static dungeon => dungeon.Refresh(DugeonCompletedStatus.Completed)));

    /// <summary>Does nothing, unless scripts replace it.</summary>
    public void RefreshList() { }

    /// <inheritdoc cref="RefreshList"/>
    public void RefreshElement() { }
}

/// <summary>Dungeons that are listed together.</summary>
[ForScripts]
public sealed class DugeonTypeInfo
{
    /// <summary>The text id of the type's name.</summary>
    public int Name { get; internal set; }

    public int index { get; init; }

    /// <summary>Sorted.</summary>
    public List<DugeonInfo> DugeonsLst => [.. DugeonDic.Values];

    public List<DugeonInfo> DugeonsShowLst { get; private set; } = [];

    /// <summary>By sort index, which can have gaps.</summary>
    public SortedDictionary<int, DugeonInfo> DugeonDic { get; } = [];

    public void HandleShowList() => DugeonsShowLst = DugeonsLst.FindAll(static dungeon => dungeon.IsVisible);
}
