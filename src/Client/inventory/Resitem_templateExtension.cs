using PallixResource;

namespace Game;

[ForScripts]
public static class Resitem_templateExtension
{
    /// <summary>Parses the row's list of tags. If it is empty, the row keeps its previous tags.</summary>
    public static void Initial(this Resitem_template row)
    {
        if (row.Tag != "")
            row.tags = DBResourceSys.Getinstance().StringToList(row.Tag);
    }
}
