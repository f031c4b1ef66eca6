/*
 * Tests the content tables from both ends. The first test writes one faulty text table to a
 * temporary folder, runs the packer over it and expects a single error with the right path, line
 * and reason. The second reads the packed tables through DBManager and checks how many there are
 * and two known rows. Only the first test needs the temporary folder, which is deleted after each
 * case.
 */
using PallixResource;
using Packer;
using Packer.Steps;

namespace Game.Tests;

public sealed class TableTextTests : IDisposable
{
    readonly string root = Directory.CreateTempSubdirectory("tables-").FullName;

    public void Dispose() => Directory.Delete(root, recursive: true);

    [Theory]
    [InlineData("Restext", "ID\tGerman\n1\tja", 1, "\"German\" isn't a column of Restext; it has ID, Chinese, chinese_exam")]
    [InlineData("Restext", "ID\tID\n1\t1", 1, "ID appears twice")]
    [InlineData("Restext", "ID\tEnglish\n1\tyes\n\n1\tno", 4, "The ID 1 is also in line 2")]
    [InlineData("Restext", "ID\n1\tyes", 2, "has 2 cells")]
    [InlineData("Restext", "ID\r\n1.5\r\n", 2, "\"1.5\" in ID isn't a whole number")]
    [InlineData("Resarmor", "EquipAbsorb\n0,5", 2, "\"0,5\" in EquipAbsorb isn't a number")]
    [InlineData("Resttext", "ID", 1, "There is no table Resttext")]
    public void InvalidTable_IsReportedWithItsLine(string table, string text, int line, string message)
    {
        string path = Path.Combine(root, "content/tables", table + ".tsv");
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
        string work = Path.Combine(root, "work");
        var packer = new ContentPacker([new Tables()], new SourceFolder(Path.Combine(root, "content")), new JobCache(work, version: "1"),
            new PackedFolder(Path.Combine(root, "packed"), work, version: "1"));
        string error = Assert.Single(packer.Run()).ForBuild;
        Assert.StartsWith($"{path}({line}): error CONTENT: ", error);
        Assert.Contains(message, error);
    }

    [Fact]
    public void PackedContent_HasAllTables() => FreshClient.Run(static () =>
    {
        AssetFolders.SetUp();
        var tables = DBManager.Getinstance();

        // Each table has two message types: one for a row, and one for the list of rows.
        string[] lists = [.. PallixResourceReflection.Descriptor.MessageTypes.Chunk(2).Select(pair => pair[1].Name)];
        // Pairing the types by two relies on each row type being declared right before its list
        // type. A list that comes back as null lowers the count.
        Assert.Equal(340, lists.Count(name => tables.GetResDBList(name) != null));
        Assert.Equal("Log in", tables.GetRestext(20000001)!.English);
        Assert.Equal(156, tables.GetResCountry_LanguageList().Rows.Single(row => row.Country == "CN").ID);
        Assert.Empty(Headless.Errors);
    });
}
