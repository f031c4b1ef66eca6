/*
 * Follows config tables from packed file to row: lookup by key from C# and Lua, the choice between
 * packaged and downloaded tables, and the handling of damaged files. Most tests pack tables with
 * TableFolders and read them through DBManager, which keeps a loaded table until ClearTables is
 * called. The damage tests share the cases in Damages, which are applied to the file of one table
 * inside an otherwise valid bundle. The last tests call the cipher, the id map and the cell
 * parsers directly.
 */
using Engine;
using Engine.Scripting;
using PallixResource;

namespace Game.Tests;

public sealed class TableTests
{
    /// <summary>
    /// Both texts use the key 7, so the English text alone tells which of the two tables was read.
    /// </summary>
    const string OldText = "ID,English;7,old";
    const string NewText = "ID,English;7,new";

    [Fact]
    public void TableRow_IsFoundByItsKey() => FreshClient.Run(static () =>
    {
        // The tables differ in their keys: a number in the first or a later column, a negative
        // number, text, and for Resarmor no key column at all.
        var tables = TableFolders.Start(
            ("Restext", "ID,English;5,five"),
            ("Resallfunction", "Name,Id;friends,516"),
            ("Reseffect_config", "id;-3"),
            ("Resarmor", "Prefab;helmet;boots"),
            ("Resminimapicon", "ID,Icon;oak,tree"));
        Assert.Equal("five", tables.GetRestext(5)!.English);
        // An int, a uint and a long with the same value find the same row object.
        Assert.Same(tables.GetRestext(5), tables.GetRestext(5u));
        Assert.Same(tables.GetRestext(5L), tables.GetRestextList().Find(5));
        // Other types find nothing, even with the value 5, and don't throw. The int 6 has a
        // supported type but no row.
        Assert.All([(object)"5", 5.0, 5UL, (short)5, 6], key => Assert.Null(tables.GetRestext(key)));
        Assert.Equal("friends", tables.GetResallfunction(516)!.Name);
        Assert.Equal(-3, tables.GetReseffect_config(-3)!.Id);
        // Rows without a key are numbered from 1 in table order.
        Assert.Equal(["helmet", "boots"], new[] { 1, 2 }.Select(number => tables.GetResarmor(number)!.Prefab));
        Assert.Equal("tree", tables.GetResminimapicon("oak")!.Icon);

        Assert.Same(tables.GetRestextList().dictTable, tables.GetResDBList("RestextList"));
        // The name must be exactly that of the list type, including its case.
        string?[] wrongNames = ["Restext", "RestextListImp", "restextList", " RestextList", "", null];
        Assert.All(wrongNames, name => Assert.Null(tables.GetResDBList(name)));
        // A table that wasn't given to Start is empty, not null.
        Assert.Empty(tables.GetResskillList().dictTable);

        using var lua = new LuaEnv(new ExportedTypes().Add(
            typeof(DBManager), typeof(Restext), typeof(RestextListImp), typeof(RestextExtension),
            typeof(GameLanguage), typeof(Resminimapicon)));
        lua.Run("""
            local tables = CS.DBManager.Getinstance()
            text = tables:GetRestext(5):GetText(CS.GameLanguage.english)
            misses = tables:GetRestext('5') == nil and tables:GetRestext(5.0) == nil
            for key, row in pairs(tables:GetResDBList('ResminimapiconList')) do icon = key .. row.Icon end
            """);
        Assert.Equal("five", lua.Globals.Get<string>("text"));
        Assert.True(lua.Globals.Get<bool>("misses"));
        Assert.Equal("oaktree", lua.Globals.Get<string>("icon"));

        ReplaceableMethods.AddTo(lua, new ExportedTypes().Add(typeof(DBManager)));
        // The replacement also applies to calls from C#: GetRestext(6) now runs the script, which
        // looks up 6 - 1 = 5. It must stay last, since it changes the lookups checked above.
        lua.Run("replace('DBManager', 'GetRestext', function(self, key) return self:GetRestextList():Find(key - 1) end)");
        Assert.Equal("five", tables.GetRestext(6)!.English);
    });

    [Fact]
    public void NewerDownloadedTable_IsReadAfterClearingTheTables() => FreshClient.Run(static () =>
    {
        var tables = TableFolders.Start(("Restext", OldText));
        var old = tables.GetRestext(7)!;
        TableFolders.Download(("Restext", NewText));
        // The third number, 9, makes the downloaded tables newer. The loaded table is still used
        // until the tables are cleared.
        DBResourceSys.DownloadedVersion = "0.0.9.0";
        Assert.Same(old, tables.GetRestext(7));

        DBResourceSys.Instance!.ClearTables();
        Assert.Equal("new", tables.GetRestext(7)!.English);
        // Clearing doesn't change rows that are still held elsewhere.
        Assert.Equal("old", old.English);
        Assert.Empty(Headless.Errors);
    });

