/*
 * Checks the modules that authors place on maps, such as triggers, spawn points, chests and shops,
 * together with their events, presets and saved data. Most tests start a client with StartClient,
 * add modules through the ModuleManager, and advance the game frame by frame, because triggers and
 * spawn points act during frames. Saving happens in two stages: SerializeData fills
 * modulesTypeData and modulesData, two lists with an entry per module, and ToString gives the
 * whole as text; DeserializeData builds the modules again from the lists. WalkThrough is shared by
 * two clients to show that loaded modules behave like new ones. Reading Headless.Errors empties
 * it, so a check covers what was reported since the last one.
 */
using System.Numerics;
using System.Text;
using Engine;
using Engine.Scenes;
using Engine.Tests;
using GKMap;
using Play.Tools;

namespace Game.Tests;

public sealed class MapModuleTests
{
    [Fact]
    public void Trigger_ActivatesASpawnPoint()
    {
        FreshClient.Run(static () =>
        {
            StartClient();
            var modules = GKMapManager.Instance.ModuleManager;
            // The spawn point is 30 units away from the trigger and starts inactive, so objects
            // can appear there only through the trigger's event.
            var spawn = (GKMapBasicSpawnModule)modules.AddModule("GKMap.GKMapBasicSpawnModule", new Vector3(40, 0, 0));
            (spawn.isActive, spawn.maxCount, spawn.size) = (false, 3, 2);
            spawn.spawnObjects = [new SpawnObject { objectName = "mossback", probability = 1 }];
            var trigger = (GKMapBasicTriggerModule)modules.AddModule("GKMap.GKMapBasicTriggerModule", new Vector3(10, 0, 0));
            trigger.aimResourceKey = ["walker"];
            trigger.enterTriggerHandler.Save([
                new GKMapSetTriggerActiveEventHandler { aimModuleId = spawn.id }, // Ignored, because the spawn point isn't a trigger.
                new GKMapSetSpawnActiveEventHandler { aimModuleId = spawn.id, setActive = true },
            ]);
            // Here setActive keeps its default, so leaving the trigger switches the spawn point
            // off again.
            trigger.exitTriggerHandler.Save([new GKMapSetSpawnActiveEventHandler { aimModuleId = spawn.id }]);
            // The text is taken before the walk, while the spawn point is still inactive. It is
            // compared after the walk and also loaded by the second client.
            string saved = modules.ToString();
            WalkThrough();

            // Changes made by events aren't saved, but stay in effect.
            Assert.Equal(saved, modules.ToString());
            Assert.True(spawn.isActive);

            // The author's own changes are.
            spawn.Keep();
            // Keep turns the current state into the one that is saved. The spawn point is active
            // at this moment, so the text differs from the earlier one.
            Assert.NotEqual(saved, modules.ToString());
            AppContext.SetData("modules", saved);
        });
        FreshClient.Run(static () =>
        {
            StartClient();
            string saved = (string)AppContext.GetData("modules")!;
            var modules = GKMapManager.Instance.ModuleManager;
            SavedObject.Read(saved, modules);
            modules.DeserializeData();
            // Loading and saving again must not change the text.
            Assert.Equal(saved, modules.ToString());
            // The walk also proves that the events still refer to the right module, since they
            // name their target by id.
            WalkThrough();

            // A new module gets a unique id. A damaged module doesn't prevent the others from loading, and isn't lost.
            Assert.Equal(3, modules.Modules.Append(modules.AddModule("GKMap.GKMapBasicSpawnModule", default)).Select(module => module.id).Distinct().Count());
            // This brings the two lists up to date before the type of the first module is replaced
            // with one that doesn't exist.
            modules.SerializeData();
            modules.modulesTypeData[0] = "No.SuchModule";
            modules.DeserializeData();
            Assert.Contains("No.SuchModule", Assert.Single(Headless.Errors));
            // There were three modules, and the one with the unknown type is missing.
            Assert.Equal(2, modules.Modules.Count);
            modules.SerializeData();
            // The data of the module that couldn't be loaded is kept and written after the others,
            // so saving doesn't delete an author's work.
            Assert.Equal("No.SuchModule", modules.modulesTypeData[^1]);
        });
    }

