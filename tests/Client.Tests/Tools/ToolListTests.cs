/*
 * Checks how the editor's lists travel between JSON files, spreadsheets and memory. StartClient
 * brings up the client, after which GKMapConfigData.configs gives access to the lists by name.
 * ExcelHelper writes and reads the spreadsheets, either for such a list or directly for the small
 * classes at the end, whose ExcelCheck attributes describe columns. The tests cover complete round
 * trips, workbooks with an unusual structure, references between lists, and input that must be
 * refused without changing existing data. Files that a test wants loaded have to be written before
 * the list or setting is first used.
 */
using System.IO.Compression;
using System.Text;
using Engine;
using GKMap;

namespace Game.Tests;

public sealed class ToolListTests
{
    [Fact]
    public void ListsInSpreadsheets_CanBeImportedAgain() => FreshClient.Run(static () =>
    {
        StartClient();
        foreach (string name in (string[])[GKMapConfigData.Buff, GKMapConfigData.BoxItem, GKMapConfigData.Enviroment, GKMapConfigData.Tag])
        {
            var list = GKMapConfigData.configs[name];
            // The copy is made before the import replaces entries. Values leaves out index and id,
            // so the index gets its own check below.
            var before = list.Array.Select(Values).ToArray();
            Assert.NotEmpty(before);
            Assert.False(list.HasExcelChanged());
            Assert.True(list.OutputToExcel());
            // The list's own export must not count as a change made by the user.
            Assert.False(list.HasExcelChanged());
            Assert.True(list.ImportFromExcel());
            Assert.Equal(before, list.Array.Select(Values));
            Assert.Equal(Enumerable.Range(0, before.Length), list.Array.Select(entry => entry.index));
            // Loads the list anew, which shows that the import has also left matching data in
            // storage.
            list.LoadData();
            Assert.Equal(before, list.Array.Select(Values));
        }

        // Saved records refer to entries by id, so existing entries keep their ids. New ids contain the position in the list.
        var buffs = GKMapConfigData.configs[GKMapConfigData.Buff];
        // The new buff comes first and the old ones follow in reverse order. Indices are given out
        // again by row, but "thorns" and "warmth" are recognised and keep their ids. The new one
        // gets "0" from its position, not 7 from its ID.
        SelectableBuff[] rows = [new() { ID = 7, BuffName = "New" }, .. buffs.Array.Cast<SelectableBuff>().Reverse()];
        Assert.True(new ExcelHelper(buffs.ExcelFilePath) { Omit = true }.SetData(rows));
        Assert.True(buffs.HasExcelChanged());
        Assert.True(buffs.ImportFromExcel());
        Assert.Equal([(0, "0"), (1, "thorns"), (2, "warmth")], buffs.Array.Select(entry => (entry.index, entry.id)));

        // Chest 2 exists already, with the id "tools".
        var chests = GKMapConfigData.configs[GKMapConfigData.BoxItem];
        Assert.True(new ExcelHelper(chests.ExcelFilePath).SetData([new SelectableBoxItem { ID = 2 }, new SelectableBoxItem { ID = 3, Name = "9\" chest" }]));
        Assert.True(chests.ImportFromExcel());
        // A new chest's id is made of its name and position: the double quote becomes a single one
        // and "_1" is added for the second row.
        Assert.Equal(["tools", "9' chest_1"], chests.Array.Select(entry => entry.id));
        Assert.Empty(Headless.Errors);
    });

