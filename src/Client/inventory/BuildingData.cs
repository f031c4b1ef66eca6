namespace Game;

/// <summary>The recipes that the local player knows, and the technology levels of nearby buildings.</summary>
[ForScripts]
public sealed class BuildingData
{
    /// <summary>The technology levels that each requirement stands for.</summary>
    static readonly Dictionary<VRKLuaTechType, (RoleTechTreeType Tree, int Level)[]> excelDic = new()
    {
        [VRKLuaTechType.NONE] = [],
        [VRKLuaTechType.SCIENCE_ONE] = [(RoleTechTreeType.Science, 1)],
        [VRKLuaTechType.SCIENCE_TWO] = [(RoleTechTreeType.Science, 2)],
        [VRKLuaTechType.SCIENCE_THREE] = [(RoleTechTreeType.Science, 3)],
        [VRKLuaTechType.MAGIC_TWO] = [(RoleTechTreeType.Magic, 2)],
        [VRKLuaTechType.MAGIC_THREE] = [(RoleTechTreeType.Magic, 3)],
        [VRKLuaTechType.ANCIENT_TWO] = [(RoleTechTreeType.Ancient, 2)],
        [VRKLuaTechType.ANCIENT_THREE] = [(RoleTechTreeType.Ancient, 3)],
        [VRKLuaTechType.ANCIENT_FOUR] = [(RoleTechTreeType.Ancient, 4)],
        [VRKLuaTechType.CELESTIAL_ONE] = [(RoleTechTreeType.Celestial, 1)],
        [VRKLuaTechType.SHADOW_TWO] = [(RoleTechTreeType.Shadow, 3)], // really 3, despite its name
        [VRKLuaTechType.CARTOGRAPHY_TWO] = [(RoleTechTreeType.Cartography, 2)],
        [VRKLuaTechType.SCULPTING_ONE] = [(RoleTechTreeType.Sculpting, 1)],
        [VRKLuaTechType.SCULPTING_TWO] = [(RoleTechTreeType.Sculpting, 2)],
        [VRKLuaTechType.ORPHANAGE_ONE] = [(RoleTechTreeType.Orphanage, 1)],
        [VRKLuaTechType.VOSKOFFERING_ONE] = [(RoleTechTreeType.Voskoffering, 1)],
        [VRKLuaTechType.VOSKOFFERING_THREE] = [(RoleTechTreeType.Voskoffering, 3)],
        [VRKLuaTechType.WARGOFFERING_THREE] = [(RoleTechTreeType.Wargoffering, 3)],
        [VRKLuaTechType.PIGOFFERING_THREE] = [(RoleTechTreeType.Pigoffering, 3)],
        [VRKLuaTechType.MADSCIENCE_ONE] = [(RoleTechTreeType.Madscience, 1)],
        [VRKLuaTechType.EMBERWAKE] = [(RoleTechTreeType.Science, 10)],
        [VRKLuaTechType.RIMEGLOW] = [(RoleTechTreeType.Science, 10)],
        [VRKLuaTechType.MORKA] = [(RoleTechTreeType.Science, 10)],
        [VRKLuaTechType.GARNEL] = [(RoleTechTreeType.Science, 10)],
        [VRKLuaTechType.SUNDRA] = [(RoleTechTreeType.Science, 10)],
        [VRKLuaTechType.LOST] = [(RoleTechTreeType.Magic, 10), (RoleTechTreeType.Science, 10), (RoleTechTreeType.Ancient, 10)],
        [VRKLuaTechType.ELEMENT] = [(RoleTechTreeType.Element, 1)],
    };

    readonly Dictionary<RoleTechTreeType, int> techTreeDic = [];

    public BuildingData() => InitTechTreeDic();

    /// <summary>The recipes that the player can use anywhere. May contain duplicates.</summary>
    public List<string> recipeLst { get; } = [];

    /// <summary>Completed tasks that unlocked recipes, in the server's order.</summary>
    public List<int> taskLst { get; } = [];

    public bool IsUnLocked(string recipe) => recipeLst.Contains(recipe);

    public void SetUnLockedRecipe(IList<string> recipes)
    {
        recipeLst.Clear();
        recipeLst.AddRange(recipes);
    }

    /// <summary>Called when the player has used a recipe, which unlocks it.</summary>
    public void MergeLockedRecipe(string recipe) => recipeLst.Add(recipe);

    public void SetTaskId(IList<int> tasks)
    {
        taskLst.Clear();
        taskLst.AddRange(tasks.Distinct());
    }

    public bool CompeleteTask(int task) => taskLst.Contains(task);

    public void InitTechTreeDic()
    {
        foreach (var tree in Enum.GetValues<RoleTechTreeType>())
            techTreeDic[tree] = 0;
    }

    /// <summary>Resets the levels of nearby buildings. The player still knows the same recipes.</summary>
    public void ClearOnSceneChanged() => InitTechTreeDic();

    public void SetTechTreeDic(RoleTechTreeType tree, int level) => techTreeDic[tree] = level;

    /// <returns>Whether the level has changed.</returns>
    public bool SetChangedTechTree(RoleTechTreeType tree, int level)
    {
        bool changed = techTreeDic[tree] != level;
        techTreeDic[tree] = level;
        return changed;
    }

    public int GetTechTreeValue(RoleTechTreeType tree) => techTreeDic[tree];

    /// <summary>Whether the required levels are available here.</summary>
    public bool CanTempLockLight(VRKLuaTechType tech) => Reaches(tech, missing: 0);

    /// <summary>Whether at most one level is missing in each technology.</summary>
    public bool IsUpperLevel(VRKLuaTechType tech) => Reaches(tech, missing: 1);

    bool Reaches(VRKLuaTechType tech, int missing) => excelDic.TryGetValue(tech, out var needed)
        && needed.All(need => techTreeDic.GetValueOrDefault(need.Tree) + missing >= need.Level);
}

/// <summary>The technologies of buildings.</summary>
[ForScripts]
public enum RoleTechTreeType
{
    Science = 1, Magic, Ancient, Celestial, Shadow, Cartography, Sculpting, Orphanage,
    Voskoffering, Wargoffering, Pigoffering, Madscience, Element,
}

/// <summary>The requirements of recipes.</summary>
[ForScripts]
public enum VRKLuaTechType
{
    NONE, SCIENCE_ONE, SCIENCE_TWO, SCIENCE_THREE, MAGIC_TWO, MAGIC_THREE, ANCIENT_TWO, ANCIENT_THREE, ANCIENT_FOUR,
    CELESTIAL_ONE, SHADOW_TWO, CARTOGRAPHY_TWO, SCULPTING_ONE, SCULPTING_TWO, ORPHANAGE_ONE, VOSKOFFERING_ONE,
    VOSKOFFERING_THREE, WARGOFFERING_THREE, PIGOFFERING_THREE, MADSCIENCE_ONE, EMBERWAKE, RIMEGLOW, MORKA, GARNEL, SUNDRA,
    LOST, ELEMENT,
}
