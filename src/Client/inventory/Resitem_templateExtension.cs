using PallixResource;

namespace Game;

/// <summary>The tags of an item.</summary>
[ForScripts]
public static class Resitem_templateExtension
{
    /// <summary>Reads the cell anew; an empty one leaves the tags as they were.</summary>
    public static void Initial(this Resitem_template row)
    {
        if (row.Tag != "")
            row.tags = DBResourceSys.Getinstance().StringToList(row.Tag);
    }
}
