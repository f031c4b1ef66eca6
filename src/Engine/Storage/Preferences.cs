using System.Collections.Immutable;
using System.Globalization;
using System.Text;
using System.Text.Json;

namespace Engine;

/// <summary>
/// Stores numbers and strings by name in a JSON file. The game shares the file with authoring tools that run at the same time.
/// Writing doesn't block the caller, except when the program exits.
/// </summary>
[ForScripts]
public static class Preferences
{
    public const string FileName = "preferences.json";

    /// <summary>How long to wait for another program that is writing.</summary>
    static readonly TimeSpan maxWait = TimeSpan.FromSeconds(5);

    static readonly ImmutableSortedDictionary<string, string> empty =
        ImmutableSortedDictionary.Create<string, string>(StringComparer.Ordinal);
    static readonly Lock gate = new();
    static ImmutableSortedDictionary<string, string> values = empty;
    static string? folder;

    /// <summary>Changes that aren't written yet. Null means that the name is removed.</summary>
    static ImmutableDictionary<string, string?> unsaved = [];
    static Task writing = Task.CompletedTask;

    static Preferences() => AppDomain.CurrentDomain.ProcessExit += static (_, _) => Finish();

    public static bool Has(string name) => Values.ContainsKey(name);

    public static string GetText(string name, string defaultValue = "") => Values.GetValueOrDefault(name, defaultValue);

    public static int GetInt(string name, int defaultValue = 0) =>
        int.TryParse(Values.GetValueOrDefault(name), CultureInfo.InvariantCulture, out int value) ? value : defaultValue;

    public static float GetFloat(string name, float defaultValue = 0) =>
        float.TryParse(Values.GetValueOrDefault(name), CultureInfo.InvariantCulture, out float value) ? value : defaultValue;

    public static void Set(string name, int value) => Set(name, value.ToString(CultureInfo.InvariantCulture));

    public static void Set(string name, float value) => Set(name, value.ToString(CultureInfo.InvariantCulture));

    /// <summary>Starts writing immediately, so that settings survive a crash.</summary>
    public static void Set(string name, string value)
    {
        if (Values.GetValueOrDefault(name) != value)
            Change(name, value);
    }

    public static void Remove(string name)
    {
        if (Values.ContainsKey(name))
            Change(name, null);
    }

    /// <summary>Waits until all changes are written, or have failed.</summary>
    public static void Finish()
    {
        WriteLater();
        writing.Wait();
    }

    static ImmutableSortedDictionary<string, string> Values
    {
        get
        {
            if (folder != Folders.Settings)
            {
                Finish();
                (unsaved, values) = ([], TryRead() ?? empty);
                folder = Folders.Settings;
            }
            return values;
        }
    }

    static string GetPath(string folder) => Path.Combine(folder, FileName);

    static void Change(string name, string? value)
    {
        lock (gate)
        {
            unsaved = unsaved.SetItem(name, value);
            values = ApplyChanges(values, [new(name, value)]);
        }
        WriteLater();
    }

    static void WriteLater()
    {
        lock (gate)
            writing = writing.ContinueWith(static _ => Write(), TaskScheduler.Default);
    }

    /// <summary>Writes all changes that have accumulated.</summary>
    static void Write()
    {
        var changes = unsaved;
        if (changes.IsEmpty)
            return;
        string file = GetPath(folder!);
        try
        {
            using var fileLock = SafeFile.Lock(file + ".lock", maxWait);
            var latest = ApplyChanges(Read(file) ?? values, changes);
            SafeFile.Write(file, Encoding.UTF8.GetBytes(Json.Write(latest, indented: true)));
            lock (gate)
            {
                // Keep values that have changed again while the file was written.
                var written = changes.Where(static change => unsaved[change.Key] == change.Value);
                unsaved = unsaved.RemoveRange(written.Select(static change => change.Key));
                values = ApplyChanges(latest, unsaved);
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The preferences can't be written, so the game will try again after the next change: {e.Message}");
        }
    }

    static ImmutableSortedDictionary<string, string> ApplyChanges(
        ImmutableSortedDictionary<string, string> before, IEnumerable<KeyValuePair<string, string?>> changes)
    {
        var after = before.ToBuilder();
        foreach (var (name, value) in changes)
        {
            if (value == null)
                after.Remove(name);
            else
                after[name] = value;
        }
        return after.ToImmutable();
    }

    /// <summary>
    /// Reads the file. If another program has locked it, this returns null, and the next write reads it again.
    /// </summary>
    static ImmutableSortedDictionary<string, string>? TryRead()
    {
        try
        {
            return Read(GetPath(Folders.Settings));
        }
        catch (IOException e)
        {
            Log.Error($"The preferences can't be read at the moment: {e.Message}");
            return null;
        }
    }

    /// <returns>Null if the file is missing or damaged.</returns>
    static ImmutableSortedDictionary<string, string>? Read(string file)
    {
        try
        {
            return File.Exists(file)
                ? Json.Read<Dictionary<string, string?>>(File.ReadAllText(file))?.Where(static entry => entry.Value != null)
                    .ToImmutableSortedDictionary(static entry => entry.Key, static entry => entry.Value!, StringComparer.Ordinal)
                : null;
        }
        catch (Exception e) when (e is UnauthorizedAccessException or JsonException)
        {
            Log.Error($"The preferences can't be read ({e.Message}), so the file was renamed to {file}.damaged");
            RenameDamaged(file);
            return null;
        }
    }

    static void RenameDamaged(string file)
    {
        try
        {
            File.Move(file, file + ".damaged", overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The damaged preferences can't be renamed: {e.Message}");
        }
    }
}
