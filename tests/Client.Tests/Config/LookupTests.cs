/*
 * Checks how formatted config tables answer lookups by name, prefab, tag or group, and how
 * list-like cells become typed values. Rows reach a table in two ways. TableFolders.Start packs
 * short texts and returns the DBManager that loads them, while Format hands a list built in memory
 * straight to DBResourceSys. The second way is needed for cells that contain commas or semicolons,
 * because Start splits columns and rows at those characters. The expected error counts rely on
 * Headless.Errors giving just the errors added since it was last read.
 */
using System.Numerics;
using PallixResource;

namespace Game.Tests;

/// <summary>Lookups by other values than the key, and parsed cells.</summary>
public sealed class LookupTests
{
    [Fact]
    public void UnitTemplates_AreFoundByName() => FreshClient.Run(static () =>
    {
        // The repeated and odd rows are deliberate: hare and idle occur twice to show which row
        // wins, and the black list cell has spaces around it. The action row with ResID 0 shows
        // that the script gets nil for it, although its ActionName matches.
        var tables = TableFolders.Start(
            ("Resallprefabs", "ID,prefab,HeadUpPosition;1,hare,1;2,hare,2"),
            ("Resprefabradius", "ID,Preafab,Collider_Radious;1,hare,0.5"),
            ("Resprefab2template", "Name,Id;hare,2001"),
            ("RessquaredUnitBlackLst", "ID,Prefab;1, old door "),
            ("Resaction_trans_anim", "ID,AnimTag;5,idle;7,run;9,idle"),
            ("ResArtActorStateConfig", "ID,ActorStateName;2001,idle"),
            ("ResArtActionConfig", "ResID,ActionName,Des;3,chop,wood;0,chop"));
        // Two rows have the prefab hare. The last one is found, so the position is 2, not 1.
        Assert.Equal(2, tables.GetResallprefabsList().GetPrefab("hare")!.HeadUpPosition);
        // Names are compared with their case, so Hare finds nothing.
        Assert.Null(tables.GetResallprefabsList().GetPrefab("Hare"));
        Assert.Equal(0.5f, tables.GetResprefabradiusList().GetEntity("hare")!.ColliderRadious);
        var templates = tables.GetResprefab2templateList();
        // A missing name gives the id 0, and a missing id gives an empty name instead of null.
        Assert.Equal((2001, 0), (templates.GetTemplateId("hare"), templates.GetTemplateId("hog")));
        Assert.Equal(("hare", ""), (templates.GetName(2001), templates.GetName(2002)));
        // White space around both the cell and the argument is ignored.
        Assert.True(tables.GetRessquaredUnitBlackLstList().IsInBlackLst("old door\t"));

        var words = tables.GetResaction_trans_animList();
        // The tag idle belongs to 5 and 9, and GetID returns the last. A tag that isn't found
        // gives 0, and an id that isn't found gives an empty tag.
        Assert.Equal((9u, 0u, "idle", ""), (words.GetID("idle"), words.GetID("Idle"), words.GetTag(5), words.GetTag(6)));
        // If several ids have the same tag, GetIDByID returns the last of them.
        Assert.Equal((9u, 7u, 123u), (words.GetIDByID(5), words.GetIDByID(7), words.GetIDByID(123)));
        // The state is matched by tag. Action 5 has the tag idle, like the row for 2001, but
        // action 7 has run.
        Assert.NotNull(tables.GetResArtActorStateConfigList().GetActorStateConfig(2001, 5));
        Assert.Null(tables.GetResArtActorStateConfigList().GetActorStateConfig(2001, 7));

        // Only scripts use this table.
        Assert.Equal(["wood", "chop", null], LuaInstance.luaEnv.Run("""
            local actions = CS.DBManager.Getinstance():GetResArtActionConfigList()
            local chop = actions:GetItem(3):GetItem('chop')
            return actions:GetArtActionItem(3, 'chop').Des, chop.Config.ActionName, actions:GetArtActionItem(0, 'chop')
            """));
    });

