using System.Collections.Immutable;
using System.Globalization;
using System.Text;
using System.Text.Json;

namespace Engine;

/// <summary>
/// Small settings that outlive the program: whole numbers, fractions and texts by name, in one readable file. All games on this machine
/// share it. Nobody waits for the disk, except when the program ends.
/// </summary>
[ForScripts]
public static class Preferences
{
    /// <summary>For another game that writes just now.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(5);

    static readonly ImmutableSortedDictionary<string, string> none = ImmutableSortedDictionary.Create<string, string>(StringComparer.Ordinal);
    static readonly Lock changing = new();
    static ImmutableSortedDictionary<string, string> values = none;
    static string? folder;

    /// <summary>What isn't on the disk yet; null: it is to be removed there.</summary>
    static ImmutableDictionary<string, string?> unsaved = [];
    static Task writing = Task.CompletedTask;

    static Preferences() => AppDomain.CurrentDomain.ProcessExit += static (_, _) => Finish();

    public static bool Has(string name) => Values.ContainsKey(name);

    public static string GetText(string name, string otherwise = "") => Values.GetValueOrDefault(name, otherwise);

    public static int GetInt(string name, int otherwise = 0) =>
        int.TryParse(Values.GetValueOrDefault(name), CultureInfo.InvariantCulture, out int value) ? value : otherwise;

    public static float GetFloat(string name, float otherwise = 0) =>
        float.TryParse(Values.GetValueOrDefault(name), CultureInfo.InvariantCulture, out float value) ? value : otherwise;

    public static void Set(string name, int value) => Set(name, value.ToString(CultureInfo.InvariantCulture));

    public static void Set(string name, float value) => Set(name, value.ToString(CultureInfo.InvariantCulture));

    /// <summary>It is on its way to the disk at once: nobody loses a choice to a crash.</summary>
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

    /// <summary>Takes over what other games have kept since. It reads the disk: not for the main thread.</summary>
    public static void Refresh()
    {
        Task reading;
        lock (changing)
        {
            // In turn with what is written: else what changes meanwhile would be taken back.
            reading = writing = writing.ContinueWith(static _ =>
            {
                var latest = TryRead() ?? values;
                lock (changing)
                    values = With(latest, unsaved);
            }, TaskScheduler.Default);
        }
        reading.Wait();
    }

    /// <summary>Waits until all is on the disk, or can't be written.</summary>
    public static void Finish()
    {
        WriteLater();
        writing.Wait();
    }

    static ImmutableSortedDictionary<string, string> Values
    {
        get
        {
            if (folder != Folders.Persistent)
            {
                Finish();
                (unsaved, values) = ([], TryRead() ?? none);
                folder = Folders.Persistent;
            }
            return values;
        }
    }

    static string FileIn(string folder) => Path.Combine(folder, "preferences.json");

    static void Change(string name, string? value)
    {
        lock (changing)
        {
            unsaved = unsaved.SetItem(name, value);
            values = With(values, [new(name, value)]);
        }
        WriteLater();
    }

    static void WriteLater()
    {
        lock (changing)
            writing = writing.ContinueWith(static _ => Write(), TaskScheduler.Default);
    }

    /// <summary>One write takes along all that has changed by then.</summary>
    static void Write()
    {
        var changes = unsaved;
        if (changes.IsEmpty)
            return;
        string file = FileIn(folder!);
        try
        {
            using var turn = SafeFile.TakeTurn(file + ".lock", patience);
            var latest = With(Read(file) ?? values, changes);
            SafeFile.Write(file, Encoding.UTF8.GetBytes(Json.Write(latest, indented: true)));
            lock (changing)
            {
                unsaved = unsaved.RemoveRange(changes.Where(static change => unsaved[change.Key] == change.Value).Select(static change => change.Key));
                values = With(latest, unsaved);
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The preferences can't be written until the next one changes: {e.Message}");
        }
    }

    static ImmutableSortedDictionary<string, string> With(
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

    /// <summary>Another program may just have the file. What is in it is known as soon as one of them changes.</summary>
    static ImmutableSortedDictionary<string, string>? TryRead()
    {
        try
        {
            return Read(FileIn(Folders.Persistent));
        }
        catch (IOException e)
        {
            Log.Error($"The preferences can't be read now: {e.Message}");
            return null;
        }
    }

    /// <returns>None when there are none, or they are damaged.</returns>
    static ImmutableSortedDictionary<string, string>? Read(string file)
    {
        try
        {
            return File.Exists(file)
                ? Json.Read<Dictionary<string, string?>>(File.ReadAllText(file))?.Where(static one => one.Value != null)
                    .ToImmutableSortedDictionary(static one => one.Key, static one => one.Value!, StringComparer.Ordinal)
                : null;
        }
        catch (Exception e) when (e is UnauthorizedAccessException or JsonException)
        {
            Log.Error($"The preferences can't be read ({e.Message}); they stay in {file}.damaged");
            SetAside(file);
            return null;
        }
    }

    static void SetAside(string file)
    {
        try
        {
            File.Move(file, file + ".damaged", overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The old preferences can't be kept: {e.Message}");
        }
    }
}
