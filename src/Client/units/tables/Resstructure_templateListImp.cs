using Game;

namespace PallixResource;

/// <summary>What structures are like, and which tags they have and accept.</summary>
public sealed partial class Resstructure_templateListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
            row.Initial();
    }
}
