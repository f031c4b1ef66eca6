using PallixResource;

namespace Game;

/// <summary>The tags of a structure.</summary>
[ForScripts]
public static class Resstructure_templateExtension
{
    /// <summary>Reads the cells anew; an empty one leaves its tags as they were.</summary>
    public static void Initial(this Resstructure_template row)
    {
        if (row.Tag != "")
            row.tags = DBResourceSys.Getinstance().StringToList(row.Tag);
        if (row.ReceiveTag != "")
            row.receive_tags = DBResourceSys.Getinstance().StringToList(row.ReceiveTag);
    }

    /// <summary>Whether it accepts something with one of these tags.</summary>
    public static bool BInReceiveTags(this Resstructure_template row, List<string> tags) =>
        tags.Exists(row.receive_tags.Contains);
}
