/*
 * Fills the game's tables from short texts and checks what C# and Lua code reads from them. In
 * these texts, semicolons separate the rows, commas separate the columns, and the first row has
 * the column names. TableFolders.Start returns the manager whose getters give the lists, and
 * scripts reach the same tables through DBManager.
 */
using Engine;
using Engine.Graphics;
using PallixResource;

namespace Game.Tests;

public sealed class GlobalTableTests
{
    [Fact]
    public void LanguageWithoutAColumn_GetsTheChineseText()
    {
        // Languages 2 to 5 and 17 have columns of their own, which gives j, e, k, i and x. The
        // others get the Chinese text.
        var row = new Restext { Chinese = "c", ChineseExam = "x", English = "e", Indonesian = "i", Japanese = "j", Korea = "k" };
        // One letter for each language.
        Assert.Equal("ccjekicccccccccccxc", string.Concat(Enumerable.Range(0, 19).Select(lan => row.GetText((GameLanguage)lan))));
        // An empty text in an existing column is returned as it is, without falling back to
        // Chinese.
        row.English = "";
        Assert.Equal("", row.GetText(GameLanguage.english));
    }

    [Fact]
    public void Settings_AreReadByNameAndCached() => FreshClient.Run(static () =>
    {
        // Two rows share the key "same", and the first one wins. Keys are case-sensitive, and an
        // unknown key or null gives an empty string.
        var settings = TableFolders.Start(("Resgamesetting",
            "ID,Key,Value;2,lock,-2;5,seek,far;7,same,first;8,same,second;9,epic,wolf")).GetResgamesettingList();
        Assert.Equal(["first", "", ""], new[] { "same", "Same", null }.Select(settings.GetValue));
        Assert.Equal([true, false], new[] { "wolf", "hare" }.Select(settings.CheckPrefabIsBoss));
        Assert.Equal(-2, ResgamesettingListImp.AutoLockDistance);

        // An invalid setting is reported once, and then has its default.
        Assert.Throws<FormatException>(() => ResgamesettingListImp.SeekStructureDistance);
        Assert.Equal(0, ResgamesettingListImp.SeekStructureDistance);

        // The colour is found by the ID 1, as this row has no key, and 255 becomes 1. It is cached
        // when first read, so it outlives the removal of the row.
        settings.dictTable[1L] = new Resgamesetting { ID = 1, Value = "255,0,0,255" };
        // Entries are a name and a number, with spaces around them ignored. The empty entry and
        // "fir", which has no number, match nothing, and "oak" needs its own number 3.
        settings.dictTable[10L] = new Resgamesetting { Key = "atkclickBlackLst", Value = "oak,3;;fir;ore, 4" };
        Assert.Equal(new Color(1, 0, 0), ResgamesettingListImp.LightColor);
        settings.dictTable.Remove(1L);
        Assert.Equal(new Color(1, 0, 0), ResgamesettingListImp.LightColor);
        Assert.True(settings.CheckClickBlackLst(" oak ", 3) && settings.CheckClickBlackLst("ore", 4));
        Assert.False(settings.CheckClickBlackLst("oak", 4) || settings.CheckClickBlackLst("fir", 0));
    });

    [Fact]
    public void Scripts_CanReadTables() => FreshClient.Run(static () =>
    {
        TableFolders.Start(
            ("Resgamesetting", "ID,Key,Value;7,speed,fast"),
            ("Restext", "ID,English;5,five"),
            ("Resshieldworld", "ID,World;1,bad"));
        // Lua returns several values, which arrive as an array with integers as long. Rows is a
        // .NET list, so its first index is 0 even in Lua.
        Assert.Equal(["fast", "five", true, false, 1L, "bad"], LuaInstance.luaEnv.Run("""
            local tables = CS.DBManager.Getinstance()
            local words = tables:GetResshieldworldList()
            return tables:GetResgamesettingList():GetValue('speed'), tables:GetRestext(5):GetText(CS.GameLanguage.english),
                words:CheckHaveBannedName('xbadx'), words:CheckHaveBannedName('good'), words.Rows.Count, words.Rows[0].World
            """));
    });

    [Fact]
    public void Script_CanProcessTheMaterialsForPets() => FreshClient.Run(static () =>
    {
        TableFolders.Start(("Respets_material_classify", "PrefabName;twigs;rope"));
        // FormatData has to be replaced before the list is first requested, because loading the
        // list calls it. It then sees both rows.
        Assert.Equal([2L], LuaInstance.luaEnv.Run("""
            replace('Respets_material_classifyListImp', 'FormatData', function(materials) count = materials.Rows.Count end)
            CS.DBManager.Getinstance():GetRespets_material_classifyList()
            return count
            """));
    });

    [Fact]
    public void RandomNamesAndBannedWords_ComeFromTables() => FreshClient.Run(static () =>
    {
        var tables = TableFolders.Start(
            ("Resrecommendname", "ID,Firstname,Secondname;0,Ann,ika;1,Bo,0;2,0,dil;3,Cy,ra"),
            ("Resshieldworld", "ID,World;1,bad;2"),
            ("Resdevice_info", "ID,Level,PhoneType;1,3,sm-1;2,1,SM-1"));

        // Each column has three names besides "0", which allows only the ids 0 and 1.
        Dice.Seed(1);
        // The second name of id 1 is "0", which is used like any other text and gives Ann0 and
        // Bo0. The seed makes the 50 draws repeatable.
        var names = Enumerable.Range(0, 50).Select(_ => tables.GetResrecommendnameList().GetRandomName()).ToHashSet();
        Assert.Equal(["Ann0", "Annika", "Bo0", "Boika"], names.Order(StringComparer.Ordinal));
        Assert.Equal("", new ResrecommendnameListImp().GetRandomName());

        var words = tables.GetResshieldworldList();
        // White space is banned along with the listed words, including tabs and the wide space
        // U+3000.
        Assert.All(["xbadx", "two words", "tab\t", "wide\u3000"], name => Assert.True(words.CheckHaveBannedName(name)));
        // Words are case-sensitive. Row 2 has no word, and must not count as an empty one, which
        // every name contains.
        Assert.All(["BAD", "good", ""], name => Assert.False(words.CheckHaveBannedName(name)));
        Assert.Equal(1, tables.GetResdevice_infoList().deviceInfoDic["SM-1"].Level);
    });
}