    [Fact]
    public void TagsAndRanges_AreParsed() => FreshClient.Run(static () =>
    {
        // Only sets up the client. The tested rows are built below because their cells contain
        // commas, which Start would turn into columns.
        TableFolders.Start(("Restext", "ID"));
        // The braces are dropped, the text is split at commas and each part is trimmed. The empty
        // part between two commas is kept as an empty tag.
        var structure = new Resstructure_template { ReceiveTag = "{wood,, coal }" };
        Format<Resstructure_templateListImp>(new Resstructure_templateList { List = { structure } });
        Assert.Equal(["wood", "", "coal"], structure.receive_tags);
        // One common tag is enough: ore isn't in the row, but coal is.
        Assert.True(structure.BInReceiveTags(["ore", "coal"]));
        // Tags are compared with their case. The clone has no match because receive_tags is filled
        // while the table is formatted and Clone doesn't carry it over.
        Assert.False(structure.BInReceiveTags(["Coal"]) || structure.Clone().BInReceiveTags(["coal"]));

        // The position x isn't a number, yet the row is still formatted. Both effects are set, and
        // the EffectID is taken from Avatarbuff.
        var buff = new Resbuff_status { BUFFposition = "3, x,2", Avatarbuff = 20, Avatarbuffdown = 30 };
        Format<Resbuff_statusListImp>(new Resbuff_statusList { List = { buff } });
        Assert.Equal((20, 2, true), (buff.EffectID, buff.EffectPos, buff.ContainsUIPosition()));

        // The range is split at the x and its spaces are ignored, which gives 6 and 8. Target 7
        // (binary 111) has both bits of 6 (110), 4 (100) has just one of them, and 8 has the
        // single bit of 8.
        var skill = new Resskill { TargetRange = "6  x 8", AOErectangle = " 2, 5.5" };
        Format<ResskillListImp>(new ResskillList { List = { skill } });
        Assert.Equal(new Vector2(2, 5.5f), skill.SkillRect);
        // A target needs all bits of one of the numbers: 6 or 8.
        Assert.Equal([true, false, true], new[] { 7, 4, 8 }.Select(skill.TargetRangeLstContains));
        // This skill has no range and was never formatted. The check must still work and accept
        // the target 0.
        Assert.True(new Resskill().TargetRangeLstContains(0));
    });

    [Fact]
    public void AppearanceTables_AreFoundByPrefab() => FreshClient.Run(static () =>
    {
        TableFolders.Start(("Restext", "ID"));
        // Rows with the same prefab are merged. Their assets are split at semicolons and trimmed,
        // line breaks included. Empty and repeated names are dropped and the first order is kept,
        // so "a;b;;a" and "c;b" give a, b, c.
        var assets = Format<ResanimAsset_defaultListImp>(new ResanimAsset_defaultList
        {
            List =
            {
                new ResanimAsset_default { Prefab = "hare", AnimAsset = "a;\n b ;;a", Build = "old" },
                new ResanimAsset_default { Prefab = "hare", AnimAsset = "c;b", Build = "new" },
            },
        });
        Assert.Equal(["a", "b", "c"], assets.LocalAnimAsset["hare"].AnimAssets);
        // Unlike the assets, RawData isn't merged: it is the last row of the prefab.
        Assert.Equal("new", assets.LocalAnimAsset["hare"].RawData.Build);

        // The offset is split at percent signs, and a part that isn't a number becomes 0: "1%
        // x%-2.5" gives (1, 0, -2.5).
        var symbols = Format<RessymbolsListImp>(new RessymbolsList
        {
            List = { new Ressymbols { Prefab = "hat_%", Offset = "1% x%-2.5" }, new Ressymbols { Prefab = "hare_hat" } },
        });
        // The key is made of both arguments, here hare_hat. That exact row is preferred to the
        // general hat_%.
        Assert.Equal("hare_hat", symbols.GetRessymbolsByPrefab("hare", "hat")!.Prefab);
        // No row is named hog_hat, so the general row hat_% is used.
        Assert.Equal(new Vector3(1, 0, -2.5f), symbols.GetRessymbolsByPrefab("hog", "hat")!.OffsetPos);
        // With one argument the name must match as it stands. The general row isn't tried.
        Assert.Null(symbols.GetRessymbolsByPrefab("hat"));

        // A column hides its symbol when it holds 1, so Hair with 2 isn't in the list. The names
        // come in a fixed order, not in the order in which the columns are set here.
        var hidden = new Ressymbolvisiable { ID = 1, Makeup = 1, Eye = 1, SwapFace = 1, ArmLower = 1, HeadbaseHat = 1, Hair = 2 };
        Format<RessymbolvisiableListImp>(new RessymbolvisiableList { List = { hidden } });
        Assert.Equal(["arm_lower", "eye", "swap_face", "headbase_hat", "makeup"], hidden.m_HideList);
    });