    [Fact]
    public void CopiesOfAPreset_AreIndependent() => FreshClient.Run(static () =>
    {
        StartClient();
        var modules = GKMapManager.Instance.ModuleManager;
        // The spawn point and the trigger are placed at 4 and -4, so the middle of the preset is
        // the origin, and a copy keeps these distances to its own place.
        var spawn = (GKMapBasicSpawnModule)modules.AddModule("GKMap.GKMapBasicSpawnModule", new Vector3(4, 0, 0));
        (spawn.isActive, spawn.maxCount, spawn.size) = (false, 1, 0);
        spawn.spawnObjects = [new SpawnObject { objectName = "mossback" }];
        var trigger = (GKMapBasicTriggerModule)modules.AddModule("GKMap.GKMapBasicTriggerModule", new Vector3(-4, 0, 0));
        trigger.size = 1;
        trigger.enterTriggerHandler.Save([new GKMapSetSpawnActiveEventHandler { aimModuleId = spawn.id, setActive = true }]);
        // Making a preset groups the modules under a new object, which must not move them.
        string before = string.Join(' ', modules.Modules.Select(module => module.position));
        Assert.True(modules.MakePreset("Trap", "Something jumps out", modules.Modules).Save());
        Assert.Equal(before, string.Join(' ', modules.Modules.Select(module => module.position)));
        var trap = GKMapPresetData.Load("Trap")!;
        // This copy has its spawn point at 100 + 4 = 104 and its trigger at 100 - 4 = 96.
        var first = modules.AddPreset(trap, new Vector3(100, 0, 0));
        var second = modules.AddPreset(trap, new Vector3(0, 0, 200));
        // The two original modules and two copies of both make six, and no id may occur twice.
        Assert.Equal(6, modules.Modules.Select(module => module.id).Distinct().Count());

        var walker = GKMapResourceManager.GetResource<GKMapResourceBase>("walker");
        walker.go = new SceneObject("Walker");
        // The walker stands in the trigger of the second copy, far away from the other two.
        walker.go.Transform.Position = new Vector3(-4, 0, 200);
        // The test allows two frames, so that the trigger can react and the spawn point can then
        // create its object.
        Headless.Frame();
        Headless.Frame();
        // The event of the copied trigger has to point to the spawn point of the same copy. If it
        // had kept the old id, the first value would be true instead of the last.
        Assert.Equal([false, false, true], modules.Modules.OfType<GKMapSpawnModuleBase>().Select(module => module.isActive));
        var spawnedPosition = GKMapManager.Instance.ResourceManager.resources[^1].go!.Transform.Position;
        // With a size of 0, the object appears almost exactly at the spawn point.
        Assert.InRange(Vector3.Distance(new Vector3(4, 0, 200), spawnedPosition), 0, 0.2f);
        Assert.Equal(new Vector3(104, 0, 0), first[0].position);
        Assert.Equal(2, second.Count);

        // Presets are saved with their modules, and can be reset.
        string saved = modules.ToString();
        // The modules are created again here, so what follows looks them up by id instead of using
        // the earlier objects.
        modules.DeserializeData();
        Assert.Equal(saved, modules.ToString());
        // The original modules count as a preset too, next to the two copies.
        Assert.Equal(["Trap", "Trap", "Trap"], modules.Presets.Select(preset => preset.presetName));
        Assert.Equal(new Vector3(104, 0, 0), modules.GetModule(first[0].id)!.position);
        modules.RemoveModule(first[0].id);
        modules.Presets[1].presetName = ""; // The name of the file is then taken from the object.
        // Revert brings back the removed spawn point from the file. Both modules stand at the
        // place of the copy again, not at that of the original.
        modules.Presets[1].Revert();
        Assert.Equal(6, modules.Modules.Count);
        Assert.Equal([104, 96], modules.Presets[1].Transform.Children.Select(child => child.Object.Get<GKMapModuleBase>()!.position.X));

        // A preset that loses all its modules to another one disappears.
        modules.MakePreset("All", "", modules.Modules);
        Assert.Equal("All", Assert.Single(modules.Presets).presetName);

        // Neither a missing preset nor a name with a path in it reports an error; the result is
        // just null.
        Assert.Null(GKMapPresetData.Load("Nothing"));
        Assert.Null(GKMapPresetData.Load("../Presets/Trap"));
        Assert.Empty(Headless.Errors);
        trap.name = "../Trap";
        // Saving is stricter than loading: a name that leads out of the folder is refused with a
        // message.
        Assert.False(trap.Save());
        Assert.Contains("can't be saved", Assert.Single(Headless.Errors));
    });

