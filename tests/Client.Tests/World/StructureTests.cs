/*
 * Tests the conversions of UtilFunc: structures to creature messages, world types to level types,
 * and lists of numbers to packed bytes. For structures, a recorder takes the place of the level
 * manager and collects the created units, so the messages can be compared without a real level.
 */
using System.Numerics;
using Google.Protobuf;
using PallixResource;
using Tovrin;

namespace Game.Tests;

public sealed class StructureTests
{
    [Fact]
    public void LocalStructure_IsDescribedLikeOneFromTheServer() => FreshClient.Run(static () =>
    {
        var created = new List<Common_Creature>();
        // The handler must be set before structures are created, since the list is the only trace
        // of them.
        Recorder.Handlers["ILevelManager.CreateUnit"] = args => created.Add((Common_Creature)args[0]!);
        Headless.Start(new GameApp { FairyManager = new NoFairyUtils(), NewLevel = _ => Recorder.Of<ILevelManager>() });
        // The radius is sent in hundredths, as a physicsRange of 50. The animation set below is
        // the source of the build, bank and playlist in the message.
        GameApp.Instance.GameData.StaticPrefabsData.colliderRadius["fence"] = 0.5f;
        DBManager.Getinstance().GetResanimAsset_defaultList().PrefabAnimAsset["fence"] =
            new ResanimAsset_default { Build = "fence", Bank = "fences", DefaultAnim = "idle" };
        GameApp.Instance.EnterLevel(LevelTypeE.home, completeCB: null);

        // The structure's rotation is the camera's in whole degrees, without full turns, minus 270.
        foreach (var (camera, rotation) in new[] { (45.7f, -225), (-90.5f, -360), (400, -230) })
        {
            Recorder.Results["ILevelManager.CameraTargetRotation"] = () => camera;
            // Positions are cut to whole hundredths, so 1.239 becomes 123. The rotation is cut
            // towards zero: 45.7 gives 45 - 270 = -225, and -90.5 gives -90 - 270 = -360. For 400,
            // a full turn is removed first: 40 - 270 = -230. A CollidesType of -1 selects the
            // values 512 and 1024.
            UtilFunc.CreateStructure("fence", new Vector3(1.239f, 0, -2), index: 77, orientation: 2, CollidesType: -1);
            Assert.Equal(rotation, created[^1].Prop.PropertyInt.Single(property => property.Type == ValueType.PropRotation).Value);
        }
        // The properties are the position (6, 7 and 35), the direction (47) and the rotation (36).
        Assert.Equal(JsonParser.Default.Parse<Common_Creature>("""
            {
              "userObjId": 77, "prefab": "fence", "orientation": 2, "physicsRange": 50, "collidesType": 512, "collidesMask": 1024,
              "animupdate": { "build": "fence", "bank": "fences", "playlist": [{ "animname": "idle", "isloop": true }] },
              "prop": { "objId": 77, "propertyInt": [
                { "type": 6, "value": 123 }, { "type": 7 }, { "type": 35, "value": -200 },
                { "type": 47, "value": 3 }, { "type": 36, "value": -230 } ] }
            }
            """), created[^1]);

        UtilFunc.CreateStructureChild(
            "lamp", offset: new Vector3(0, 1, 0), index: 78, ownerPos: new Vector3(1, 1, 1), ownerIndex: 77, orientation: 0);
        // The owner's id and the offset are kept, the latter in hundredths too.
        Assert.Equal((77, new position32 { Y = 100 }), (created[^1].Owner, created[^1].OwnerOffset));
        // The second property is the height: the owner's 1 plus the offset's 1, in hundredths.
        Assert.Equal(200, created[^1].Prop.PropertyInt[1].Value);
        // No radius is defined for the lamp, so it gets 0 instead of an error.
        Assert.Equal(0, created[^1].PhysicsRange);
    });

    /// <summary>
    /// Types without a level of their own fall back to the sandbox, so a new number from a server
    /// doesn't throw.
    /// </summary>
    [Theory]
    [InlineData(WorldType.WorldRoguelike, LevelTypeE.sandBox)]
    [InlineData(WorldType.WorldRoguelikeServer, LevelTypeE.roguelike)]
    [InlineData(WorldType.WorldNpchome, LevelTypeE.npcHome)]
    [InlineData((WorldType)19, LevelTypeE.sandBox)] // An unknown type.
    public void WorldType_HasItsLevel(WorldType world, LevelTypeE level) =>
        Assert.Equal(level, UtilFunc.ConvertLevelType(world));

    [Fact]
    public void NumberLists_ArePackedAndUnpacked()
    {
        // Negative and extreme values show that all 32 bits survive.
        int[] numbers = [1, -1, 40_000, int.MinValue];
        Assert.Equal(numbers, UtilFunc.DecompressBytes(UtilFunc.CompressBytes(numbers)));
        // An empty list comes back as null, so callers must check for it.
        Assert.Null(UtilFunc.DecompressBytes(UtilFunc.CompressBytes([])));

        // Larger lists are rejected.
        int[] largest = new int[6 * 1024 * 1024 / sizeof(int)];
        // The limit is 6 MiB of unpacked data, or 1,572,864 numbers. Exactly this size is still
        // accepted.
        Assert.Equal(largest.Length, UtilFunc.DecompressBytes(UtilFunc.CompressBytes(largest))!.Length);
        Assert.Null(UtilFunc.DecompressBytes(UtilFunc.CompressBytes([.. largest, 1])));
        // Data that isn't gzip throws, while data that is too large only gives null.
        Assert.Throws<InvalidDataException>(() => UtilFunc.DecompressBytes(ByteString.CopyFromUtf8("no gzip")));
    }
}