    [Fact]
    public void CharactersAndAvatarParts_AreGrouped() => FreshClient.Run(static () =>
    {
        var tables = TableFolders.Start(
            ("Resmainroleinfo", "ID,Player,Roleid;1,0,10;2,0,20;3,0,10;4,1,30;5,0,40"),
            ("Resavatarpart", "ID,UID,Templateid,Part,Sex;9,1,1,1,0;8,2,0,1,0;7,3,1,1,1;6,4,2,1,0;5,4,1,7,0"));
        // Rows with the same Roleid form one group and keep their table order, as 1 and 3 do with
        // 10. Rows 4 and 5 aren't in the result, so it can't be used to list the whole table.
        Assert.Equal([[2], [1, 3]], tables.GetResmainroleinfoList().GetRoleList().Select(role => role.Select(row => row.ID)));
        var parts = tables.GetResavatarpartList();
        Assert.Single(Headless.Errors); // Two parts have the UID 4.
        // Rows with part 1 are divided by sex and sorted by ID, although the table lists them from
        // 9 down.
        Assert.Equal([6, 8, 9], parts.m_Hair_MaleList.Select(row => row.ID));
        Assert.Equal([7], parts.m_Hair_FeMaleList.Select(row => row.ID));

        // In the table, the sex 0 is male. As an argument, it means any.
        Assert.Equal([9, 8, 7], parts.GetPart(modID: 1, sex: 0, part: 1).Select(row => row.ID));
        Assert.Equal([7], parts.GetPart(modID: 1, sex: 1, part: 1).Select(row => row.ID));
        // Of the two rows with the UID 4, the later one is kept.
        Assert.Equal(5, parts.GetItemByUID(4).ID);
        List<int> partIds = [0];
        // Takes the parts whose Templateid is the role's ID, 1. Row 8 with the template 0 isn't
        // added here, unlike in GetPart. The list is emptied first, so its initial 0 is gone.
        tables.GetResmainroleinfo(1)!.GetAvatarPartList(partIds, [.. parts.Rows]);
        Assert.Equal([9, 7, 5], partIds);
    });