    [Fact]
    public void DamagedDownloadedTable_IsReplacedByThePackagedOne() => FreshClient.Run(static () =>
    {
        // Lowers the limit for inflated tables, so that the case with 1001 bytes exceeds it by
        // one.
        Preferences.Set("LargestInflated", 1000);
        var tables = TableFolders.Start(("Restext", OldText));
        DBResourceSys.DownloadedVersion = "0.0.9.0";
        TableFolders.Download(("Restext", NewText));
        // Each damage is applied to this copy, so the cases don't add up.
        byte[] intact = File.ReadAllBytes(Path.Combine(Folders.Persistent, "common2/1001"));
        foreach (var (damage, message) in Damages())
        {
            // SaveDownload also records the hash of the changed bundle. Without that, the hash
            // check would fail first and the damage inside the table would never be reached.
            TableFolders.SaveDownload(TableFolders.Change(intact, "Restext", damage));
            Check(message);
        }
        // Changes the file without updating its recorded hash, so this time the hash check must
        // find it.
        File.AppendAllText(Path.Combine(Folders.Persistent, "common2/1001"), "!");
        Check("doesn't match its hash");
        File.Delete(Path.Combine(Folders.Persistent, "common2/1001"));
        Check("downloaded tables are missing");

        void Check(string message)
        {
            // Without clearing, the table loaded by the previous check would be returned and the
            // changed file wouldn't be read. Each check expects exactly one error and the packaged
            // text.
            DBResourceSys.Getinstance().ClearTables();
            Assert.Equal("old", tables.GetRestext(7)!.English);
            Assert.Contains(message, Assert.Single(Headless.Errors));
        }
    });

    [Fact]
    public void DamagedPackagedTable_ThrowsUntilItIsRepaired() => FreshClient.Run(static () =>
    {
        Preferences.Set("LargestInflated", 1000);
        var tables = TableFolders.Start(("Restext", OldText));
        byte[] intact = File.ReadAllBytes(TableFolders.PackagedBundle);
        foreach (var (damage, message) in Damages())
        {
            // There is no other copy to fall back on, so the damage must surface as an exception.
            File.WriteAllBytes(TableFolders.PackagedBundle, TableFolders.Change(intact, "Restext", damage));
            string error = Assert.Throws<InvalidDataException>(() => tables.GetRestext(7)).Message;
            Assert.StartsWith("The table RestextList is damaged: ", error);
            Assert.Contains(message, error);
            // The bundle stays open after the failure. It has to be unloaded before the next case
            // can read the replaced file.
            RM.GetInstance().UnLoadAssetBundle("common/1001", force: true);
        }
        File.WriteAllBytes(TableFolders.PackagedBundle, intact);
        // A failed load isn't remembered, so the repaired table is read without calling
        // ClearTables.
        Assert.Equal("old", tables.GetRestext(7)!.English);
    });

    /// <summary>Only the third and fourth number count. If a version is invalid, the packaged tables are used.</summary>
    [Theory]
    [InlineData("0.0.5.8", "0.0.0.0", true)]
    [InlineData("1.2.5.8", "0.0.5.9", false)]
    [InlineData("1.2.6.0", "9.9.5.9", true)]
    [InlineData("1.2.5.9", "1.2.5.9", true)]
    [InlineData("1.2.5", "9.9.9.9", true)]
    [InlineData("1.2.5.9", "9.9.9.x", true)]
    public void NewerTables_AreChosenByVersion(string packaged, string downloaded, bool usesPackaged)
    {
        // The static lambda can't capture the parameters, so they are passed through an
        // environment variable and split again inside.
        Environment.SetEnvironmentVariable(nameof(NewerTables_AreChosenByVersion), $"{packaged} {downloaded} {usesPackaged}");
        FreshClient.Run(static () =>
        {
            string[] values = Environment.GetEnvironmentVariable(nameof(NewerTables_AreChosenByVersion))!.Split(' ');
            Preferences.Set("CurrResVersion", values[0]);
            DBResourceSys.DownloadedVersion = values[1];
            Assert.Equal(bool.Parse(values[2]), DBResourceSys.Getinstance().useRawRes());
        });
    }

