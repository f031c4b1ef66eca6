using System.Globalization;
using System.Text;
using System.Text.Json;

namespace Engine;

/// <summary>Small settings that outlive the program: whole numbers, fractions and texts by name, in one readable file.</summary>
[ForScripts]
public static class Preferences
{
    static SortedDictionary<string, string>? values;
    static string? readFrom;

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
        if (Values.GetValueOrDefault(name) == value)
            return;
        Values[name] = value;
        Save();
    }

    public static void Remove(string name)
    {
        if (Values.Remove(name))
            Save();
    }

    static SortedDictionary<string, string> Values
    {
        get
        {
            if (values == null || readFrom != File)
                values = Read(readFrom = File);
            return values;
        }
    }

    static SortedDictionary<string, string> Read(string file)
    {
        try
        {
            if (System.IO.File.Exists(file))
            {
                var read = Json.Read<Dictionary<string, string>>(System.IO.File.ReadAllText(file));
                return new SortedDictionary<string, string>(read ?? [], StringComparer.Ordinal);
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
        {
            Log.Error($"The preferences can't be read ({e.Message}); starting with new ones, the old stay in {file}.damaged");
            SetAside(file);
        }
        return new SortedDictionary<string, string>(StringComparer.Ordinal);
    }

    static void SetAside(string file)
    {
        try
        {
            System.IO.File.Copy(file, file + ".damaged", overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The old preferences can't be kept: {e.Message}");
        }
    }

    static void Save()
    {
        try
        {
            SafeFile.Write(File, Encoding.UTF8.GetBytes(Json.Write(values, indented: true)));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The preferences can't be written: {e.Message}");
        }
    }
}