    [Fact]
    public void SoundTables_AreParsed() => FreshClient.Run(static () =>
    {
        var tables = TableFolders.Start(
            ("Ressoundstring", "sound,ID;step,4"),
            ("Ressound_whitename", "ID,Name;1,fire;2,/rain;3,event:/wind"));
        Assert.Equal(("step", null), (tables.GetRessoundstringList().GetSound(4), tables.GetRessoundstringList().GetSound(5)));
        // Names are completed to full event paths. The prefix is added with or without a leading
        // slash in the cell, and a complete path stays as it is.
        Assert.Equal(["event:/fire", "event:/rain", "event:/wind"], tables.GetRessound_whitenameList().soundLst);

        // Timeline entries are split at semicolons, then at # into a frame and a sound. In
        // "3#step#x" the third part is ignored, x#hop gets the frame 0 because x isn't a number,
        // and the empty entry and the 5 without a sound are dropped.
        var row = new Resprefab_state_audio { PrefabState = "hare#run", Timeline = "3#step#x;;x#hop; 5", Onenter = "a;\nb" };
        var states = Format<Resprefab_state_audioListImp>(new Resprefab_state_audioList { List = { row } });
        var sounds = states.ConfigDic["hare#run"].FrameAudios!;
        Assert.Equal([(3, "step"), (0, "hop")], sounds.Select(sound => (sound.KeyFrame, sound.AudioPath)));
        Assert.Equal(["a", "b"], row.OnEnterAudios);
        // An empty cell leaves the list null rather than empty, so callers must check for it.
        Assert.Null(row.OnExitAudios);

        // Three rows share a name, and the first with a Soundpath supplies its sounds. Row 1 has
        // none, so row 2 is used, and the broken text in row 3 has no effect.
        var npcs = Format<Resnpc_animonsterfigListImp>(new Resnpc_animonsterfigList
        {
            List =
            {
                new Resnpc_animonsterfig { ID = 1, Name = "cook" },
                new Resnpc_animonsterfig { ID = 2, Name = "cook", Soundpath = "{name='talk',path='a'},{name='talk',path='b'}" },
                new Resnpc_animonsterfig { ID = 3, Name = "cook", Soundpath = "never read (" },
            },
        });
        // Within one cell, the later path replaces the earlier one of the same name.
        Assert.Equal("b", npcs.GetSound("cook", "talk"));
        // The whole expression is null only if both lookups are: one has the wrong case, the other
        // an unknown npc.
        Assert.Null(npcs.GetSound("cook", "Talk") ?? npcs.GetSound("x", "talk"));
    });

    [Fact]
    public void ActionButtons_AreFoundByAction() => FreshClient.Run(static () =>
    {
        var tables = TableFolders.Start(
            ("Resactionbutton", "ID,ButtonSlot,IsUseItem;1,1;2,2;3,0,1;4,2"),
            ("ResstateTab", "ValueType,State,meisu_state;5,1,-2"));
        // GetMainActions is static and doesn't load the table itself. This check must stay before
        // the first FromCatch, which does.
        Assert.Empty(ResactionbuttonListImp.GetMainActions()); // The table isn't loaded until it is first used.
        Assert.True(ResactionbuttonExtension.FromCatch(3).IsSelfAction());
        // The main actions are the rows whose ButtonSlot is 2.
        Assert.Equal([2, 4], ResactionbuttonListImp.GetMainActions());
        // An unknown id gives one shared empty button instead of null, so callers compare with
        // EmptyAction.
        Assert.Same(ResactionbuttonExtension.EmptyAction, ResactionbuttonExtension.FromCatch(9));
        Assert.True(ResactionbuttonExtension.EmptyAction.IsDynamicAction());
        Assert.Same(ResactionbuttonExtension.EmptyAction, ResactionbuttonExtension.FromCatch(-1));
        var tags = tables.GetResstateTabList();
        // The signed cell is reinterpreted as unsigned, so -2 becomes 4294967294. A known
        // ValueType with an unknown State gives 0.
        Assert.Equal((uint.MaxValue - 1, 0u), (tags.GetMeisuTag(5, 1), tags.GetMeisuTag(5, 2)));
        // An unknown ValueType gives the largest uint instead of 0, so the two kinds of miss can
        // be told apart.
        Assert.Equal(uint.MaxValue, tags.GetMeisuTag(6, 1));

        // Buttons are merged into one with a new id. A button that is merged twice is reported.
        var merged = Merge("{101, 102}", "102");
        // The new id is 10000 plus the ID of the merging row. Button 102 is in both rows and ends
        // up with the later one, 10002. A button that isn't merged gives 0.
        Assert.Equal((10001, 10002, 0), (merged.FindMergeID(101), merged.FindMergeID(102), merged.FindMergeID(1)));
        Assert.Contains("Before MergeID:102,Before ID:10001,After MergeID:102,After ID:2", Assert.Single(Headless.Errors));
        // The second list has an empty entry. Its row is reported by ID, and the first row is
        // still merged.
        Assert.Equal(10001, Merge("101", "1,,2").FindMergeID(101));
        Assert.Contains("Error ID:2", Assert.Single(Headless.Errors));

        // The comma at the end doesn't add an empty or zero entry.
        var cell = new ResActBtnCfg { BtnID = 1, TargetFilterLink = "1,6," };
        Format<ResActBtnCfgListImp>(new ResActBtnCfgList { List = { cell } });
        Assert.Equal([1, 6], cell.LTargetFilterLst);

        var ui = Format<Resaction_uiListImp>(new Resaction_uiList
        {
            List = { new Resaction_ui { ID = 1, Action = 5 }, new Resaction_ui { ID = 2, Action = 5, Prefab = "oak" } },
        });
        // The row for the prefab oak is preferred to row 1, which names no prefab.
        Assert.Equal(2, ui.GetEntityByActionAndPrefabAndItemPrefab(5, "oak", null)!.ID);
        // No row has the item axe. The search then falls back to row 1, not to the oak row without
        // an item.
        Assert.Equal(1, ui.GetEntityByActionAndPrefabAndItemPrefab(5, "oak", "axe")!.ID);
        Assert.Null(ui.GetEntityByActionAndPrefabAndItemPrefab(6, "", ""));

        // The row IDs are fixed at 1 and 2. The expected 10001, 10002 and "ID:2" depend on them.
        static Resactionbutton_mergeListImp Merge(string first, string second) => Format<Resactionbutton_mergeListImp>(
            new Resactionbutton_mergeList
            {
                List =
                {
                    new Resactionbutton_merge { ID = 1, MergeID = first },
                    new Resactionbutton_merge { ID = 2, MergeID = second },
                },
            });
    });

