using Engine;

namespace PallixResource;

/// <summary>The parts that random names are put together from.</summary>
public sealed partial class ResrecommendnameListImp
{
    const string NoPart = "0";

    int firstNameCount;
    int secondNameCount;

    public override void FormatData()
    {
        firstNameCount = Rows.Count(row => row.Firstname != NoPart);
        secondNameCount = Rows.Count(row => row.Secondname != NoPart);
    }

    /// <summary>Each part is that of a drawn id; an id without a row adds nothing. The highest one is never drawn.</summary>
    public string GetRandomName()
    {
        int first = Dice.Range(0, firstNameCount - 1);
        int second = Dice.Range(0, secondNameCount - 1);
        return Find(first)?.Firstname + Find(second)?.Secondname;
    }
}
