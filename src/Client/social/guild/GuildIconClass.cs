using Engine;
using PallixResource;

namespace Game;

/// <summary>A guild's emblem: a picture, its colour and a frame, each by its name in the table of such parts.</summary>
[ForScripts]
public sealed class GuildIconClass
{
    static List<List<string>>? names;

    /// <summary>The first of each are the emblem of a guild that hasn't chosen one.</summary>
    public GuildIconClass() => Recycle();

    /// <summary>What guilds can choose from: pictures, colours, frames.</summary>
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

    /// <summary>Emblems are made while the game starts, which has to go on without them.</summary>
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
            Log.Warning($"Guilds have no emblems: {e.Message}"); // The table may come with the next files.
            return [[], [], []];
        }
    }
}
