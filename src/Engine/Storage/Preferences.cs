using System.Globalization;
using System.Text;
using System.Text.Json;

namespace Engine;

/// <summary>Small settings that outlive the program: whole numbers, fractions and texts by name, in one readable file.</summary>
[ForScripts]
public static class Preferences
{
    static SortedDictionary<string, string> values = [];
    static string? folder;

    /// <summary>What isn't on the disk yet; null: it is to be removed there.</summary>
    static readonly Dictionary<string, string?> unsaved = [];

    /// <summary>Frames don't wait longer for another game.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(0.2);

    static string File => Path.Combine(Folders.Persistent, "preferences.json");

    public static bool Has(string name) => Values.ContainsKey(name);

    public static string GetText(string name, string otherwise = "") => Values.GetValueOrDefault(name, otherwise);

    public static int GetInt(string name, int otherwise = 0) =>
        int.TryParse(Values.GetValueOrDefault(name), CultureInfo.InvariantCulture, out int value) ? value : otherwise;

    public static float GetFloat(string name, float otherwise = 0) =>
        float.TryParse(Values.GetValueOrDefault(name), CultureInfo.InvariantCulture, out float value) ? value : otherwise;

    public static void Set(string name, int value) => Set(name, value.ToString(CultureInfo.InvariantCulture));

    public static void Set(string name, float value) => Set(name, value.ToString(CultureInfo.InvariantCulture));

    /// <summary>Written to the disk at once: nobody loses a choice to a crash.</summary>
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

    /// <summary>Takes over what other games have kept since: all on this machine share the file.</summary>
    public static void Refresh()
    {
        var latest = Read(File) ?? Values;
        foreach (var (name, value) in unsaved)
        {
            if (value == null)
                latest.Remove(name);
            else
                latest[name] = value;
        }
        values = latest;
    }

    static SortedDictionary<string, string> Values
    {
        get
        {
            if (folder != Folders.Persistent)
            {
                unsaved.Clear();
                values = Read(File) ?? new SortedDictionary<string, string>(StringComparer.Ordinal);
                folder = Folders.Persistent;
            }
            return values;
        }
    }

    static void Change(string name, string? value)
    {
        unsaved[name] = value;
        try
        {
            using var turn = SafeFile.TakeTurn(File + ".lock", patience);
            Refresh();
            SafeFile.Write(File, Encoding.UTF8.GetBytes(Json.Write(values, indented: true)));
            unsaved.Clear();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The preferences can't be written: {e.Message}");
            Refresh(); // It holds all the same, and is written with the next one.
        }
    }

    /// <returns>None when there are none, or none that can be read.</returns>
    static SortedDictionary<string, string>? Read(string file)
    {
        try
        {
            return System.IO.File.Exists(file)
                ? new SortedDictionary<string, string>(Json.Read<Dictionary<string, string>>(System.IO.File.ReadAllText(file)) ?? [], StringComparer.Ordinal)
                : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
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
            System.IO.File.Move(file, file + ".damaged", overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The old preferences can't be kept: {e.Message}");
        }
    }
}
