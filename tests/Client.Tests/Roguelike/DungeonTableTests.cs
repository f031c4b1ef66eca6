/*
 * Checks that dungeon table rows are found by number whatever the integer type, that tables
 * without an ID column count their rows from 1, and that cleared tables fill again on demand.
 */
namespace Game.Tests;

public sealed class DungeonTableTests
{
    [Fact]
    public void Row_IsFoundByItsKey() => FreshClient.Run(static () =>
    {
        var tables = TableFolders.Start(
            ("Resroguelike_size", "ID,height,width;5,4,6;7,2,3"),
            ("Resroguelikeprefabs", "ID,Prefab,Text;1,toad,first;2,toad,second"),
            ("Resroguelikeprefabs2", "Prefab;toad;bat"),
            ("Resroguelike_resource", "Prefabs;oak;elm"));
        // Columns go by their header: "5,4,6" under "ID,height,width" is height 4 and width 6.
        Assert.All([(object)5, 5u, 5L], key => Assert.Equal((6, 4), (tables.GetResroguelike_size(key)!.Width, tables.GetResroguelike_size(key)!.Height)));
        Assert.Null(tables.GetResroguelike_size("5"));
        var sizes = tables.GetResroguelike_sizeList();
        Assert.Same(sizes.DictById[7], tables.GetResroguelike_size(7));
        Assert.Equal(["toad", "bat"], new[] { 1, 2 }.Select(number => tables.GetResroguelikeprefabs2(number)!.Prefab));
        Assert.Equal("elm", tables.GetResroguelike_resource(2)!.Prefabs);
        // Two rows share this prefab, and the first one wins.
        Assert.Equal("first", tables.GetResroguelikeprefabsList().DicByPrefab["toad"].Text);

        DBResourceSys.Instance!.ClearTables();
        Assert.Empty(sizes.DictById);
        Assert.Equal(6, tables.GetResroguelike_sizeList().DictById[5].Width);
    });
}