    [Fact]
    public void SpreadsheetsOfOtherPrograms_CanBeRead() => FreshClient.Run(static () =>
    {
        string file = Path.Combine(Folders.Persistent, "other.xlsx");
        using (var zip = ZipFile.Open(file, ZipArchiveMode.Create))
        {
            Add(zip, "xl/workbook.xml", """<workbook xmlns:r="links"><sheets><sheet name="Chests" r:id="a"/><sheet name="Notes" r:id="b"/></sheets></workbook>""");
            // The links are in a different order from the sheets, and one target starts with a
            // slash. The reader has to follow id "a" of the first sheet; the target of "b" doesn't
            // exist in the archive.
            Add(zip, "xl/_rels/workbook.xml.rels", """<Relationships><Relationship Id="b" Target="worksheets/none.xml"/><Relationship Id="a" Target="/xl/worksheets/one.xml"/></Relationships>""");
            // Cells refer to these texts by position. Text 1 consists of two formatted runs that
            // must be joined to "Old chest", without the phonetic hint "spoken".
            Add(zip, "xl/sharedStrings.xml", "<sst><si><t>Num</t></si><si><r><t>Old </t></r><r><t>chest</t></r><rPh><t>spoken</t></rPh></si><si><t>PrefabItems</t></si></sst>");
            // A cell without a reference follows its predecessor, so "Num" belongs to column C and
            // "Unknown" to AC. Columns are matched by name, not by position. Records start at row
            // 6, although the rows between are absent here.
            Add(zip, "xl/worksheets/one.xml", """
                <worksheet><sheetData>
                  <row r="1"><c r="B1" t="inlineStr"><is><t>Name</t></is></c><c t="s"><v>0</v></c><c r="AB1" t="s"><v>2</v></c><c t="str"><v>Unknown</v></c></row>
                  <row r="6"><c r="B6" t="s"><v>1</v></c><c r="C6"><v>3</v></c><c r="AB6" t="str"><v>{axe,0.5,1}, {log}</v></c><c r="AC6"><v>1</v></c></row>
                  <row r="7" s="1"/><row r="8"><c r="B8" s="1"/></row>
                  <row r="9"><c r="C9" t="str"><v>many</v></c></row>
                </sheetData></worksheet>
                """);
        }
        var read = new ExcelHelper(file) { Omit = true }.GetData(typeof(SelectableBoxItem))!.Cast<SelectableBoxItem>().ToList();
        // Rows 7 and 8 hold no values and give no record. Row 9 does, but "many" isn't a number,
        // so Num stays 0.
        Assert.Equal([("Old chest", 3), ("", 0)], read.Select(item => (item.Name, item.Num)));
        // Parts that are missing in the braces get defaults: "{log}" is read as "log,0,1".
        Assert.Equal(["axe,0.5,1", "log,0,1"], read[0].PrefabItems.Select(item => item.GetValue()));

        File.WriteAllText(file, "This isn't a workbook");
        var helper = new ExcelHelper(file);
        // A file that isn't a ZIP archive gives null and a message instead of an exception.
        Assert.Null(helper.GetData(typeof(SelectableBoxItem)));
        Assert.NotEmpty(helper.ErrorMsg);
        Assert.False(helper.SetData([]));
        Assert.Equal("传入数据集为空！", helper.ErrorMsg); // "There are no records"
        // The refused call with no records must leave the file as it was.
        Assert.Equal("This isn't a workbook", File.ReadAllText(file));

        static void Add(ZipArchive zip, string name, string text)
        {
            using var part = zip.CreateEntry(name).Open();
            part.Write(Encoding.UTF8.GetBytes(text));
        }
    });

    [Fact]
    public void PropertiesOfAllTypes_SurviveASpreadsheet() => FreshClient.Run(static () =>
    {
        string file = Path.Combine(Folders.Persistent, "shapes.xlsx");
        // These values are easily damaged on the way: long.MaxValue has more digits than a double
        // can hold, and 1e-9 is written with an exponent.
        var shapes = new Shapes { Last = "z", Share = 0.25f, Far = 1e-9, Big = long.MaxValue, Kind = DurationTypeE.Count, Numbers = [1.5f, -2] };
        shapes.Prices.Add("axe", 3);
        shapes.Prices.Add("log", 1);
        shapes.Powers.Add(7, [new Power { MinPower = 1, MaxPower = 2 }, new Power { MinPower = 3, MaxPower = 4 }]);
        var sheet = new ExcelHelper(file);
        foreach (bool omit in (bool[])[false, true])
        {
            sheet.Omit = omit;
            // The second record has empty lists and default values, yet it must come back as a
            // record instead of being taken for an empty row.
            Assert.True(sheet.SetData([shapes, new Shapes()]));
            using (var stream = File.OpenRead(file))
            {
                // Five rows describe the columns: the first with their names, the fourth with default values.
                var rows = Workbook.Read(stream);
                Assert.Equal(7, rows.Count);
                // Last asks for column 4, so columns 1 to 3 stay unnamed. Far has no index of its
                // own and continues behind it at 5.
                Assert.Equal(["Share", "", "", "", "Last", "Far"], rows[0].OrderBy(cell => cell.Key).Take(6).Select(cell => cell.Value));
                Assert.Equal("0.5", rows[3][0]);
                // Row 5 is the first record, after the five describing rows. Omit removes the
                // outer braces of a collection, and the same setting is used for reading it.
                Assert.Equal(omit ? "{axe,3},{log,1}" : "{{axe,3},{log,1}}", rows[5].Values.Single(text => text.Contains("axe")));
            }
            var read = sheet.GetData(typeof(Shapes))!;
            Assert.Equal(2, read.Count);
            // Shapes doesn't define equality, so the JSON texts are compared.
            Assert.Equal(Json.Write<object>(shapes), Json.Write(read[0]));
            Assert.Equal(2, Assert.IsType<Shapes>(read[0]).Powers[7][0].MaxPower);
            Assert.Empty(sheet.ErrorMsg);
        }

        // Both classes are refused because of their attributes alone; the values of the record
        // don't matter.
        Assert.False(sheet.SetData([new TwoInOneColumn()]));
        Assert.Equal("存在重复列！", sheet.ErrorMsg);
        Assert.False(sheet.SetData([new TwoKeys()]));
        Assert.Equal("存在重复Key！", sheet.ErrorMsg);
    });

