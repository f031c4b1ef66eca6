using PallixResource;

namespace Game;

/// <summary>The parts that belong to a role.</summary>
[ForScripts]
public static class ResmainroleinfoExtension
{
    /// <summary>Scripts replace it when they want to fill the row's lists.</summary>
    public static void InitAvatarpartList(this Resmainroleinfo role) { }

    /// <summary>Fills a list with the ids of those that only this role can wear.</summary>
    public static void GetAvatarPartList(this Resmainroleinfo role, List<int>? valueList_, List<Resavatarpart> partList_)
    {
        valueList_?.Clear();
        valueList_?.AddRange(partList_.Where(part => part.Templateid == role.ID).Select(part => part.ID));
    }
}
