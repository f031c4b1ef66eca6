using Engine;
using PallixResource;

namespace Game;

/// <summary>A guild's emblem. Image, colour and frame are names from ResUnitImage.</summary>
[ForScripts]
public sealed class GuildIconClass
{
    static List<List<string>>? names;

    /// <summary>Starts with the default emblem: the first image, colour and frame.</summary>
    public GuildIconClass() => Recycle();

    /// <summary>The available images, colours and frames, in this order.</summary>
    public static List<List<string>> GuildIconNameList => names ?? ReadNames();

    public string Image { get; private set; } = "";

    public string Color { get; private set; } = "";

    public string Baseframe { get; private set; } = "";

    public void SetData(string image, string color, string baseframe) => (Image, Color, Baseframe) = (image, color, baseframe);

    public void Recycle()
    {
        var first = GuildIconNameList.ConvertAll(list => list.FirstOrDefault(""));
        SetData(first[0], first[1], first[2]);
    }

    /// <summary>Called while the game starts, so a missing table mustn't stop it.</summary>
    static List<List<string>> ReadNames()
    {
        try
        {
            var rows = DBManager.Getinstance().GetResUnitImageList().Rows;
            return names = [Column(row => row.Image), Column(row => row.Color), Column(row => row.Baseframe)];

            List<string> Column(Func<ResUnitImage, string> cell) => [.. rows.Select(cell).Where(name => name.Length > 0)];
        }
        catch (InvalidDataException e)
        {
            Log.Warning($"Guilds have no emblems: {e.Message}");
            return [[], [], []]; // Not kept, because the next update may have the table.
        }
    }
}
