/*
 * Checks how a creature record from the server turns into the client's unit data, and how property
 * changes reach listeners. The first test reads records straight into a fresh UnitData through the
 * Read helpers, while the second creates units in the level so that events are raised. Both bodies
 * run inside FreshClient.Run and call UnitStage.Start first, because the defaults come from the
 * sample world's tables.
 */
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

public sealed class UnitRecordTests
{
    [Fact]
    public void ServersRecord_OverridesTheDefaults() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var plain = new Common_Creature { Prefab = "dockhare" };
        var data = Read(plain);
        Assert.Equal(("Dock hare", "dockhare", "dockhare"), (data.Name, data.Build, data.Bank));
        // Neither field was set in the record, so reading it also writes the default animation
        // back into the record that was passed in.
        Assert.Equal(("idle_loop", true), (plain.Animname, plain.AnimIsloop));
        Assert.Equal(["dockhare"], data.AssetsAnim);
        Assert.Equal((1, true), (data.AnimScaleX, data.IsDied)); // Units without health count as dead.

        // The properties are the scale (48), the speed (8) and one that the client doesn't know.
        data = Read("""
            {
              "prefab": "dockhare", "name": "Ada", "build": "mossback", "bank": "none", "assetsAnim": ["Hat"],
              "animupdate": { "build": "gloombell" }, "owner": 7, "ownerOffset": { "x": 100, "y": 200, "z": 300 },
              "actions": [5, 154, 148, 186],
              "prop": { "objId": 9, "propertyInt": [
                { "type": 48, "value": 150 }, { "type": 500, "value": 1 }, { "type": 8, "value": 250 }] }
            }
            """);
        // The record names two builds, and the one in "animupdate" wins over "build". The bank
        // "none" is kept as plain text.
        Assert.Equal(("Ada", "gloombell", "none"), (data.Name, data.Build, data.Bank));
        Assert.Equal(["hat"], data.AssetsAnim);
        // Offsets arrive in hundredths, and y changes its sign: (100, 200, 300) becomes (1, -2,
        // 3).
        Assert.Equal((7u, new(1, -2, 3)), (data.OwnerID, data.OwnerOffset));
        // The scale of 150 gives 1.5 for x alone. The unknown type 500 stands before the speed, so
        // 2.5 also shows that reading goes on after it.
        Assert.Equal((1.5f, 1f, 2.5f), (data.AnimScaleX, data.AnimScaleY, data.Prop.Speed));

        // The actions are sorted by priority.
        Assert.Equal([Com_Actions.Fireunionshow, Com_Actions.Bubbleshow, Com_Actions.Button2, (Com_Actions)5], data.actions);
    });

    [Fact]
    public void Properties_AreReportedAfterCreationAndWhenChanged() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var received = new List<string>();
        (ValueType, uint)[] listeners =
        [
            (ValueType.PropHealthCurrent, 9),
            (ValueType.PropHealthCurrent, 0), // Of all units.
            (ValueType.PropLock, 9),
            (ValueType.PropPetName, 9),
        ];
        foreach (var (type, objId) in listeners)
        {
            GameApp.Instance.AddOnePropChangeEventWithData(type, e =>
            {
                var properties = (PropData)e.Data!;
                // The event carries the unit's whole property set, and CurUsedValueType tells
                // which one changed. A pet name isn't a number, so the fallback of -1 is reported
                // for it.
                received.Add($"{objId} {properties.CurUsedValueType} {properties.GetPropUint(type, -1)}");
            }, objId);
        }
        // Creating unit 10 raises this event again inside itself. The check for unit 10 ends the
        // recursion, hence two "created" entries.
        GameApp.Instance.AddEventListener(GameMessage.UnitBaseCreated, _ =>
        {
            received.Add("created");

            // Creating another unit during the event must not report the changes of the first unit.
            if (UnitStage.Units.GetUnitByObjId(10) == null)
                UnitStage.Create(new Common_Creature { UserObjId = 10, Prefab = "dockhare" });
        });
        // The properties are the pet's name (81), the health (1) and the lock (40).
        const string Properties = """
            { "objId": 9, "propertyString": [{ "type": 81, "value": "Rex" }],
              "propertyInt": [{ "type": 1, "value": 100 }, { "type": 40, "value": 2 }] }
            """;
        // Numbers are reported before texts, although the JSON lists the pet name first.
        string[] changes = ["9 PropHealthCurrent 100", "0 PropHealthCurrent 100", "9 PropLock 2", "9 PropPetName -1"];
        UnitStage.Create(JsonParser.Default.Parse<Common_Creature>($$"""
            { "userObjId": 9, "prefab": "dockhare", "prop": {{Properties}} }
            """));
        Assert.Equal(["created", "created", .. changes], received);

        // The values are the same, but each lock takes effect again.
        received.Clear();
        UnitStage.Units.OnPropChange(new Server_Prop_Change { Prop = JsonParser.Default.Parse<Server_Prop>(Properties) });
        Assert.Equal([changes[2]], received);
    });

    static UnitData Read(string json) => Read(JsonParser.Default.Parse<Common_Creature>(json));

    static UnitData Read(Common_Creature creature)
    {
        var data = new UnitData();
        data.SetCommonCreature(creature, bSendPropChangeMsg: false);
        return data;
    }
}
