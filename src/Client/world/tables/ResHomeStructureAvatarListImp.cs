/*
 * Indexes the rows by structure and look together, and lists the looks of each structure in the
 * order of the rows.
 */
using Engine;

namespace PallixResource;

/// <summary>The looks that structures at home can wear.</summary>
public sealed partial class ResHomeStructureAvatarListImp
{
    readonly Dictionary<string, List<string>> prefabBuilds = [];
    readonly Dictionary<(string Structure, string Look), ResHomeStructureAvatar> buildDict = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (!buildDict.TryAdd((row.HomeStructure, row.Avatar), row))
            {
                Log.Error($"Another row says already how \"{row.HomeStructure}\" looks as \"{row.Avatar}\": {row.ID}");
                // The first row wins. Skipping the rest keeps a repeated look out of prefabBuilds,
                // too.
                continue;
            }
            if (!prefabBuilds.TryGetValue(row.HomeStructure, out var looks))
                prefabBuilds[row.HomeStructure] = looks = [];
            looks.Add(row.Avatar);
        }
    }

    public ResHomeStructureAvatar? GetConfigByBuild(string prefab, string build) => buildDict.GetValueOrDefault((prefab, build));

    /// <summary>
    /// Returns the stored list itself, so changes by a caller would show up in later results.
    /// </summary>
    public List<string>? GetBuildingsByPrefab(string prefab) => prefabBuilds.GetValueOrDefault(prefab);
}
