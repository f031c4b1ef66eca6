using System.Text.Json;
using Engine;

namespace GKMap;

/// <summary>A list from which authors choose entries. It is saved in its own file, and can be edited in a spreadsheet.</summary>
/// <param name="type">The class of the entries.</param>
/// <param name="needPrefix">Whether Lua tables refer to an entry as LIST.id. Otherwise, they contain its id in quotes.</param>
public sealed class SelectableArray(string fileName, Type type, bool needPrefix = false)
{
    /// <summary>Whether the file couldn't be read. It isn't overwritten then, so that authors can repair it.</summary>
    bool damaged;

    public string fileName { get; } = fileName;

    public Type type { get; } = type;

    public bool needPrefix { get; } = needPrefix;

    /// <summary>Call <see cref="SaveData"/> after changing it.</summary>
    public Selectable[] Array { get; set; } = [];

    /// <summary>The index for the next new entry.</summary>
    public int curIndex => Array.Select(entry => entry.index + 1).Append(0).Max();

    public string ExcelFilePath =>
        Path.GetFullPath(Path.Combine(GKMapManager.Instance.Settings.ExcelPath, fileName + ".xlsx"), FileHelper.RootPath);

    public Selectable? GetItem(string id) => System.Array.Find(Array, entry => entry.id == id);

    public Selectable? GetItem(int index) => System.Array.Find(Array, entry => entry.index == index);

    /// <summary>Reads the list from its file. Without a file, the list is empty.</summary>
    public void LoadData()
    {
        damaged = true;
        try
        {
            Array = FileHelper.GetConfig(fileName) is { } text ? Read(text) : [];
            damaged = false;
        }
        catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException)
        {
            Array = [];
            Log.Error($"The list \"{fileName}\" can't be loaded", e);
        }
    }

    /// <returns>False if the file can't be written. An error is logged.</returns>
    public bool SaveData()
    {
        if (!damaged)
            return FileHelper.SaveMapGenerateConfig(fileName, Json.Write<object[]>(Array, indented: true));
        Log.Error($"The list \"{fileName}\" isn't saved, because that would overwrite its damaged file");
        return false;
    }

    /// <summary>Whether authors have edited the spreadsheet since the last import or export.</summary>
    public bool HasExcelChanged()
    {
        if (new ExcelHelper(ExcelFilePath) { Omit = true }.GetData(type) is not { } rows)
            return false;
        var read = rows.Cast<Selectable>().ToArray();
        AssignIds(read);
        return Json.Write<object[]>(read) != Json.Write<object[]>(Array);
    }

    /// <returns>False if the file can't be written. An error is logged.</returns>
    public bool OutputToExcel()
    {
        var sheet = new ExcelHelper(ExcelFilePath) { Omit = true };
        if (sheet.SetData(Array) && sheet.ErrorMsg.Length == 0)
            return true;
        Log.Error("ERROR:" + sheet.ErrorMsg);
        return false;
    }

    /// <summary>Replaces all entries by the rows of the spreadsheet, and saves them.</summary>
    /// <returns>
    /// False if the spreadsheet can't be read or the list can't be saved. An error is logged, and nothing changes.
    /// </returns>
    public bool ImportFromExcel()
    {
        var sheet = new ExcelHelper(ExcelFilePath) { Omit = true };
        if (sheet.GetData(type) is not { } rows)
        {
            Log.Error("ERROR:" + sheet.ErrorMsg);
            return false;
        }
        var before = Array;
        var read = rows.Cast<Selectable>().ToArray();
        AssignIds(read);
        Array = read;
        if (SaveData())
            return true;
        Array = before;
        return false;
    }

    /// <summary>
    /// Keeps the ids of existing entries, because saved records refer to them. New entries are named after their rows.
    /// </summary>
    void AssignIds(Selectable[] read)
    {
        var name = type.GetProperty("Name");
        var key = type.GetProperty("ID") ?? name;
        var old = Array.ToList();
        for (int i = 0; i < read.Length; i++)
        {
            read[i].index = i;
            int same = old.FindIndex(entry => Equals(key?.GetValue(entry), key?.GetValue(read[i])));
            if (same < 0)
                continue;
            read[i].id = old[same].id;
            old.RemoveAt(same);
        }
        var taken = read.Select(entry => entry.id).ToHashSet();
        foreach (var entry in read.Where(entry => entry.id.Length == 0))
        {
            // An id can't contain quotes, because saved records put it in quotes.
            string prefix = name == null ? "" : $"{name.GetValue(entry)}_".Replace('"', '\'');
            int number = entry.index;
            while (!taken.Add(entry.id = $"{prefix}{number}"))
                number++;
        }
    }

    Selectable[] Read(string text) => [.. ((object?[]?)Json.Read(type.MakeArrayType(), text) ?? []).OfType<Selectable>()];
}