    [Fact]
    public void ListsOfWorlds_AreLoaded() => FreshClient.Run(static () =>
    {
        string elsewhere = Path.Combine(Folders.Persistent, "Elsewhere");
        Directory.CreateDirectory(Path.Combine(Folders.Persistent, "Tools", "Settings"));
        // Has to exist before the client starts. The path is relative to the folder Tools, so
        // "../Elsewhere" ends up beside it in the persistent folder.
        File.WriteAllText(Path.Combine(Folders.Persistent, "Tools", "Settings", "GKMapBasicSettings.json"),
            """{"mapBasicSettingBase": {"RootPath": "../Elsewhere"}}""");
        StartClient();
        Assert.Equal(elsewhere, FileHelper.RootPath);
        Assert.True(FileHelper.Write("Data/Configs/LOCKS.json", """[{"index": 0, "id": "red_lock"}, {"index": 1, "id": "old_lock"}]"""u8));
        // JsonArray is null, so the lock can be found only through the text in JsonBriefInfo,
        // which names the list and the id.
        Assert.True(FileHelper.Write("Data/Configs/TASK.json", """
            [{"index": 0, "id": "Dig", "locks": {"needPrefix": true, "fileName": "LOCKS", "JsonArray": null, "JsonBriefInfo": "{LOCKS.old_lock,}"},
              "room_choices": {"Cave": 0.5}}]
            """u8));
        // ExcelPath is relative to the root path: from Elsewhere, "../Sheets" leads to the folder
        // Sheets next to it.
        Assert.True(FileHelper.Write("Settings/GKMapSettings.json", """{"TileMaterialPath": "Paints", "ClientExportFormat": 1, "ExcelPath": "../Sheets"}"""u8));
        // Two of the four files become entries: the extension must be ".mat" in lower case. They
        // are sorted by name, so "grass.mat" gets index 0 although "sand.mat" was written first.
        foreach (string file in (string[])["sand.mat", "grass.mat", "grass.png", "moss.MAT"])
            Assert.True(FileHelper.Write("Paints/" + file, "-"u8));
        Assert.Equal([(0, "grass.mat"), (1, "sand.mat")], GKMapConfigData.configs[GKMapConfigData.GroundMaterial].Array.Select(entry => (entry.index, entry.id)));
        Assert.Equal(GKMapExportFormat.Lua, GKMapManager.Instance.Settings.ClientExportFormat);
        Assert.Equal(Path.Combine(Folders.Persistent, "Sheets", "Buff.xlsx"), GKMapConfigData.configs[GKMapConfigData.Buff].ExcelFilePath);
        var task = Assert.IsType<GKMapTaskData>(Assert.Single(GKMapConfigData.configs[GKMapConfigData.Task].Array));
        Assert.Equal((1, 0.5f), (Assert.Single(task.locks.Entries).index, task.room_choices["Cave"]));
        // Setting the ids rebuilds the text, in which each reference is followed by a comma.
        task.locks.Ids = ["red_lock", "old_lock"];
        Assert.Equal("{LOCKS.red_lock,LOCKS.old_lock,}", task.locks.JsonBriefInfo);
        // The unknown id "gone" is dropped, while FOREST is found in another list than the one in
        // fileName.
        task.locks.JsonBriefInfo = "{LOCKS.old_lock,LOCKS.gone,GROUND.FOREST,}";
        Assert.Equal(["old_lock", "FOREST"], task.locks.Entries.Select(entry => entry.id));
        // The reference writes its own fileName before each id, hence "LOCKS.FOREST". The entry
        // itself names the list it comes from, as the check of the entries below shows.
        Assert.Equal("{LOCKS.old_lock,LOCKS.FOREST,}", task.locks.ToString());
        var grounds = GKMapConfigData.configs[GKMapConfigData.Ground].Array;
        Assert.Equal(["LOCKS.old_lock", "GROUND.FOREST"], task.locks.Entries.Select(entry => entry.ToString()));

        // The next free indices. Those of grounds are the values of GROUND.
        Assert.Equal((2, 202, 0), (GKMapConfigData.configs[GKMapConfigData.Lock].curIndex,
            GKMapConfigData.configs[GKMapConfigData.Ground].curIndex, GKMapConfigData.configs[GKMapConfigData.Room].curIndex));
        Assert.Equal("\"quiet\"", GKMapConfigData.configs[GKMapConfigData.Tag].GetItem(0)!.ToString());
        Assert.Equal(grounds.Select(entry => entry.id), GKMapConfigData.configs[GKMapConfigData.GroundData].Array.Select(entry => entry.id));
        Assert.Empty(Headless.Errors);
    });

