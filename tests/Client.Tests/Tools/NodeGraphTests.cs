/*
 * Exercises the node graph engine end to end: running graphs frame by frame, saving and loading
 * them, variables, links, groups, and the editor hooks and menus. Graph links some nodes and keeps
 * them only as saved text, Host puts that text on a scene object, and each Headless.Frame call
 * then moves the engine on by one frame. Worker is the probe node: it writes its calls to the
 * static list Worker.Calls, which tests clear before stepping and then compare as one string.
 * Tests that build scene objects or graphs prepare Headless first. Because nodes are rebuilt from
 * text, results are read from the host's nodeLst and not from the instances passed to Graph.
 */
using System.Globalization;
using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Scripting;
using Engine.Ui;
using Play.Tools;
using ZERur;

namespace Game.Tests;

public sealed class NodeGraphTests
{
    // Flags in ioStates.
    const int InputPort = 1;
    /// <summary>
    /// Graph combines this with InputPort (1 | 4 = 5) on the inputs of the joining node, which then
    /// stays locked until both values have arrived. The link test sets InputPort alone, as it needs
    /// only a port to point at.
    /// </summary>
    const int RequiredInput = 4;

    [Fact]
    public void Node_WaitsForItsRequiredInputs() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var host = Host(Graph(
            new ZERurStart(1), new Worker(2) { Output = 5 }, new Worker(3) { Output = 7, Frames = 3 }, new Worker(4), new ZERurEnd(5)));

        // Calls is static and shared by all workers, so it's emptied after the host is set up and
        // before the first counted frame.
        Worker.Calls.Clear();
        for (int i = 1; i <= 8; i++)
        {
            // The frame number is logged before the frame runs, so the entries between "3" and "4"
            // belong to frame 3. Worker 2 finishes in its update in frame 2, but its "+4:5" comes
            // after the "3": a finished node's successor is triggered one frame later here.
            Worker.Calls.Add($"{i}");
            Headless.Frame();
        }