    [Fact]
    public void DuplicateAndInvalidRows_DoNotAffectOthers() => FreshClient.Run(static () =>
    {
        var tables = TableFolders.Start(
            ("Reshomestructure_global", "ID,Structure,relativecoordinate;1,oven,3;2,oven;3,,4"),
            ("Reshomestructure", "ID,Structurename;1,oven;2,oven"),
            ("Reshome_interactive_building", "ID,Prefab;1,bench;2,bench"),
            ("Resdecoration", "ID,PrefabName;1,vase;2,vase"));

        // If several rows have the same name, some tables find the first and others the last.
        var structures = tables.GetReshomestructure_globalList();
        Assert.Equal(1, structures.FindItemByPrefab("oven")!.ID);
        Assert.Null(structures.FindItemByPrefab("Oven"));
        // Row 3 has no structure name. It must not be found by an empty one.
        Assert.Null(structures.FindItemByPrefab(""));
        Assert.Equal(1, tables.GetReshomestructureList().GetResData("oven").ID);
        Assert.Equal(2, tables.GetReshome_interactive_buildingList().HomeInterActiveBuildDic["bench"].ID);
        Assert.Equal(2, tables.GetResdecorationList().GetItemByPrefabName("vase")!.ID);
        // Repeated names in these four tables are accepted silently, unlike the repeated avatar
        // below.
        Assert.Empty(Headless.Errors);

        // One bad number discards the whole offset: the result is (0, 0), not (0, 2).
        var hut = new Reshomestructure_global { Structure = "hut", Relativecoordinate = "x,2" };
        Format<Reshomestructure_globalListImp>(new Reshomestructure_globalList { List = { hut } });
        Assert.Equal(Vector2.Zero, hut.Offset);
        // One bad pair empties the row's whole dictionary, even though "5,2" is valid. The next
        // row isn't affected.
        Reshomeareaopen invalid = new() { ID = 1, NeedItem = "5,2;x,1" }, valid = new() { ID = 2, NeedItem = "5,2;6,1" };
        Format<ReshomeareaopenListImp>(new ReshomeareaopenList { List = { invalid, valid } });
        Assert.Empty(invalid.NeedItemDict);
        Assert.Equal([5, 6], valid.NeedItemDict.Keys);
        var avatars = Format<ResHomeStructureAvatarListImp>(new ResHomeStructureAvatarList
        {
            List =
            {
                new ResHomeStructureAvatar { ID = 1, HomeStructure = "hut", Avatar = "red" },
                new ResHomeStructureAvatar { ID = 2, HomeStructure = "hut", Avatar = "red" },
            },
        });
        // The first of two equal avatars is kept, and the name is listed once.
        Assert.Equal(1, avatars.GetConfigByBuild("hut", "red")!.ID);
        Assert.Equal(["red"], avatars.GetBuildingsByPrefab("hut")!);
        Assert.Equal(3, Headless.Errors.Count()); // "x,2", "x,1" and the second red hut.

        // Bad parts are dropped one by one here: the type x becomes 0, the background a and the
        // difficulty "2,x" are skipped, and the valid parts after them are still read.
        var dungeon = new Restranscript { Type = "x,7", SuggestPeople = "1,4", BackgroundPrefab = "a;b,c,1,2", Difficulty = "2,x;3,4" };
        Format<RestranscriptListImp>(new RestranscriptList { List = { dungeon } });
        Assert.Equal((0, 4, "b"), (dungeon.DugeonType, dungeon.EnterMaxNum, Assert.Single(dungeon.prefabs).name));
        Assert.Equal(3, Assert.Single(new DugeonInfo(dungeon).LevelInfoes).Level);
        // One error each for the type, the background and the difficulty.
        Assert.Equal(3, Headless.Errors.Count());
    });