    [Fact]
    public void DamagedList_IsNotOverwritten() => FreshClient.Run(static () =>
    {
        const string BuffsFile = "Data/Configs/Buff.json";
        StartClient();
        // JSON that ends in the middle of an object, written before the list is used for the first
        // time.
        Assert.True(FileHelper.Write(BuffsFile, "[{ \"index\": "u8));
        var buffs = GKMapConfigData.configs[GKMapConfigData.Buff];
        Assert.Contains("\"Buff\" can't be loaded", Assert.Single(Headless.Errors));
        Assert.Empty(buffs.Array);
        // One damaged list must not keep the others from loading.
        Assert.NotEmpty(GKMapConfigData.configs[GKMapConfigData.Tag].Array);

        Assert.True(new ExcelHelper(buffs.ExcelFilePath).SetData([new SelectableBuff { BuffName = "New" }]));
        // The spreadsheet itself is valid. The import is refused because saving its result would
        // replace a file whose content could still be rescued by hand.
        Assert.False(buffs.ImportFromExcel());
        Assert.Equal("[{ \"index\": "u8, FileHelper.Read(BuffsFile)!);
    });

    /// <summary>Otherwise, references to the entries would be lost.</summary>
    [Fact]
    public void UnrelatedSpreadsheet_IsNotImported() => FreshClient.Run(static () =>
    {
        StartClient();
        // Index 4 differs from the entry's position 0, so the comparison below would notice if the
        // import numbered the entries again.
        Assert.True(FileHelper.Write("Data/Configs/LOCKS.json", """[{"index": 4, "id": "red_lock"}]"""u8));
        foreach (string name in (string[])[GKMapConfigData.Lock, GKMapConfigData.Ground])
        {
            var list = GKMapConfigData.configs[name];
            var before = list.Array.Select(entry => (entry.index, entry.id)).ToArray();
            Assert.True(new ExcelHelper(list.ExcelFilePath).SetData([new SelectableBuff { BuffName = "New" }]));
            Assert.False(list.ImportFromExcel());
            Assert.Equal(before, list.Array.Select(entry => (entry.index, entry.id)));
        }
        Assert.False(GKMapConfigData.configs[GKMapConfigData.Lock].OutputToExcel());

        // "The class has no property for a column"
        Assert.All(Headless.Errors, error => Assert.Equal("ERROR:未找到Excel标签对应属性！", error));
    });

    static void StartClient()
    {
        Headless.Start();
        // Initialisation goes on after Start returns, so the loop runs until it is complete.
        Headless.Until(() => GameApp.bInitialed);
        // Takes the messages of the start away, so that later checks concern the test's own steps.
        _ = Headless.Errors;
    }

    /// <summary>Returns all properties except index and id, which depend on the row.</summary>
    static string Values(Selectable entry) => Json.Write<object>(entry) is var text ? text[..text.IndexOf("\"index\"", StringComparison.Ordinal)] : "";

    /// <summary>
    /// Covers the kinds of property that a column can hold, up to lists inside a dictionary. The
    /// order of declaration matters, because properties without an index are placed one after
    /// another.
    /// </summary>
    sealed class Shapes
    {
        [ExcelCheck("From 0 to 1", ValueDefault = 0.5f)] public float Share { get; set; }
        [ExcelCheck(ColumnIndex = 4, IsKey = true)] public string Last { get; set; } = "";
        [ExcelCheck] public double Far { get; set; }
        [ExcelCheck] public long Big { get; set; }
        [ExcelCheck] public DurationTypeE Kind { get; set; }
        [ExcelCheck] public List<float> Numbers { get; set; } = [];
        [ExcelCheck] public Dictionary<string, int> Prices { get; set; } = [];
        [ExcelCheck] public Dictionary<int, List<Power>> Powers { get; set; } = [];
    }

    sealed class TwoInOneColumn
    {
        [ExcelCheck(ColumnIndex = 2)] public int One { get; set; }
        [ExcelCheck(ColumnIndex = 2)] public int Two { get; set; }
    }

    sealed class TwoKeys
    {
        [ExcelCheck(IsKey = true)] public int One { get; set; }
        [ExcelCheck(IsKey = true)] public int Two { get; set; }
    }
}