    /// <summary>The file was written by another program. Its only row has an unknown column.</summary>
    [Fact]
    public void TableFromAnotherProgram_IsRead()
    {
        byte[] file = Convert.FromHexString("000000189e6e03efd182683959105f2e6d88038e6d5b0810021600c66f00bf37ab7ca6a1");
        // The layers are removed in this order: decryption, inflation, then parsing as protobuf.
        byte[] content = Decompression.ReadWhole(DBResourceSys.Decrypte(file));
        var row = Assert.Single(ResgamesettingList.Parser.ParseFrom(content).List);
        Assert.Equal((5, "abc", "xy"), (row.ID, row.Key, row.Value));

        // The unknown column is kept. The first two bytes belong to the list, not to the row.
        Assert.Equal(content[2..], Google.Protobuf.MessageExtensions.ToByteArray(row));
        // Encrypting the decrypted bytes again must give the same file, byte for byte.
        Assert.Equal(file, DBResourceSys.Encrypte(DBResourceSys.Decrypte(file)));
    }

    [Fact]
    public void EncryptedTable_IsDecryptedAtAnyLength()
    {
        var cipher = new NetCrypte();
        cipher.InitDes();
        cipher.setKey("0123456789ABCDEFFFFF");
        cipher.setIV("0011223344556677");
        foreach (int length in (int[])[0, 1, 8, 9])
        {
            byte[] encrypted = cipher.Encrypte(new byte[length]);
            // The content is padded to blocks of 8 bytes and has 2 more bytes: lengths 0, 1, 8 and
            // 9 give 2, 10, 10 and 18. Decrypting must restore the exact length without the
            // padding.
            Assert.Equal(2 + (length + 7) / 8 * 8, encrypted.Length);
            Assert.Equal(new byte[length], cipher.Decrypte(encrypted));
        }
    }

    [Fact]
    public void Tables_HaveIds()
    {
        var map = DBResourceSys.Getinstance().messagemap;
        Assert.Equal("PallixResourceStructID.RestextList", map.GetCmdIDByType<RestextList>());
        Assert.Equal(typeof(RestextList), map.GetTypeByCmdID(PallixResourceStructID.RestextList));
        Assert.Same(RestextList.Parser, map.GetParseByType<RestextList>());
        // Restext is the type of a row, not of a table, so it has no id and no parser.
        Assert.Equal("", map.GetCmdIDByType<Restext>());
        Assert.Null(map.GetParseByType<Restext>());
    }

    [Fact]
    public void TableCells_AreParsed()
    {
        var tables = DBResourceSys.Getinstance();
        Assert.Equal(["a", "", "b"], tables.StringToList("{a,, b }"));
        // An empty text gives one empty entry, not an empty list.
        Assert.Equal([""], tables.StringToList(""));
        // The first value of a repeated key is kept. Entries without exactly one equals sign, here
        // c and d=e=f, are dropped.
        var values = tables.StringToDic("a=1, b = 2 ,a=3,c,d=e=f");
        Assert.Equal([("a", "1"), ("b", "2")], values.Select(pair => (pair.Key, pair.Value)));
        Assert.Equal(new DateTime(2024, 1, 2, 3, 4, 5), tables.StringToDate("2024/1/2/3/4/5"));
        // A date in another format gives the current time instead of an error, hence the tolerance
        // of a minute.
        Assert.Equal(Clock.UtcNow, tables.StringToDate("2024-01-02"), TimeSpan.FromMinutes(1));
    }

    /// <summary>Damaged table files and the expected error messages.</summary>
    static (Func<byte[], byte[]> Damage, string Message)[] Damages() =>
    [
        (file => file[..3], "only 3 bytes"),
        (file => file[..^1], "should hold"),
        (file => [0, 1, .. file[2..]], "should hold"),
        (file => Repack(file, packed => packed[..^3]), "cut short"),
        (file => Repack(file, packed => [1, 2, 3, .. packed]), "damaged"),
        (file => Repack(file, packed => Zlib.Pack(new byte[1001])), "more than 1000 bytes"),
        (file => Repack(file, packed => Zlib.Pack([10, 200])), "damaged"),
    ];

    /// <summary>
    /// Changes the compressed bytes and encrypts them again. The length in the file then fits, so
    /// the damage is found while inflating or parsing and not by the length check.
    /// </summary>
    static byte[] Repack(byte[] file, Func<byte[], byte[]> change) =>
        DBResourceSys.Encrypte(change(DBResourceSys.Decrypte(file)));
}
