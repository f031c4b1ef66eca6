using Game;

namespace PallixResource;

/// <summary>The actions that buttons offer.</summary>
public sealed partial class ResactionbuttonListImp
{
    static readonly List<int> attackBtnLst = [];
    static readonly List<int> mainBtnLst = [];
    static readonly List<int> subBtnLst = [];

    public override void FormatData()
    {
        Fill(attackBtnLst, ResactionbuttonExtension.IsAttackAction);
        Fill(mainBtnLst, ResactionbuttonExtension.IsMainBtnAction);
        Fill(subBtnLst, ResactionbuttonExtension.IsSubBtnAction);
    }

    /// <summary>The ids of the attack button's actions, once the table was loaded.</summary>
    public static List<int> GetAttackActions() => attackBtnLst;

    /// <inheritdoc cref="GetAttackActions"/>
    public static List<int> GetMainActions() => mainBtnLst;

    /// <inheritdoc cref="GetAttackActions"/>
    public static List<int> GetSubActions() => subBtnLst;

    void Fill(List<int> actions, Func<Resactionbutton, bool> isOne)
    {
        actions.Clear();
        actions.AddRange(Rows.Where(isOne).Select(row => row.ID));
    }
}