    [Fact]
    public void HomeAndDungeonCells_AreParsed() => FreshClient.Run(static () =>
    {
        var tables = TableFolders.Start(("Reshomeareastart", "ID,Row1,Row2,Row29;1,11,12,13;2,21"));
        var land = tables.GetReshomeareastartList();
        // The width comes from the columns Row1 to Row29, not from the filled cells. Empty cells
        // take up a place too: 29 * 2 = 58.
        Assert.Equal((29, 2, 58), (land.Width, land.Height, land.TileIndex.Count));
        // Tiles are stored row by row, at row * 29 + column counted from 0. Row29 of the first row
        // is at 28, and Row1 of the second is at 29.
        Assert.Equal((11, 12, 13, 21), (land.TileIndex[0], land.TileIndex[1], land.TileIndex[28], land.TileIndex[29]));

        // Quotes around a number are ignored. The item 5 occurs twice: it keeps its first place
        // but gets the later amount, 3.
        var area = new Reshomeareaopen { NeedItem = "\"5\",2;6,1;5,3" };
        Format<ReshomeareaopenListImp>(new ReshomeareaopenList { List = { area } });
        Assert.Equal([(5, 3), (6, 1)], area.NeedItemDict.Select(item => (item.Key, item.Value)));

        var structure = new Reshomestructure_global { Structure = "oven", Relativecoordinate = "{1.5, -2}" };
        var structures = Format<Reshomestructure_globalListImp>(new Reshomestructure_globalList { List = { structure } });
        Assert.Equal(new Vector2(1.5f, -2), structures.FindItemByPrefab("oven")!.Offset);
        Assert.Null(structures.FindItemByPrefab(""));

        // The last two values of a background are its position, and the names before them are
        // taken in pairs. So a, b and c, d share (1, 2.5), while "3,4" has no names and adds
        // nothing.
        var dungeon = new Restranscript
        {
            Type = "2,7", SuggestPeople = "1", EntryType = "2", Entry = "44", BackgroundPrefab = "a,b,c,d,1,2.5;3,4",
        };
        Format<RestranscriptListImp>(new RestranscriptList { List = { dungeon } });
        // With the EntryType 2, the Entry is the needed mission and the level stays 0. A single
        // number of people sets just the minimum.
        Assert.Equal((2, 7, 1, 0, 0, 44), (dungeon.DugeonType, dungeon.SortIndex, dungeon.EnterMinxNum, dungeon.EnterMaxNum,
            dungeon.NeedLevel, dungeon.NeedMission));
        Assert.Equal([new("a", "b", new Vector3(1, 2.5f, 0)), new("c", "d", new Vector3(1, 2.5f, 0))], dungeon.prefabs);

        // Two coin types need two silver numbers, but there is one. The lists parsed before the
        // exception stay in the row, which is why they can be checked afterwards.
        var dish = new Ressullbeck_new_order
        {
            Food = " pie ", Ingredients = "{a, b},{c}", CoinsType = "{x, y}", Coins = "10, 20", SilverCoins = "5",
        };
        var error = Assert.Throws<FormatException>(
            () => Format<Ressullbeck_new_orderListImp>(new Ressullbeck_new_orderList { List = { dish } }));
        Assert.Contains("Silver Coins Number is Wrong.", error.Message);
        Assert.Equal([["a", "b"], ["c"]], dish.IngredientsLst);
        Assert.Equal(["x", "y"], dish.CoinsIconLst);
        Assert.Equal([10, 20], dish.NormalCoinsNumLst);
    });

