using Engine;

namespace PallixResource;

/// <summary>The parts of random names.</summary>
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

    /// <summary>Chooses a random id for each part. The highest id is never chosen, and ids without a row add nothing.</summary>
    public string GetRandomName()
    {
        int first = Dice.Range(0, firstNameCount - 1);
        int second = Dice.Range(0, secondNameCount - 1);
        return Find(first)?.Firstname + Find(second)?.Secondname;
    }
}