        // The third node takes two frames longer than the second. The second starts the fourth, which waits for the output of both.
        // See Worker for the format.
        Assert.Equal("1 2 +2 in2 +3 in3 up2 up3 3 +4:5 in4 out2 up3 wait4 4 up3 wait4 5 +4:7 out3 up4 6 out4 7 8", string.Join(' ', Worker.Calls));
        // The index is the node's ID, not its position. Left received 5 through link 3 and Right
        // received 7 through link 4, so the sum is 12 only if each value reached its own
        // parameter.
        Assert.Equal(12, ((Worker)host.internalData!.data!.nodeLst[4]).Sum);
        Assert.Equal([NodeState.Success, NodeState.Success, NodeState.Success, NodeState.Success, NodeState.Success],
            host.internalData.data.nodeLst.Values.Select(node => node.state));
    });

    [Fact]
    public void NodeThatFinishesImmediately_StartsTheNext() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        // With Frames = 0 the second node finishes inside Enter, so the log has no "up2". Its
        // default Output of 0 is still a value and not null, hence "+3:0" and not "+3".
        var host = Host(Graph(new ZERurStart(1), new Worker(2) { Frames = 0 }, new Worker(3)));
        Worker.Calls.Clear();
        var last = new List<int?>();
        for (int i = 0; i < 5; i++)
        {
            Headless.Frame();
            last.Add(host.stateMachines[0].GetLastState()?.ID);
        }
        Assert.Equal("+2 in2 +3:0 in3 out2 up3 out3", string.Join(' ', Worker.Calls));
        // Repeated IDs are dropped but a null would stay in the list, so this also shows that a
        // last state was known after each of the five frames, and that the node that finished
        // immediately wasn't skipped.
        Assert.Equal([1, 2, 3], last.Distinct());
    });

    [Fact]
    public void SavedGraph_IsLoadedUnchanged() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        (EditorState.IsEditor, EditorState.IsPlaying) = (true, false);
        var data = Graph(new ZERurStart(1), new Worker(2), new ZERurEnd(3));
        // The third type can't be resolved. It and its data, like the unknown node added below,
        // must survive loading and saving untouched, which the comparison with "kept" and "kept
        // too" checks at the end.
        data.variableTypeData = ["ZERur.ZERurSharedInt", "ZERur.ZERurSharedInt", "No.SuchThing"];
        data.variableData = ["""{"_name": "sheep", "_value": 3}""", """{"_name": "geese", "_value": 4}""", "kept"];
        data.nodeTypeData.Add("No.SuchNode");
        data.nodeData.Add("kept too");
        int changedTemplates = 0;
        var host = Host(data);
        host.setPrefabDirtyDelegate = _ => changedTemplates++;
        // False means that the saved parameters matched the node classes and nothing had to be
        // adapted.
        Assert.False(data.RestoreData(host));
        var worker = (Worker)data.nodeLst[2];

        // Bind the node to the second variable, and reverse the saved parameters, which RestoreData then reports.
        worker.propStates[Array.IndexOf(worker.propNames, nameof(Worker.Number))] = 1;
        // Both arrays are reversed together, because reversing only one would attach each state to
        // the wrong property.
        Array.Reverse(worker.propNames);
        Array.Reverse(worker.propStates);
        data.SaveNodes();
        Assert.Equal(1, changedTemplates);
        // Saving again without a change must not mark the template as changed a second time, so
        // the counter stays at 1.
        data.SaveNodes();
        Assert.Equal(1, changedTemplates);
        Assert.True(data.RestoreData(host));
        // Same, not Equal: the restored node has to share the variable object with the list, so
        // that a change to geese is seen by the node.
        Assert.Same(data.variableLst["ZERur.ZERurSharedInt"][1], ((Worker)data.nodeLst[2]).Number);
        Assert.Equal(4, host.GetVariableValue("geese", 0));
        Assert.Equal(["sheep", "geese"], host.GetVariableNameListByType(typeof(ZERurSharedInt), 0));

        // A scene is now open, so the scene has to be saved instead of a template.
        SceneLoader.Register("Meadow", static () => { });
        SceneLoader.Load("Meadow");
        // Makes the host outlive the scene change, which takes effect in the frame below. It has
        // to be set before that frame.
        host.Object.Persistent = true;
        Headless.Frame();
        int changedScenes = 0;
        host.setActiveSceneDirtyDelegate = _ => changedScenes++;
        data.SaveVariable();
        Assert.Equal((1, 1), (changedTemplates, changedScenes));
        string text = SavedObject.Write(data);
        var again = new ZERurData();
        SavedObject.Read(text, again);
        again.Init(host);
        again.SaveNodes();
        Assert.Equal(("kept", "kept too"), (again.variableData[^1], again.nodeData[^1]));
        // Takes over the node texts of the first graph, so the comparison below is about all the
        // other saved fields.
        again.nodeData = data.nodeData;
        Assert.Equal(text, SavedObject.Write(again));
    });

    [Fact]
    public void GraphAddedTwice_RunsOnce() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var early = File(Graph(new ZERurStart(1), new Worker(2)));
        var host = new SceneObject("Host").Add<ZERurBaseOverlord>();
        // Added before the first frame, while the late graph is added after it. This covers both
        // ways for a graph to join a host.
        host.AddExternalData(early);
        Headless.Frame();
        var late = File(Graph(new ZERurStart(1), new Worker(2)));
        late.data!.variableTypeData = ["ZERur.ZERurSharedString"];
        late.data.variableData = ["""{"_name": "who", "_value": "Ann"}"""];
        host.AddExternalData(late);
        host.AddExternalData(late);

        // Index 0 is the host's own graph, and 1 is the early one.
        const int LateIndex = 2;
        // An added graph isn't set up until the next frame, so its variables can't be read yet and
        // the result is null.
        Assert.Null(host.GetVariableValue("who", LateIndex));
        Headless.Frame();
        // The host was given no graph of its own, yet index 0 stays reserved for it. That's why
        // the late graph has index 2 while there are just two state machines. A second start of
        // the same graph would make it three.
        Assert.Equal((2, "Ann"), (host.stateMachines.Count, host.GetVariableValue("who", LateIndex)));
        Assert.Null(host.GetVariableValue("who", LateIndex + 1));
    });

    [Fact]
    public void Variables_AreSavedAndReportOnlyRealChanges() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var host = new SceneObject("Host").Add<ZERurBaseOverlord>();
        var data = new ZERurData();
        object thing = new();
        Enum red = ConsoleColor.Red;
        var here = new SceneObject("Here");

        // Setting a variable to Same isn't a change, but setting it to Other is one. Lua checks the exported variable x.
        (ZERurVariable Variable, object? Same, object? Other, string Lua)[] cases =
        [
            ((ZERurSharedBool)true, true, false, ""),
            ((ZERurSharedInt)7, 7, 8, "return x == 7"),
            ((ZERurSharedLong)(1L << 40), 1L << 40, 8L, "return x == 1 << 40"),
            ((ZERurSharedFloat)1.5f, 1.5f, 1.55f, "return x == 1.5"),
            ((ZERurSharedDouble)1.5, 1.5, 1.6, "return x == 1.5"),
            ((ZERurSharedString)"say \"hi\\\"\n} evil()", "say \"hi\\\"\n} evil()", "", "return x == 'say \"hi\\\\\"\\n} evil()'"),
            ((ZERurSharedEnum)red, red, ConsoleColor.Red, "return x == nil"), // compared by reference
            ((ZERurSharedVector2)new Vector2(1, 2), new Vector2(1, 2.000001f), new Vector2(1, 3), "return x[2] == 2"),
            ((ZERurSharedVector2)new Vector2(float.NaN, 2), null, new Vector2(1, 2), ""),
            ((ZERurSharedVector3)new Vector3(1, 2, 3), new Vector3(1, 2, 3), Vector3.Zero, "return x[3] == 3"),
            ((ZERurSharedVector4)new Vector4(1, 2, 3, 4), new Vector4(1, 2, 3, 4), Vector4.One, "return x[4] == 4"),
            ((ZERurSharedColor)new Color(1, 0, 0.5f, 0.2f), new Color(1, 0, 0.5f, 0.2f), Color.White, "return x[3] == 0.5 and #x == 3"),
            ((ZERurSharedRect)new Rect(1, 2, 3, 4), new Rect(1, 2, 3, 4), new Rect(1, 2, 3, 5), "return x.width == 3"),
            ((ZERurSharedBounds)new Bounds(-Vector3.One, Vector3.One), new Bounds(-Vector3.One, Vector3.One), new Bounds(), "return x.size[1] == 2"),
            ((ZERurSharedMatrix4x4)Matrix4x4.Identity, Matrix4x4.Identity, default(Matrix4x4), ""),
            ((ZERurSharedGameObject)here, here, null, ""),
            (new ZERurSharedObject { Value = thing }, null, thing, ""),
            (new ZERurSharedIntLst { Value = [1, 2] }, null, new List<int> { 1 }, "return #x == 2"),
            (new ZERurSharedFloatLst { Value = [1.5f] }, null, new List<float>(), "return x[1] == 1.5"),
            (new ZERurSharedStringLst { Value = ["a\"", "b"] }, null, new List<string> { "c" }, "return x[1] == 'a\"'"),
        ];
        using var lua = new LuaEnv(new ExportedTypes());
        foreach (var (variable, same, other, check) in cases)
        {
            // Ties the variable to the host and the data. Without it, SetValue couldn't report to
            // data.variableChanged.
            variable.InitializePropertyMapping(host, data);
            if (check.Length > 0)
                Assert.Equal([true], lua.Run($"local x = ({{\n{variable.SerializeContent("x", 2)}\n}}).x {check}"));
            // Cases without a Same value skip this step. The NaN vector is one: NaN never equals
            // itself. Same may differ slightly for vectors, as 2 and 2.000001 count as unchanged,
            // but for floats 1.5 and 1.55 count as a change although the == operator accepts a
            // difference of 0.05.
            if (same != null)
                variable.SetValue(same);
            Assert.False(data.variableChanged, variable.PropertyMapping);
            variable.SetValue(other);
            Assert.True(data.variableChanged, variable.PropertyMapping);
            // All cases share one data object, so the flag has to be cleared, or the next case
            // would fail its check for no change.
            data.variableChanged = false;
        }

        // Of all objects, only simple values are saved.
        foreach (object? value in (object?[])[red, 1.5f, "wren", null, thing])
        {
            var read = new ZERurSharedObject();
            SavedObject.Read(SavedObject.Write(new ZERurSharedObject { Value = value }), read);
            // The plain object is compared by reference and comes back as null, while the enum,
            // the float, the string and null come back equal.
            Assert.Equal(value == thing ? null : value, read.Value);
        }
        var color = new ZERurSharedEnum();
        SavedObject.Read(SavedObject.Write((ZERurSharedEnum)red), color);
        Assert.Equal(red, color.Value);
        // The type name in the text must be that of an enum. Another existing type is rejected
        // with an exception and isn't created.
        Assert.Throws<System.Text.Json.JsonException>(() => SavedObject.Read("""{"_value": {"type": "System.Random", "value": 1}}""", color));
        // The second case holds an int. A string isn't parsed or ignored but fails the cast.
        Assert.Throws<InvalidCastException>(() => cases[1].Variable.SetValue("seven"));
    });

    [Fact]
    public void DivisionByZero_HasAResult()
    {
        // Plain ints would throw for 7 / 0, 7 % 0 and int.MinValue / -1. The shared type gives 0,
        // the dividend 7, and int.MinValue instead. Other results follow C#: the quotient is cut
        // toward zero (-7 / 2 is -3) and the remainder has the sign of the dividend (-7 % 2 is
        // -1).
        Assert.Equal((0, 7, -3, -1, int.MinValue), (Of((ZERurSharedInt)7 / 0), Of((ZERurSharedInt)7 % 0),
            Of((ZERurSharedInt)(-7) / 2), Of((ZERurSharedInt)(-7) % 2), Of((ZERurSharedInt)int.MinValue / -1)));

        static int Of(ZERurSharedInt number) => number.Value;
    }

    /// <summary>
    /// A difference of 0.05 counts as equal and one of 0.2 doesn't, so the tolerance lies between
    /// them. Equality of this kind isn't transitive, which makes such values unsuitable as keys.
    /// </summary>
    [Fact]
    public void SimilarFloats_AreEqual() =>
        Assert.True((ZERurSharedFloat)1 == (ZERurSharedFloat)1.05f && (ZERurSharedFloat)1 != (ZERurSharedFloat)1.2f);

    [Fact]
    public void SampleGraph_LeadsItsObjectInACircle() => FreshClient.Run(static () =>
    {
        Headless.Start();
        Headless.Until(() => GameApp.bInitialed);
        var host = new SceneObject("Walker").Add<ZERurBaseOverlord>();
        host.internalData = ZERurExternalData.Load("Graphs/Round.json");
        float farthest = 0;
        // The graph's variables exist only after the host has run a frame, so pace can't be set
        // earlier.
        Headless.Frame();
        host.SetVariableValue("pace", 30f, 0);
        // Stops when the last node has succeeded. The limit of 400 frames, 40 seconds of game
        // time, keeps a stuck graph from hanging the test; the state checks below then fail.
        for (int i = 0; i < 400 && host.internalData!.data!.nodeLst.Values.Last().state != NodeState.Success; i++)
        {
            Headless.Frame(0.1);
            // The distance is sampled only after whole frames, so the check below needs a frame
            // that ends within 0.01 of the corner's distance, √85 or about 9.22.
            farthest = Math.Max(farthest, host.Transform.Position.Length());
        }
        var nodes = host.internalData!.data!.nodeLst.Values;
        Assert.Equal((4, 3), (nodes.OfType<WalkNode>().Count(), nodes.OfType<SayNode>().Count()));
        Assert.All(nodes, node => Assert.Equal(NodeState.Success, node.state));

        // The graph's farthest place is (-9, 2).
        Assert.Equal(new Vector2(9, 2).Length(), farthest, 0.01f);
        Assert.Equal(Vector3.Zero, host.Transform.Position);
    });

    [Fact]
    public void Links_CanBeCheckedMovedAndRemoved() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        (ZERurNode start, ZERurNode worker, ZERurNode end) = (new ZERurStart(1), new Worker(2), new ZERurEnd(3));
        foreach (var node in (ZERurNode[])[start, worker, end])
        {
            // Places the nodes side by side, 80 by 40 in size, with their left edges at 100, 200
            // and 300 and their top at 50.
            node.id = node.ID;
            node.Restore("");
            (node.pos, node.width, node.height) = (new Vector2(100 * node.id, 50), 80, 40);
            node.rect = new Rect(node.pos.X, node.pos.Y, 80, 40);
            node.outputRect = node.ReCalcOutputRect(1, 0, 0);
        }
        // The start node spans 100 to 180 horizontally, and its port begins 6 before the right
        // edge, at 174. Vertically it's centered: 50 + (40 - 16) / 2 = 62.
        Assert.Equal(new Rect(174, 62, 10, 16), start.outputRect);
        // Only x is replaced, by 6 left of the node's edge at 100. The given y, width and height
        // are kept.
        Assert.Equal(new Rect(94, 2, 3, 4), start.ReCalcInputRect(new Rect(1, 2, 3, 4), 1, 0));

        // -1: these nodes can't be linked. 0: nothing is at the pointer. 1: the link exists. 2: it can be created.
        var pointer = new Vector2(210, 60);
        // The node that is called is the target and the argument is the source. The pointer lies
        // inside the worker, which spans 200 to 280 and 50 to 90, so the three results differ only
        // because of the source.
        Assert.Equal(
            (0, -1, 2),
            (worker.CheckLink(worker, pointer, out _), worker.CheckLink(end, pointer, out _), worker.CheckLink(start, pointer, out _)));
        start.AddLink(7, worker, 20, "");
        Assert.Equal((1, 0), (worker.CheckLink(start, pointer, out _), worker.CheckLink(start, default, out _)));
        // Gives the Left parameter a port of its own that contains the point (5, 205) used below.
        // The existing link has no parameter name, so a link to Left counts as a new one and the
        // result is 2, not 1.
        worker.parmRect[nameof(Worker.Left)].rect = new Rect(0, 200, 10, 10);
        worker.ioStates[Array.IndexOf(worker.propNames, nameof(Worker.Left))] = InputPort;
        start.outputObject = 5;
        Assert.Equal((2, nameof(Worker.Left)), (worker.CheckLink(start, new Vector2(5, 205), out string parameter), parameter));

        worker.inputRect = new Rect(300, 300, 10, 10);
        start.UpdateLinkWithNode(worker, 20);
        // The link ends at the middle of the input's left edge: x = 300, y = 300 + 10 / 2.
        Assert.Equal(new Vector2(300, 305), start.GetLinkByID(7)!.points[^1]);
        start.RemoveLink(worker);
        Assert.Empty(start.links);
    });

    [Fact]
    public void Groups_FindTheirLinks() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var data = new ZERurData();
        var (group, other) = (new ZERurNodeGroup(10) { id = 10, data = data }, new ZERurNodeGroup(11) { id = 11, data = data });
        group.subNodes = [1, 2, 3];
        foreach (var (id, member, isIn) in ((int, int, bool)[])[(20, 1, true), (21, 2, false), (22, 2, true)])
        {
            // A group link is a node as well: it's stored in the data under its ID, and the group
            // refers to it by that ID only. Member 1 gets a link in, member 2 one in and one out,
            // and member 3 none.
            data.nodeLst.Add(id, group.AddGroupLink(id, member, isIn, other.id));
            group.groupLinkNodes.Add(id);
        }
        group.groupLinkNodes.Add(99); // This node doesn't exist.
        group.FindGroupLinkFromNodes([2], out var into, out var outOf);
        // Link 20 is left out because it belongs to member 1, and the unknown ID 99 is skipped
        // without an exception.
        Assert.Equal((22, 21), (Assert.Single(into).id, Assert.Single(outOf).id));
        Assert.Equal([3], group.GetUnlinkedInNodes(group));
        Assert.Equal([1, 3], group.GetUnlinkedOutNodes(group));
        // The members come from the group that is called, but the argument decides which links
        // count. For the other group none do, so all three members are unlinked.
        Assert.Equal([1, 2, 3], group.GetUnlinkedInNodes(other));
        Assert.Equal((20, null), (group.FindVirtualInLinkFromSource(1)?.id, group.FindVirtualOutLinkFromSource(1)));
    });

    [Fact]
    public void RunningGroup_FollowsAddedNodes() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var data = new ZERurData();
        var (first, second) = (new Worker(1), new Worker(2) { state = NodeState.Activated });
        (data.nodeLst[1], data.nodeLst[2]) = (first, second);
        var group = new ZERurNodeGroup(10) { data = data, subNodes = [1] };
        group.Enter();
        // The second node joins after Enter, so Update has to look at the current members and not
        // at those present on entry. The group can't succeed while this node is activated.
        group.subNodes.Add(2);
        group.Update();
        Assert.Equal(NodeState.Inactive, group.state);
        second.state = NodeState.Success;
        group.Update();
        // The first node was never started. It doesn't hold the group back once the second has
        // succeeded.
        Assert.Equal(NodeState.Success, group.state);
    });

    [Fact]
    public void EditorActions_AreForwarded() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var host = new SceneObject("Host").Add<ZERurBaseOverlord>();
        host.internalData = File(new ZERurData());
        // No delegates are set yet: Save must do without one, and Restore answers false.
        host.Save();
        Assert.False(host.Restore());
        var paths = new List<string>();
        // The backup path is built from the folder and the name that File gives the graph,
        // "graph".
        host.backupDelegate = overlord => paths.Add(new OverlordBackData("Backups/", overlord).internalData!.backupPath);
        host.savePrefabDelegate = (_, path) => paths.Add(path);
        host.restoreDelegate = _ => true;
        host.Backup();
        host.SavePrefab("Here");
        Assert.True(host.Restore());
        Assert.Equal(["Backups/graph_back.dbak", "Here"], paths);
        Assert.Equal((900, 0.9f), (ZERurBaseOverlord.Settings.zevUzezeBase.MenuItemPriority, ZERurBaseOverlord.Settings.zevUzezeBase._bgColor.R));
    });

    [Fact]
    public void SavedIds_AreInTheirOwnFile() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        Assert.True(new ZERurData().SaveIDConfig([3, 1, 2]));
        // The IDs keep the given order and aren't sorted. Each one ends with a line break, the
        // last one too.
        Assert.Equal("3\n1\n2\n"u8, GKMap.FileHelper.Read("Utilities/ZERur/IDConfig.txt")!);
    });

    [Fact]
    public void OnlyTheGivenVariable_IsRemoved() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var data = new ZERurData();
        ZERurVariable sheep = (ZERurSharedInt)3;
        data.variableLst["kind"] = [sheep];
        // A clone shares the variable list with its source, so removing a variable from one
        // affects both.
        Assert.Same(data.variableLst, data.Clone().variableLst);
        // An equal value in a different object doesn't match, as variables are removed by
        // reference.
        data.RemoveVariable("kind", (ZERurSharedInt)3);
        Assert.Single(data.variableLst);
        data.RemoveVariable("kind", sheep);
        // Removing the last variable of a kind removes the kind's entry as well, so no empty list
        // stays behind.
        Assert.Empty(data.variableLst);
    });

    [Fact]
    public void DamagedGraph_IsReported() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        Assert.True(GKMap.FileHelper.Write("Graphs/Bad.json", "{"u8));
        // Invalid JSON leads to null and one logged error, not to an exception.
        Assert.Null(ZERurExternalData.Load("Graphs/Bad.json"));
        Assert.Contains("can't be loaded", Assert.Single(Headless.Errors));
    });

    [Fact]
    public void MissingText_IsReported() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var texts = new ZERurLocalizationData();
        texts.ResetLocalizationDataTypeArray(2);
        texts.GetLocalizationData(1)!.english = "Hello";
        Assert.Equal(1, texts.GetLocalizationData("Hello")!.id);
        Assert.Null(texts.GetLocalizationData(-1));
        // Only the failed lookup logs something: the two successful ones before it, by ID and by
        // text, add no error. The message is compared literally.
        Assert.Equal("Get localization data faile. id: -1", Assert.Single(Headless.Errors));
    });

    [Fact]
    public void HiddenNodes_AreNotInTheMenu() => FreshClient.Run(static () =>
    {
        var types = GKZevUzezeTypeManager.Instance;
        var menu = new TreeNode().GenerateFileTree(types.typeAttributeDict, "English", [], "ZERur");
        // Single fails if there is more than one entry, so this also checks that the namespace
        // filter leaves just the path Action, Base. Only the root is open at first.
        var basics = menu.children!.Single().children!.Single();
        Assert.Equal(("Root", "Action", "Base", true, false), (menu.name, basics._parent!.name, basics.name, menu.isOpen, basics.isOpen));
        Assert.Equal(["End ZERur.ZERurEnd", "Start ZERur.ZERurStart"], basics.children!.Select(item => $"{item.name} {item.key}"));
        menu.OpenAllNode(menu);
        Assert.True(basics.children![0].isOpen);
        Assert.EndsWith("/End.png", types.iconAttributeDict["ZERur.ZERurEnd"].iconPath);

        // Start and End are hidden, and there are no other nodes in this namespace.
        Assert.Null(new TreeNode().GenerateFileTree(types.typeAttributeDict, "English", types.hideNodes, "ZERur").children);
    });

    /// <summary>
    /// Creates a graph in which each node leads to the next one. With five nodes, the first leads to the second and the third, both
    /// of these lead to the fourth, and the fourth leads to the fifth.
    /// </summary>
    static ZERurData Graph(params ZERurNode[] nodes)
    {
        // Every node is restored before its links are made, because the code below looks up
        // parameters in propNames and sets the matching entries of the parallel arrays.
        foreach (var node in nodes)
        {
            node.id = node.ID;
            node.className = PluginClasses.KeyOf(node.GetType());
            node.Restore("");
        }
        if (nodes.Length == 5)
        {
            // With five nodes, the fourth must have the properties Left and Right, as Worker does.
            // Otherwise IndexOf gives -1 and the array access throws.
            var join = nodes[3];
            foreach (string input in (string[])[nameof(Worker.Left), nameof(Worker.Right)])
            {
                int index = Array.IndexOf(join.propNames, input);
                (join.ioStates[index], join.propLock[index]) = (InputPort | RequiredInput, true);
            }
            nodes[0].AddLink(1, nodes[1], 10, "");
            nodes[0].AddLink(2, nodes[2], 10, "");
            nodes[1].AddLink(3, join, 10, nameof(Worker.Left));
            nodes[2].AddLink(4, join, 10, nameof(Worker.Right));
            join.AddLink(5, nodes[4], 10, "");
        }
        else
        {
            // Pairs each node with its successor, so three nodes give two links, and a single node
            // gives none. The link takes the ID of its source, which keeps link IDs distinct.
            foreach (var (from, to) in nodes.Zip(nodes.Skip(1)))
                from.AddLink(from.id, to, 10, "");
        }
        // Only text and type names are handed on. Settings such as Output and Frames reach the
        // running node only because they're saved along with it.
        return new ZERurData
        {
            nodeData = [.. nodes.Select(node => SavedObject.Write(node))],
            nodeTypeData = [.. nodes.Select(node => node.className)],
        };
    }

    static ZERurExternalData File(ZERurData data) => new() { name = "graph", data = data };

    static ZERurBaseOverlord Host(ZERurData data)
    {
        var host = new SceneObject("Host").Add<ZERurBaseOverlord>();
        host.internalData = File(data);
        // In the editor the host gets a frame to load its graph. Otherwise none is run, so that
        // the caller can count from the very first frame.
        if (EditorState.IsEditor)
            Headless.Frame();
        return host;
    }
}

