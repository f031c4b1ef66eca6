/*
 * Tests what the game logs and what it keeps in its preferences and log file. Most tests listen to
 * Log.Written and collect the lines, which shows both what is written and what is held back by the
 * switches. GLogManager has one switch for all logging and others for single kinds, set either
 * from the preferences by Init or directly. The connection log is checked in its file instead,
 * with a clock that stands still.
 */
using Engine;

namespace Game.Tests;

public sealed class LogTests
{
    [Fact]
    public void DisabledLogCategories_AreNotLogged() => FreshClient.Run(static () =>
    {
        var lines = new List<string>();
        Log.Written += (level, text) => lines.Add($"{level}: {text}");
        GLogManager.Instance.LogError(GLogManager.LogType.Net, "line down");
        Assert.Empty(lines);

        PlayerPrefsExten.SetBool("BShowGlobalLog", true);
        PlayerPrefsExten.SetBool("BShowErrorLog", true);
        Preferences.Set("BShowCommonLog", 2); // Only 1 counts as true.
        GLogManager.Instance.Init();
        // Only this error passes. The next one belongs to the common category, which is off, and
        // the normal message isn't covered by the switch for errors.
        GLogManager.Instance.LogError(GLogManager.LogType.Net, "line ", "down");
        GLogManager.Instance.LogError("common");
        GLogManager.Instance.Log(GLogManager.LogType.Net, "normal");
        Assert.Equal(["Error: LogType: Net  line down"], lines);
    });

    [Fact]
    public void LowMemory_IsLoggedWhileTheGameRuns() => FreshClient.Run(static () =>
    {
        var lines = new List<string>();
        Log.Written += (_, text) => lines.Add(text);
        LowMemoryRegistry.Register(FreeMemory);
        // Registering the same method again adds nothing, as the single callback below shows.
        LowMemoryRegistry.Register(FreeMemory);
        LowMemoryManager.Start(target: 2);
        LowMemory.Report();
        Assert.Single(LowMemoryRegistry.GetCallbacks());
        // This ends the logging and also empties the registry, so the second report adds no line.
        LowMemoryManager.OnDestory();
        LowMemory.Report();
        Assert.Equal(["Low Memory"], lines);
        Assert.Empty(LowMemoryRegistry.GetCallbacks());

        static void FreeMemory() => throw new InvalidOperationException("the game only logs the warning");
    });

    [Fact]
    public void MemoryLog_ShowsTheIncreaseSinceTheStart() => FreshClient.Run(static () =>
    {
        var lines = new List<string>();
        Log.Written += (_, text) => lines.Add(text);
        var log = GLogManager.Instance;
        GLogManager.BShowGlobalLog = GLogManager.BShowMemoryLog = true;
        // An end without a start logs nothing, and neither does the start. Both later ends log a
        // line, so an end doesn't use up its start.
        log.Log(GLogManager.LogType.Memory, "load", "end");
        log.Log(GLogManager.LogType.Memory, "load", "start");
        log.Log(GLogManager.LogType.Memory, "load", "end");
        log.Log(GLogManager.LogType.Memory, "load", "end");
        Assert.Equal(2, lines.Count);
        Assert.All(lines, line => Assert.Contains("LogType: Memory  load increase memory ", line));
    });

    [Fact]
    public void ConnectionLog_IsClearedAtItsMaximumSize() => FreshClient.Run(static () =>
    {
        // The fixed time makes the whole line predictable, including its stamp with the month
        // before the day.
        Clock.Source = new ManualTime(new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc));
        GLogFile.LogFile("try {0}\r\n", 1);
        GLogFile.LogFile("try {0}\r\n", 2);
        Assert.Equal("05/01/2026 12:00:00----try 1\r\n05/01/2026 12:00:00----try 2\r\n", File.ReadAllText(GLogFile.logFileUrl));
        GLogFile.ClearLog();
        Assert.Equal("", File.ReadAllText(GLogFile.logFileUrl));
        // At this size, the next entry replaces the old content instead of being added to it.
        File.WriteAllText(GLogFile.logFileUrl, new string('x', 2_000_000));
        GLogFile.LogFile("try {0}", 3);
        Assert.Equal("05/01/2026 12:00:00----try 3", File.ReadAllText(GLogFile.logFileUrl));
        File.Delete(GLogFile.logFileUrl);
        // A folder in the file's place makes writing fail. The file must be deleted first, as both
        // can't have the same name.
        Directory.CreateDirectory(GLogFile.logFileUrl);
        // A log that can't be written doesn't stop the game.
        GLogFile.LogFile("try {0}", 4);
    });

    [Fact]
    public void StringLists_AreStoredInPreferences() => FreshClient.Run(static () =>
    {
        Assert.Empty(PlayerPrefsExten.GetArray("list"));
        // The items are joined with commas and not escaped, so an item with a comma comes back as
        // two. The empty item at the end is kept, while an empty list comes back without items.
        PlayerPrefsExten.SetArray("list", ["a", "b,c", ""]);
        Assert.Equal("a,b,c,", Preferences.GetText("list"));
        Assert.Equal(["a", "b", "c", ""], PlayerPrefsExten.GetArray("list"));
        PlayerPrefsExten.SetArray("list", []);
        Assert.Empty(PlayerPrefsExten.GetArray("list"));
    });
}
