using PallixResource;

namespace Game;

[ForScripts]
public static class Resitem_templateExtension
{
    /// <summary>Parses the cell again. An empty cell keeps the previous tags.</summary>
    public static void Initial(this Resitem_template row)
    {
        if (row.Tag != "")
            row.tags = DBResourceSys.Getinstance().StringToList(row.Tag);
    }
}
