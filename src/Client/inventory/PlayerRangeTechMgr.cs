/*
 * Each call to OnUpdate looks for the closest living unit with a technology tree, other than the
 * player, and copies its levels to RecipeData. With none in range, the levels of an empty tree are
 * used instead. The menu's event is raised only if a level changed.
 */
using Tovrin;

namespace Game;

/// <summary>Sets the local player's technology levels to those of the nearest building that has any.</summary>
[ForScripts]
public sealed class PlayerRangeTechMgr : Singleton<PlayerRangeTechMgr>
{
    /// <summary>
    /// The square of the distance, so 16 means 4 units. The comparison is strict: a unit exactly 4
    /// away is out of range.
    /// </summary>
    const float SqrTechRange = 16;

    static readonly TechTree none = new();

    static readonly (RoleTechTreeType Tree, Func<TechTree, uint> Level)[] levels =
    [
        (RoleTechTreeType.Science, static tech => tech.Science),
        (RoleTechTreeType.Magic, static tech => tech.Magic),
        (RoleTechTreeType.Ancient, static tech => tech.Ancient),
        (RoleTechTreeType.Celestial, static tech => tech.Celestial),
        (RoleTechTreeType.Shadow, static tech => tech.Shadow),
        (RoleTechTreeType.Cartography, static tech => tech.Cartography),
        (RoleTechTreeType.Sculpting, static tech => tech.Sculpting),
        (RoleTechTreeType.Orphanage, static tech => tech.Orphanage),
        (RoleTechTreeType.Voskoffering, static tech => tech.Voskoffering),
        (RoleTechTreeType.Wargoffering, static tech => tech.Wargoffering),
        (RoleTechTreeType.Pigoffering, static tech => tech.Pigoffering),
        (RoleTechTreeType.Madscience, static tech => tech.Madscience),
        (RoleTechTreeType.Element, static tech => tech.Element),
    ];

    public void OnUpdate()
    {
        var units = GameApp.Instance.UnitManager;
        // Without a living player the last levels stay in place.
        if (units.Self is not { Alive: true })
            return;
        UnitBase? nearest = null;
        // Each hit narrows the limit: after a unit at 9, one at 4 replaces it, but another at 9
        // doesn't.
        foreach (var unit in units.UnitLst)
        {
            if (unit != units.Self && unit.Alive && unit.Data.HasTechTree
                && unit.SqrLengthWithHost < (nearest?.SqrLengthWithHost ?? SqrTechRange))
                nearest = unit;
        }
        var tech = nearest?.Data?.TechTree ?? none;
        bool changed = false;
        // The |= operator doesn't short-circuit, so the remaining trees are still set after the
        // first change.
        foreach (var (tree, level) in levels)
            changed |= GameApp.Instance.GameData.RecipeData.SetChangedTechTree(tree, (int)level(tech));
        if (changed)
            GameEvents.GenerateMenuWnd_onSetCurrScience.Raise();
    }
}
