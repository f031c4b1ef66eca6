/*
 * Shows one authoring list at a time as rows of text and exchanges it with a spreadsheet. Draw
 * compares the chosen name with the current list and calls Show when they differ, which also sets
 * the list for the first time. Show rebuilds the rows through Describe, which turns a record's
 * JSON into readable text and, in Chinese, swaps member names for the labels that FindLabels
 * collects.
 */
using System.Numerics;
using System.Reflection;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Game;
using GKMap;

namespace Play.Tools;

/// <summary>Shows the lists from which map authors choose, such as buffs, and converts them to a spreadsheet and back.</summary>
public sealed class ListTool : MakerScene
{
    const int EntryHeight = 72;

    SelectableArray? list;
    Choice name = null!;
    ScrollList rows = null!;

    protected override void Begin()
    {
        rows = new SceneObject("Rows", Board).Add<ScrollList>();
        rows.Object.Get<Area>()!.Place(new Vector2(0.5f, 0), new Vector2(1248, 560), new Vector2(0, 80));
        AddConfirmedButton("To .xlsx", () => StatusLine = list!.OutputToExcel() ? list.ExcelFilePath : "Nothing was written");
        AddButton("From .xlsx", () =>
        {
            bool read = list!.ImportFromExcel();
            // Show writes a status of its own, so the result of the import must be put into
            // StatusLine after it.
            Show(list);
            StatusLine = read ? $"{list.Array.Length} rows read" : $"Nothing was read from {list.ExcelFilePath}";
        });
        name = new SceneObject("Name", Board).Add<Choice>();
        name.Object.Get<Area>()!.Place(Vector2.Zero, new Vector2(480, RowHeight), new Vector2(328, 16));
        name.Items = [.. GKMapConfigData.configs.Keys];
        name.Index = name.Items.Index().First(entry => entry.Item == GKMapConfigData.Buff).Index;
    }

    /// <summary>Whether the spreadsheet has changes that aren't in the list yet. Writing it again would lose them.</summary>
    protected override bool IsUnsaved => list?.HasExcelChanged() == true;

    protected override void Draw()
    {
        // The key of a list in configs has to equal its fileName. If they differed, the rows would
        // be rebuilt in each frame.
        if (list?.fileName != name.Text)
            Show(GKMapConfigData.configs[name.Text]);
    }

    void Show(SelectableArray chosen)
    {
        list = chosen;
        // An open question whether to lose changes was about the list shown before.
        ResetConfirmation();
        GK.DestroyAllChildren(rows.Transform);
        StatusLine = $"{list.fileName}: {list.Array.Length}";
        foreach (var entry in list.Array)
        {
            var row = new SceneObject(entry.id, rows.Transform);
            row.Add(new Area { SizeDelta = new Vector2(0, EntryHeight) });
            row.Add<Panel>();
            var text = new SceneObject("Text", row.Transform);
            text.Add(new Area { SizeDelta = new Vector2(-24, -8) });
            text.Add<Label>().Text = Describe(entry);
        }
    }

    static string Describe(Selectable entry)
    {
        string text = Json.Write<object>(entry).Trim('{', '}');
        if (Language == "Chinese")
        {
            // Labels go in while the quotes are still there, so a name is replaced as a whole
            // member and not inside a longer word.
            foreach (var (member, label) in FindLabels(entry.GetType()))
                text = text.Replace($"\"{member}\":", $"{label}:");
        }
        // For display alone: "id":"a1","time":2 becomes id:a1, time:2.
        return text.Replace("\"", "").Replace(",", ", ");
    }

    /// <summary>Returns the Chinese labels of a record's members, including those of nested records.</summary>
    static IEnumerable<(string Member, string Label)> FindLabels(Type type)
    {
        foreach (var member in type.GetMembers())
        {
            if (member.GetCustomAttribute<SelectablePropAttribute>() is { } label)
                yield return (member.Name, label.name);
        }
        // A generic property counts as its first type argument, so a List of records leads to the
        // record type; other properties count as their own type. FindLabels then calls itself for
        // the types that are IExcelConverter, which requires that records don't nest their own
        // type.
        var types = type.GetProperties()
            .Select(property => property.PropertyType.GetGenericArguments().FirstOrDefault(property.PropertyType));
        foreach (var label in types.Where(itemType => itemType.IsAssignableTo(typeof(IExcelConverter))).SelectMany(FindLabels))
            yield return label;
    }
}