    /// <summary>Only servers can apply buffs and environments, so test runs in the tool just report them.</summary>
    [Fact]
    public void BuffsAndEnvironmentsTriggeredByEvents_AreReported() => FreshClient.Run(static () =>
    {
        StartClient();
        var reported = new List<string>();
        // The handler is added before the walker appears, so no report can be missed.
        GKMapManager.Instance.Reported += reported.Add;
        var trigger = (GKMapBasicTriggerModule)GKMapManager.Instance.ModuleManager.AddModule("GKMap.GKMapBasicTriggerModule", default);
        trigger.enterTriggerHandler.Save([
            new GKMapSetConfigBuffActiveEventHandler { Buff = { id = "thorns" } },
            new GKMapSetConfigEnviromentActiveEventHandler { Enviroment = { id = "mist" } },
            new GKMapSetConfigEnviromentActiveEventHandler { Enviroment = { id = "gone" } },
        ]);
        // The walker is created at the origin, where the trigger is, and so counts as entering it.
        GKMapResourceManager.GetResource<GKMapResourceBase>("walker").go = new SceneObject("Walker");
        Headless.Until(() => reported.Count > 0);
        // The reports come in the order of the handlers, and an environment that isn't configured
        // gives a message of its own instead of stopping the others.
        Assert.Equal(["Buff: thorns", "Enviroment: mist", "There is no Enviroment \"gone\""], reported);
    });

