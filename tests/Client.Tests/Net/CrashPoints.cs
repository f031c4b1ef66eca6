using System.Text.RegularExpressions;
using Servers;

namespace Game.Tests;

/// <summary>Saves a world as often as possible, and remembers each time which records a crash would leave.</summary>
sealed partial class CrashPoints
{
    readonly string world;
    readonly Task saving;
    volatile bool isOver;
    string last = "";

    /// <param name="savesBetweenFaults">This many saves succeed, then as many fail, and so on. 0 if none fails.</param>
    public CrashPoints(Database database, string world, int savesBetweenFaults)
    {
        this.world = world;
        RecordMoment();
        saving = Task.Run(() =>
        {
            for (int saves = 0; !isOver; saves++)
            {
                if (savesBetweenFaults > 0 && saves % savesBetweenFaults == 0)
                    SavedWorld.SetDiskFull(world, saves / savesBetweenFaults % 2 == 1);
                database.Save();
                RecordMoment();
            }
            SavedWorld.SetDiskFull(world, false);
        });
    }

    /// <summary>The records at each moment at which something other than the time had changed.</summary>
    public List<(string Name, string Json)[]> Moments { get; } = [];

    public void Stop()
    {
        isOver = true;
        saving.Wait();
    }

    public void RecordMoment()
    {
        var records = SavedWorld.All(world);
        string now = Times().Replace(string.Concat(records), "");
        if (now != last)
            Moments.Add(records);
        last = now;
    }

    [GeneratedRegex("\"(seconds|days|moved|fresh)\": [^,]*")]
    private static partial Regex Times();
}
