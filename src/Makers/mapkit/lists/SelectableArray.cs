using System.Text.Json;
using Engine;

namespace GKMap;

/// <summary>A list from which makers choose. It has a file of its own, and can be worked on in a spreadsheet.</summary>
/// <param name="type">Of the entries.</param>
/// <param name="needPrefix">Texts name its entries as "LIST.id"; else their ids stand between quotes.</param>
public sealed class SelectableArray(string fileName, Type type, bool needPrefix = false)
{
    /// <summary>The file holds something that would be lost if it were written.</summary>
    bool damaged;

    public string fileName { get; } = fileName;

    public Type type { get; } = type;

    public bool needPrefix { get; } = needPrefix;

    /// <summary>Whoever changes it saves it.</summary>
    public Selectable[] Array { get; set; } = [];

    /// <summary>The number for a new entry.</summary>
    public int curIndex => Array.Select(one => one.index + 1).Append(0).Max();

    public string ExcelFilePath =>
        Path.GetFullPath(Path.Combine(GKMapManager.Instance.Settings.ExcelPath, fileName + ".xlsx"), FileHelper.RootPath);

    public Selectable? GetItem(string id) => System.Array.Find(Array, one => one.id == id);

    public Selectable? GetItem(int index) => System.Array.Find(Array, one => one.index == index);

    /// <summary>Without a file the list is empty.</summary>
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
            Log.Error($"The list \"{fileName}\" can't be loaded; its file stays as it is", e);
        }
    }

    /// <returns>False, and a line in the log, when it can't be written.</returns>
    public bool SaveData()
    {
        if (!damaged)
            return FileHelper.SaveMapGenerateConfig(fileName, Json.Write<object[]>(Array, indented: true));
        Log.Error($"The list \"{fileName}\" isn't saved: its file is damaged, and would be lost");
        return false;
    }

    /// <summary>The spreadsheet says something else than the list: makers have worked on it since.</summary>
    public bool HasExcelChanged()
    {
        if (new ExcelHelper(ExcelFilePath) { Omit = true }.GetData(type) is not { } rows)
            return false;
        var read = rows.Cast<Selectable>().ToArray();
        GiveIds(read);
        return Json.Write<object[]>(read) != Json.Write<object[]>(Array);
    }

    /// <returns>False, and a line in the log, when it can't be written.</returns>
    public bool OutputToExcel()
    {
        var sheet = new ExcelHelper(ExcelFilePath) { Omit = true };
        if (sheet.SetData(Array) && sheet.ErrorMsg.Length == 0)
            return true;
        Log.Error("ERROR:" + sheet.ErrorMsg);
        return false;
    }

    /// <summary>Takes the rows of the spreadsheet in place of all entries, and keeps them.</summary>
    /// <returns>False, and a line in the log, when nothing has changed.</returns>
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
        GiveIds(read);
        Array = read;
        if (SaveData())
            return true;
        Array = before;
        return false;
    }

    /// <summary>Entries that were there keep the ids by which others know them; new ones are called after their rows.</summary>
    void GiveIds(Selectable[] read)
    {
        var name = type.GetProperty("Name");
        var key = type.GetProperty("ID") ?? name;
        var old = Array.ToList();
        for (int i = 0; i < read.Length; i++)
        {
            read[i].index = i;
            int same = old.FindIndex(one => Equals(key?.GetValue(one), key?.GetValue(read[i])));
            if (same < 0)
                continue;
            read[i].id = old[same].id;
            old.RemoveAt(same);
        }
        var taken = read.Select(one => one.id).ToHashSet();
        foreach (var one in read.Where(one => one.id.Length == 0))
        {
            // Whatever refers to it puts it between quotes.
            string before = name == null ? "" : $"{name.GetValue(one)}_".Replace('"', '\'');
            int number = one.index;
            while (!taken.Add(one.id = $"{before}{number}"))
                number++;
        }
    }

    Selectable[] Read(string text) => [.. ((object?[]?)Json.Read(type.MakeArrayType(), text) ?? []).OfType<Selectable>()];
}