    [Fact]
    public void UnsavedChanges_AreRestoredWhenTheToolReopens()
    {
        string folder = Directory.CreateTempSubdirectory("makers-").FullName;
        // The lambda below is static and can't capture variables, so the folder and the number of
        // the visit are passed through AppContext.
        AppContext.SetData("makers", folder);
        for (int visit = 0; visit < 3; visit++)
        {
            AppContext.SetData("visit", visit);
            FreshClient.Run(static () => PictureCheck.Offscreen(320, 180, static () =>
            {
                // The settings are written again on each visit and send the tool to the same
                // folder, which is what connects one visit to the next.
                string settings = Path.Combine(Folders.Persistent, "Tools", "Settings");
                Directory.CreateDirectory(settings);
                File.WriteAllText(Path.Combine(settings, "GKMapBasicSettings.json"),
                    $$$"""{"mapBasicSettingBase": {"RootPath": "{{{AppContext.GetData("makers")}}}"}}""");
                int visit = (int)AppContext.GetData("visit")!;
                var tool = new DungeonTool();
                tool.Open();
                GameLoop.Step();

                // The first visit changes nothing, so nothing is saved. Each further visit adds a module.
                var modules = GKMapManager.Instance.ModuleManager;
                // Visit 0 adds nothing, so visit 1 still finds no module. Visit 1 adds one, which
                // visit 2 finds: Math.Max(0, 2 - 1) = 1.
                Assert.Equal(Math.Max(0, visit - 1), modules.Modules.Count);
                if (visit > 0)
                    modules.AddModule("GKMap.GKMapBasicTriggerModule", default);
                // The test never saves by itself, so closing the tool has to store the changes.
                tool.Close();
            }));
        }
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void ModulesInTheMenu_CanAllBePlacedAndSaved() => FreshClient.Run(static () =>
    {
        StartClient();
        var modules = GKMapManager.Instance.ModuleManager;
        var menu = GKMapModuleManager.kinds.GetMenu("English");
        // A kind that is missing in one of the languages would make the two menus differ in
        // length.
        Assert.Equal(menu.Count, GKMapModuleManager.kinds.GetMenu("Chinese").Count);
        Assert.Contains(("Trigger/Basic Trigger", "GKMap.GKMapBasicTriggerModule", "A basic circle trigger module."), menu);
        foreach (var (_, key, _) in menu)
        {
            var module = modules.AddModule(key, default);
            Assert.Equal([$"{module.id}"], module.GetSearchTags()[SearchType.ID]);
            // The tool needs an icon for each kind in the menu.
            Assert.NotNull(GKMapModuleManager.kinds.GetAttribute<IconAttribute>(key));
        }
        // The words for searching by type include the names in both languages, so an author can
        // find a module with either. Single also confirms that the menu offers this kind once.
        Assert.Equal(["Trigger", "触发器", "trigger"], modules.Modules.OfType<GKMapBasicTriggerModule>().Single().GetSearchTags()[SearchType.Type]);
        string saved = modules.ToString();
        modules.DeserializeData();
        Assert.Equal(saved, modules.ToString());
        // The modules were added in menu order, and their classes must still be in that order
        // after loading.
        Assert.Equal(menu.Select(option => option.Key), modules.Modules.Select(module => module.className));
        Assert.Empty(Headless.Errors);
    });

    [Fact]
    public void ModulesOfOtherTools_CanBeLoaded() => FreshClient.Run(static () =>
    {
        StartClient();
        var modules = GKMapManager.Instance.ModuleManager;
        // The entries of the two lists belong together by index. The data below differs from the
        // tool's own in several ways, such as a handler type without a namespace, item lists in a
        // form of their own, and missing fields.
        modules.modulesTypeData = ["GKMap.GKMapBoxSpawnModule", "GKMap.GKMapShopSpawnModule", "GKMap.GKMapBasicSpawnModule"];
        modules.modulesData =
        [
            """
            {"id": 1, "type": "chestspawn", "className": "GKMap.GKMapBoxSpawnModule", "_position": {"x": 1.0, "y": 0.0, "z": 2.0}, "roomId": 0,
             "isActive": true, "Name": "Old", "MainTag": "", "SubTag": [], "onOpen": {"handlers": [{"name": "", "className": "", "type": ""}],
             "handlersData": ["{\"name\": \"\", \"className\": \".GKMapSetConfigBuffActiveEventHandler\", \"type\": \"\", \"Buff\": {\"index\": 0, \"id\": \"0\"}}"],
             "handlersTypeData": [".GKMapSetConfigBuffActiveEventHandler"], "eventKey": {"eventType": "Open", "moduleId": 1}},
             "boxItems": {"needPrefix": false, "fileName": "BoxItem", "JsonArray": null, "JsonBriefInfo": "{\"supplies\",\"tools\",}"}}
            """,
            """{"id": 2, "type": "shopSpawn", "className": "GKMap.GKMapShopSpawnModule", "shopItem": {"index": 1, "id": "tools"}, "SubTag": ["a"]}""",
            """
            {"id": 3, "type": "Spawn", "className": "GKMap.GKMapBasicSpawnModule", "EffectActiveId": "glow", "onKilled": {"handlersData":
             ["{\"aimModuleId\": 2, \"setActive\": true}"], "handlersTypeData": ["GKMap.GKMapSetSpawnActiveEventHandler"]}}
            """,
        ];
        modules.DeserializeData();
        // The text is taken after the first load, because the data above isn't formatted as this
        // tool writes it. From then on, loading and saving must not change it.
        string saved = modules.ToString();
        modules.DeserializeData();
        Assert.Equal(saved, modules.ToString());
        var (box, shop, spawn) = ((GKMapBoxSpawnModule)modules.Modules[0], (GKMapShopSpawnModule)modules.Modules[1], (GKMapBasicSpawnModule)modules.Modules[2]);
        // The names come from JsonBriefInfo, whose list in braces ends with a comma. That comma
        // must not produce an empty entry.
        Assert.Equal(["supplies", "tools"], box.boxItems.Entries.Select(entry => entry.id));
        // The handler is built from handlersData and handlersTypeData, and its class is found
        // although the name has no namespace. The placeholder under "handlers" doesn't add a
        // second one, as Single shows.
        Assert.Equal("0", Assert.IsType<GKMapSetConfigBuffActiveEventHandler>(Assert.Single(box.onOpen.handlers)).Buff.id);
        Assert.Equal(("tools", "glow", "Open"), (shop.shopItem.id, spawn.EffectActiveId, box.onOpen.eventKey.eventType));

        // Ids inside events are replaced according to the given table, here 2 by 5. Copies of
        // presets need this, because their modules get new ids.
        spawn.ReplaceModuleIdInProperties(new Dictionary<int, int> { [2] = 5 });
        Assert.Equal(5, Assert.IsType<GKMapSetSpawnActiveEventHandler>(Assert.Single(spawn.onKilled.handlers)).aimModuleId);
        modules.RemoveModule(2);
        Headless.Frame();
        Assert.Equal([1, 3], modules.Modules.Select(module => module.id));
        // The part before the dot is dropped from each name, and the comma at the end is ignored.
        Assert.Equal(["FOREST", "MARSH"], new Selection { JsonBriefInfo = "{GROUND.FOREST,GROUND.MARSH,}" }.Ids);
        Assert.Empty(Headless.Errors);
    });

    /// <summary>Older files contained only the ids of chests, used other namespaces, and were in another folder.</summary>
    [Fact]
    public void PresetsOfOlderVersions_CanBeLoaded() => FreshClient.Run(static () =>
    {
        StartClient();
        // The file is written by hand instead of with Save, because it has to contain the old
        // forms: items as plain strings, and handlers with the id directly in them.
        Assert.True(FileHelper.Write("Presets/Market.json", Encoding.UTF8.GetBytes(SavedObject.Write(new GKMapPresetData
        {
            name = "Market",
            modulesTypeData = ["GKMap.GKMapShopSpawnModule", "GKMap.GKMapBoxSpawnModule", "GKMap.GKMapBasicTriggerModule"],
            modulesData =
            [
                """{"id": 1, "type": "shopSpawn", "shopItem": "Tools_1"}""",
                """{"id": 2, "type": "chestspawn", "boxItems": ["Supplies_0", "Tools_1"]}""",
                """
                {"id": 3, "type": "Trigger", "enterTriggerHandler": {"handlersData": ["{\"name\": \"\", \"id\": \"thorns\"}", "{\"name\": \"\", \"id\": \"mist\"}"],
                 "handlersTypeData": ["GKMap.GKMapSetConfigBuffActiveEventHandler", "GKMap.GKMapSetConfigEnviromentActiveEventHandler"]}}
                """,
            ],
        }))));
        Assert.Equal(["Market"], GKMapPresetData.FindAll());
        var modules = GKMapManager.Instance.ModuleManager;
        modules.AddPreset(GKMapPresetData.Load("Market")!, default);
        // The first round checks the converted old data. The second one checks the same values
        // after they were saved and loaded in the current form.
        for (int i = 0; i < 2; i++)
        {
            Assert.Equal("Tools_1", ((GKMapShopSpawnModule)modules.Modules[0]).shopItem.id);
            Assert.Equal(["Supplies_0", "Tools_1"], ((GKMapBoxSpawnModule)modules.Modules[1]).boxItems.Ids);
            var handlers = ((GKMapBasicTriggerModule)modules.Modules[2]).enterTriggerHandler.handlers;
            Assert.Equal("thorns", ((GKMapSetConfigBuffActiveEventHandler)handlers[0]).Buff.id);
            Assert.Equal("mist", ((GKMapSetConfigEnviromentActiveEventHandler)handlers[1]).Enviroment.id);
            modules.SerializeData();
            modules.DeserializeData();
        }
        Assert.Empty(Headless.Errors);
    });

    [Fact]
    public void DamagedSettings_AreReplacedByDefaults() => FreshClient.Run(static () =>
    {
        StartClient();
        // The closing brace is missing, so the text can't be read as JSON.
        Assert.True(FileHelper.Write("Settings/GKMapSettings.json", "{\"DefaultCamSize\": 7"u8));
        // Settings are accessed before the errors are checked, because the message appears when
        // the file is read. The result has the default, not the 7 from the damaged text.
        Assert.Equal(new GKMapSettingBase().DefaultCamSize, GKMapManager.Instance.Settings.DefaultCamSize);
        Assert.Contains("can't be loaded", Assert.Single(Headless.Errors));
    });

    [Fact]
    public void SpawnPoints_RespectTheirInterval() => FreshClient.Run(static () =>
    {
        StartClient();
        var resources = GKMapManager.Instance.ResourceManager.resources;
        // A spawn point without a chosen object must not create anything. It stays in the scene
        // for the whole test and would otherwise disturb the counts below.
        var unnamed = (GKMapBasicSpawnModule)GKMapManager.Instance.ModuleManager.AddModule("GKMap.GKMapBasicSpawnModule", default);
        (unnamed.maxCount, unnamed.spawnObjects) = (1, [new SpawnObject()]); // No object was chosen yet.

        // The last values are the numbers of objects after each second.
        foreach (var (kind, constraint, expected) in new[]
        {
            ("GKMapBasicSpawnModule", SpawnConstraint.Time, "0 1 1 2 2 3 3 4"),
            ("GKMapRandomScaleSpawnModule", SpawnConstraint.TimeWithMaxCount, "0 1 1 2 2 2 2 2"),
            ("GKMapRandomTimeSpawnModule", SpawnConstraint.Time, "0 1 1 2 2 3 3 4"),
        })
        {
            // All kinds get an interval of 2 seconds and a maximum of 2 objects. With the Time
            // constraint the maximum has no effect and the count goes on to 4, whereas
            // TimeWithMaxCount stops at 2.
            var spawn = (GKMapBasicSpawnModule)GKMapManager.Instance.ModuleManager.AddModule("GKMap." + kind, default);
            (spawn.constraint, spawn.spawnInterval, spawn.maxCount) = (constraint, 2, 2);
            spawn.spawnObjects = [new SpawnObject { objectName = "mossback" }];
            // A ratio of 0 removes the randomness, so this kind has to keep the exact interval
            // too.
            if (spawn is GKMapRandomTimeSpawnModule random)
                random.randomRatio = 0;
            var counts = new List<int>();
            for (int i = 0; i < 8; i++)
            {
                // Four short frames, because the game limits the duration of each.
                for (int quarter = 0; quarter < 4; quarter++)
                    Headless.Frame(0.25);
                counts.Add(resources.Count);
            }
            // The first object appears after 2 seconds, not at once, so the count after the first
            // second is 0.
            Assert.Equal(expected, string.Join(' ', counts));
            Assert.All(resources, resource => Assert.InRange(Vector3.Distance(resource.go!.Transform.Position, spawn.Transform.Position), 0, 5));
            // Leaving play mode removes the spawned objects, so the next kind starts from 0 again.
            EditorState.IsPlaying = false;
            Headless.Frame();
            Assert.Empty(resources);
            EditorState.IsPlaying = true;
            // Otherwise this spawn point would go on creating objects while the next kind is
            // tested.
            spawn.Object.DestroyNow();
        }
    });

    [Fact]
    public void KilledSpawn_IsReplaced() => FreshClient.Run(static () =>
    {
        StartClient();
        var resources = GKMapManager.Instance.ResourceManager.resources;
        var spawn = (GKMapBasicSpawnModule)GKMapManager.Instance.ModuleManager.AddModule("GKMap.GKMapBasicSpawnModule", default);
        (spawn.maxCount, spawn.spawnObjects) = (1, [new SpawnObject { objectName = "mossback" }]);
        Headless.Until(() => resources.Count == 1);
        var first = resources[0];
        spawn.Kill(first);
        // The scene object is gone right after Kill, without waiting for a frame.
        Assert.Null(first.go);
        Headless.Frame();
        Headless.Frame();
        // With a maximum of 1, a new object can appear only because the killed one no longer
        // counts. It must be another object, not the old one again.
        Assert.NotSame(first, Assert.Single(resources));
    });

    [Fact]
    public void ObjectsOfAnAuthorsOwnSpawnPoint_AreStarted() => FreshClient.Run(static () =>
    {
        StartClient();
        // The spawn point is added directly to a scene object, not through the ModuleManager.
        new SceneObject("Post").Add(new LanternPost { maxCount = 1, spawnObjects = [new SpawnObject { objectName = "lantern" }] });
        Headless.Until(() => GKMapManager.Instance.ResourceManager.resources.Count == 1);
        // The override of Spawn just returns the lantern. The state shows that the base class has
        // called ResourceStart afterwards.
        Assert.Equal("lit", GKMapManager.Instance.ResourceManager.resources[0].state);
    });

    [Fact]
    public void ModulesInHiddenRooms_AreInactive() => FreshClient.Run(static () =>
    {
        StartClient();
        Dice.Seed(3);
        var map = GKMapManager.Instance.MapObj.Add<DungeonMap>();
        GKMapManager.Instance.CurMap = map;
        map.Generate();
        var modules = GKMapManager.Instance.ModuleManager;
        foreach (var room in map.RoomLst.Take(3))
        {
            // A new module belongs to the room that is selected when it is added, so selecting
            // comes first.
            map.SelectRoom = room;
            modules.AddModule("GKMap.GKMapBasicTriggerModule", new Vector3(1.125f, 0, 0.375f));
        }
        // Six rounds show each of the three rooms twice, so a module also has to start again after
        // its room was hidden.
        for (int i = 0; i < 6; i++)
        {
            map.SelectRoom = map.RoomLst[i % 3];
            map.ShowMap();
            Headless.Frame();
            // Exactly one module may run, the one in the current room.
            Assert.Equal(map.CurRoomId, Assert.Single(modules.Modules, module => module.Running).roomId);
        }
        map.SerializeData();
        // Saving writes the ids of the modules into their rooms, one per room here.
        Assert.Equal(modules.Modules.Select(module => module.id), map.RoomLst.Take(3).SelectMany(room => room.modules));
        // Both coordinates lie exactly between two values with two decimals and go to the even
        // digit: 1.125 becomes 1.12, and 0.375 becomes 0.38.
        Assert.Equal(new Vector3(1.12f, 0, 0.38f), modules.Modules[0].position); // rounded to two decimals
        Assert.Empty(Headless.Errors);
    });

    /// <summary>
    /// Starts the client, waits until the game is initialized, and drops the messages reported so
    /// far, so that a test sees just its own errors.
    /// </summary>
    static void StartClient()
    {
        Headless.Start();
        Headless.Until(() => GameApp.bInitialed);
        _ = Headless.Errors;
    }

    /// <summary>
    /// Moves a walker through the trigger, so three objects spawn far away, one per frame. Then the walker returns to the trigger and
    /// is killed there.
    /// </summary>
    static void WalkThrough()
    {
        var resources = GKMapManager.Instance.ResourceManager;
        // Single requires that the test has exactly one spawn point at this time.
        var spawn = GKMapManager.Instance.ModuleManager.Modules.OfType<GKMapSpawnModuleBase>().Single();
        var walker = GKMapResourceManager.GetResource<GKMapResourceBase>("walker");
        walker.go = new SceneObject("Walker");
        Headless.Frame();
        // The walker is still outside the trigger, and the one object in the list is the walker
        // itself.
        Assert.Equal((false, 1), (spawn.isActive, resources.resources.Count));
        walker.go.Transform.Position = new Vector3(7, 0, 0);
        Headless.Until(() => spawn.isActive);
        // The spawn point may already have created an object in the frame that activated it, so
        // the count is taken here instead of being assumed.
        int before = resources.resources.Count;
        for (int i = 1; i <= 5; i++)
        {
            Headless.Frame();
            // One object is added per frame until there are four: the walker and the three that
            // maxCount allows.
            Assert.Equal(Math.Min(before + i, 4), resources.resources.Count);
        }
        // The first object is skipped because it is the walker. The others lie within the size of
        // 2 around the spawn point, with a little tolerance.
        Assert.All(resources.resources.Skip(1), resource => Assert.InRange(Vector3.Distance(resource.go!.Transform.Position, new Vector3(40, 0, 0)), 0, 2.2f));
        // The origin is 10 units away from the trigger, which is outside, so the exit event fires
        // in the next frame.
        walker.go.Transform.Position = default;
        Headless.Frame();
        Assert.False(spawn.isActive);

        // An object that is killed inside the trigger doesn't count as leaving it.
        walker.go.Transform.Position = new Vector3(7, 0, 0);
        Headless.Until(() => spawn.isActive);
        resources.Kill(walker);
        Headless.Frame();
        // The spawn point would be inactive if the exit event had fired.
        Assert.True(spawn.isActive);
        Assert.Empty(Headless.Errors);
    }

    /// <summary>
    /// A spawn point as an author might write it: it overrides just the creation of the object and
    /// leaves timing, limits and starting to the base class.
    /// </summary>
    sealed class LanternPost : GKMapSpawnModuleBase
    {
        protected override GKMapResourceBase Spawn(string resourceKey) => GKMapResourceManager.GetResource<Lantern>(resourceKey);
    }

    sealed class Lantern : GKMapResourceBase
    {
        public override void Init(string _resourceKey)
        {
            base.Init(_resourceKey);
            // The scene object gets the resource key as its name. Setting go here means that it
            // exists before ResourceStart is called.
            go = new SceneObject(_resourceKey);
        }

        public override void ResourceStart() => ChangeState("lit");
    }
}
