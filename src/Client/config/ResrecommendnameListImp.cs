using Engine;

namespace PallixResource;

/// <summary>The parts that random names are put together from.</summary>
public sealed partial class ResrecommendnameListImp
{
    const string NoPart = "0";

    int m_FirstNameLenth;
    int m_SecondNameLenth;

    public override void FormatData()
    {
        m_FirstNameLenth = Rows.Count(row => row.Firstname != NoPart);
        m_SecondNameLenth = Rows.Count(row => row.Secondname != NoPart);
    }

    /// <summary>Each part is that of a drawn id; an id without a row adds nothing. The highest one is never drawn.</summary>
    public string GetRandomName()
    {
        int first = Dice.Range(0, m_FirstNameLenth - 1);
        int second = Dice.Range(0, m_SecondNameLenth - 1);
        return Find(first)?.Firstname + Find(second)?.Secondname;
    }
}