/// <summary>
/// Logs all calls, and passes a number to the next node after some frames. In the log of node 2, "+2:5" means that another node
/// passed 5 to it, "in2" and "out2" that it was entered and left, "up2" that it was updated, and "wait2" that it was updated while
/// waiting for its inputs.
/// </summary>
public sealed class Worker(int _id) : ZERurNode(_id)
{
    /// <summary>
    /// Static, because the nodes that run are created from saved text and the tests hold no
    /// reference to them beforehand.
    /// </summary>
    public static readonly List<string> Calls = [];

    public int Output;
    /// <summary>
    /// The number of updates left, not counting those spent waiting. 0 means that the node finishes
    /// on entry; a later update would then count down to -1 and not finish it again.
    /// </summary>
    public int Frames = 1;

    /// <summary>
    /// Null until it's bound to a variable of the graph through propStates.
    /// </summary>
    public ZERurSharedInt? Number { get; set; }

    public int Left { get; set; }

    public int Right { get; set; }

    public int Sum => Left + Right;

    public override void Trigger(string parm, object? val)
    {
        // Logged before the base method runs, so the entry comes ahead of anything that the
        // trigger sets off, such as "in2" after "+2".
        Calls.Add(string.Create(CultureInfo.InvariantCulture, $"+{id}{(val == null ? "" : ":")}{val}"));
        base.Trigger(parm, val);
    }

    public override void Enter()
    {
        Calls.Add($"in{id}");
        base.Enter();
        if (Frames == 0)
            Finish();
    }

    public override int Update()
    {
        Calls.Add(_bLock ? $"wait{id}" : $"up{id}");
        // While the node is locked, the countdown isn't touched. Node 4 with Frames = 1 thus logs
        // "wait4" twice and finishes in its first unlocked update.
        if (!_bLock && --Frames == 0)
            Finish();
        return 0;
    }

    public override void Exit()
    {
        Calls.Add($"out{id}");
        base.Exit();
    }

    void Finish()
    {
        // The output has to be set before NextAll, since it's the value that the next nodes
        // receive, as in "+4:5".
        outputObject = Output;
        NextAll();
    }
}