    [Fact]
    public void ItemsAndNpcs_AreFoundByName() => FreshClient.Run(static () =>
    {
        var tables = TableFolders.Start(
            ("Resweapon", "Name,attackrange,skillID;hand,1;spear,2.5,7"),
            ("Resskill", "ID;7"),
            ("Resitem_template", "ID,Name,tag;1,axe,wood"),
            ("Resitem_global", "ID,Prefab;4,axe;5,axe"),
            ("Resnpcscript", "ID,prefabs;1, \"cook\" "),
            ("Reshandbook", "ID,Prefab,TopSub;1,hog,1"));
        var weapons = tables.GetResweaponList();
        // Without a weapon the range is 1, as in the hand row. A weapon that isn't in the table
        // gets 3.
        Assert.Equal([1, 2.5f, 3], new[] { null, "spear", "spoon" }.Select(weapons.GetAttackRange));
        // The skillID is resolved through the skill table, so both calls return the same object.
        Assert.Same(tables.GetResskill(7), weapons.GetWeaponSkill("spear"));
        Assert.Null(weapons.GetWeaponSkill(""));
        Assert.Equal(["wood"], tables.GetResitem_templateList().GetItem("axe")!.tags);
        Assert.Equal(4, tables.GetResitem_globalList().GetConfigByPrefab("axe")!.ID);
        // Spaces and quotes around the name in the cell are ignored, as are spaces around the
        // argument. Null is allowed and isn't an npc.
        Assert.Equal([true, false], new[] { "cook ", null }.Select(tables.GetResnpcscriptList().IsNpc));
        Assert.False(tables.GetReshandbookList().CheckPrefabIsBoss("hog"));

        // Pairs may be separated by commas or semicolons and contain spaces. {x,3} is skipped
        // without an error, while the three bad pairs after it are reported. Of the two entries
        // for 10, the first amount is kept.
        var recipe = new Resrecipe
        {
            Id = 1, Tabid = 2, Sort = 5, MaterialIdNum = "{ 10, 2 };{11,1},{x,3},{10,9},{12,99999999999},{１３,1}",
        };
        var recipes = Format<ResrecipeListImp>(new ResrecipeList
        {
            List = { recipe, new Resrecipe { Id = 2, Tabid = 2 }, new Resrecipe { Id = 3, Tabid = 1, Sort = -1 } },
        });
        // Tabs stay in the order in which they first occur, although the row in tab 1 has the
        // lowest Sort.
        Assert.Equal([2, 1], recipes.TabIdFilter.Keys);
        // Within a tab, rows are ordered by Sort: row 2 has 0 and row 1 has 5.
        Assert.Equal([2, 1], recipes.TabIdFilter[2].Select(row => row.Id));
        Assert.Equal([(10, 2), (11, 1)], recipe.Table.Select(material => (material.Key, material.Value)));
        Assert.Equal(3, Headless.Errors.Count()); // The second 10, the number that is too large, and the full-width digits.
    });

    /// <summary>
    /// Formats rows without packing or reading a file. The parsed values are written into the row
    /// objects that were passed in, so tests can inspect those directly. The compiler doesn't check
    /// that T belongs to the type of the list.
    /// </summary>
    static T Format<T>(Google.Protobuf.IMessage list) where T : ResDBBaseClass, new() =>
        DBResourceSys.Getinstance().InitTable<T>(list);
}
