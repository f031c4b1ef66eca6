using System.Text.RegularExpressions;
using Servers;

namespace Game.Tests;

/// <summary>Saves a world as often as possible, and remembers what is on the disk each time: so much is left when the servers are killed then.</summary>
sealed partial class PowerCuts
{
    readonly string world;
    readonly Task saving;
    volatile bool isOver;
    string last = "";

    /// <param name="refused">After so many saves, the disk refuses as many; 0: never.</param>
    public PowerCuts(Database database, string world, int refused)
    {
        this.world = world;
        Look();
        saving = Task.Run(() =>
        {
            for (int saves = 0; !isOver; saves++)
            {
                if (refused > 0 && saves % refused == 0)
                    Kept.Refuse(world, saves / refused % 2 == 1);
                database.Save();
                Look();
            }
            Kept.Refuse(world, false);
        });
    }

    /// <summary>All records, as they were one time after the other. What differs only by the time is there once.</summary>
    public List<(string Name, string Json)[]> Moments { get; } = [];

    /// <summary>The servers go on.</summary>
    public void Stop()
    {
        isOver = true;
        saving.Wait();
    }

    public void Look()
    {
        var records = Kept.All(world);
        string now = Times().Replace(string.Concat(records), "");
        if (now != last)
            Moments.Add(records);
        last = now;
    }

    [GeneratedRegex("\"(seconds|days|moved|fresh)\": [^,]*")]
    private static partial Regex Times();
}
