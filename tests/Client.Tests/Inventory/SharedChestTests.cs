using System.Text.Json;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Two players move what they have, in and out of one chest, over lines that break.</summary>
public sealed class SharedChestTests
{
    const int Operations = 10_000;
    const int Burst = 20;

    const bag_type Bag = bag_type.Inventorybag;
    const bag_type Worn = bag_type.Equipbag;
    const bag_type Chest = bag_type.Container;

    const string Things = """
        {
          "bag": [
            { "kind": "plank", "place": 1, "count": 12 }, { "kind": "rope", "place": 2, "count": 5 },
            { "kind": "berries", "place": 3, "count": 35 }, { "kind": "log", "place": 5, "count": 20 },
            { "kind": "axe", "place": 6, "left": 60 }, { "kind": "spear", "place": 7 }, { "kind": "strawhat", "place": 9 }
          ]
        }
        """;

    [Fact]
    public void NothingIsLostOrDoubled() => FreshClient.Run(static () =>
    {
        Headless.Start();
        string folder = Directory.CreateTempSubdirectory("chest-").FullName;
        var chance = new Random(7);
        Owner[] owners;
        using (var realm = new Realm(folder))
        {
            realm.Start();
            owners = [new Owner(realm, "Ann"), new Owner(realm, "Bob")];
            owners[0].Ask(ClientMessageID.ClientManufactureReq, new Client_Manufacture_Req { RecipeName = "chest", X = 100 });
            Headless.Until(() => owners.All(owner => owner.ChestNumber > 0));
            for (int done = 0; done < Operations; done += Burst)
            {
                foreach (var owner in owners)
                {
                    if (chance.Next(40) == 0)
                        owner.BreakLine();
                    owner.Open();
                    for (int i = 0; i < Burst / 2; i++)
                        owner.DoAnything(chance);
                }
                foreach (var owner in owners)
                    owner.Catch();
            }

            // What changes have led to is what somebody sees who comes anew.
            foreach (var owner in owners)
            {
                var seen = owner.Contents();
                owner.BreakLine();
                owner.Open();
                owner.Catch();
                Assert.NotEmpty(seen);
                Assert.Equal(owner.Contents(), seen);
                owner.BreakLine();
            }
        }

        // Six planks and a rope have become the chest.
        string[] files = Directory.GetFiles(folder, "*.json", SearchOption.AllDirectories);
        var kept = files.SelectMany(file => StacksIn(JsonDocument.Parse(File.ReadAllText(file)).RootElement))
            .GroupBy(stack => stack.Kind).ToDictionary(kind => kind.Key, kind => kind.Sum(stack => stack.Count));
        var had = StacksIn(JsonDocument.Parse(Things).RootElement).ToDictionary(stack => stack.Kind, stack => stack.Count * 2);
        (had["plank"], had["rope"]) = (had["plank"] - 6, had["rope"] - 1);
        Assert.Equal(had.OrderBy(kind => kind.Key), kept.OrderBy(kind => kind.Key));
        Directory.Delete(folder, recursive: true);
    });

    static IEnumerable<(string Kind, int Count)> StacksIn(JsonElement element) => element.ValueKind switch
    {
        JsonValueKind.Array => element.EnumerateArray().SelectMany(StacksIn),
        JsonValueKind.Object when element.TryGetProperty("place", out _) =>
            [(element.GetProperty("kind").GetString()!, element.TryGetProperty("count", out var count) ? count.GetInt32() : 1)],
        JsonValueKind.Object => element.EnumerateObject().SelectMany(property => StacksIn(property.Value)),
        _ => [],
    };

    /// <summary>A player who knows of his things what he was told.</summary>
    sealed class Owner : GProtocol
    {
        readonly Realm realm;
        readonly RoleRecord role;
        readonly Dictionary<(int Owner, bag_type Type), Dictionary<int, Common_Item>> bags = [];
        Neighbour line;
        int self;
        long last;
        long heard;

        public Owner(Realm realm, string name)
        {
            this.realm = realm;
            role = realm.Players.Create(name, new Role_Base_Info { Name = name })!;
            role.Parts["belongings"] = JsonDocument.Parse(Things).RootElement;
            role.Parts["recipes"] = JsonDocument.Parse("""["chest"]""").RootElement;
            line = Neighbour.Enter(realm, role, this);
        }

        public int ChestNumber { get; private set; }

        public override bool DealProtocol(ProtocolStruct frame)
        {
            byte[] body = frame.Body.ToArray();
            switch ((ServerMessageID)frame.protoId)
            {
                case ServerMessageID.ServerAllBagNtf:
                    var bag = Server_All_Bag_Ntf.Parser.ParseFrom(body);
                    self = bag.Type == Worn ? bag.OwnerObjid : self;
                    bags[(bag.OwnerObjid, bag.Type)] = bag.Info.ToDictionary(item => item.ItemObjid);
                    break;
                case ServerMessageID.ServerUpdateBagList:
                    foreach (var change in Server_Update_BagList.Parser.ParseFrom(body).Updatelist)
                        Apply(change);
                    break;
                case ServerMessageID.ServerCreatureAppear:
                    var one = Server_Creature_Appear.Parser.ParseFrom(body).Creature;
                    if (one.Prefab == "chest")
                        ChestNumber = (int)one.UserObjId;
                    break;
                case ServerMessageID.ServerTimeDelay:
                    heard = Server_Time_Delay.Parser.ParseFrom(body).Timestamp;
                    break;
            }
            return true;
        }

        public void Ask(ClientMessageID id, Google.Protobuf.IMessage message) => line.Say(id, message);

        public void BreakLine()
        {
            line.Dispose();
            bags.Clear();
            line = Neighbour.Enter(realm, role, this);
        }

        public void Open() => Ask(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Rummage, TargetObjId = ChestNumber,
        });

        /// <summary>Waits until all was heard that the server has said so far.</summary>
        public void Catch()
        {
            Ask(ClientMessageID.ClientTimeDelay, new Client_Time_Delay { Timestamp = ++last });
            Headless.Until(() => heard == last);
        }

        /// <summary>Some of it is nonsense, and some comes too late.</summary>
        public void DoAnything(Random chance)
        {
            var (front, after) = (Any(chance), Any(chance));
            switch (chance.Next(3000))
            {
                case 0: // Nobody picks it up again, so few may do it.
                    Ask(ClientMessageID.ClientItemLoseLandReq, new Client_Item_Lose_Land_Req { ItemObjId = front.Item });
                    break;
                case < 600:
                    Ask(ClientMessageID.ClientItemMergeReq, new Client_Item_Merge_Req { ItemObjId = front.Item, MergeItemObjId = after.Item });
                    break;
                case < 1200:
                    Ask(ClientMessageID.ClientItemSplitReq, new Client_Item_Split_Req
                    {
                        Type = front.Type, Index = front.Index, Num = chance.Next(-1, 12),
                    });
                    break;
                case < 1800:
                    Ask(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = front.Item });
                    break;
                case < 2100:
                    Ask(ClientMessageID.ClientEquipOperatorReq, new Client_Equip_Operator_Req
                    {
                        ItemObjid = front.Item, Wearflag = chance.Next(2),
                    });
                    break;
                default:
                    Ask(ClientMessageID.ClientItemSwapPosReq, new Client_Item_Swap_Pos_Req
                    {
                        SwapInfo =
                        {
                            new Item_Swap_Info
                            {
                                FrontType = front.Type, IndexFront = front.Index, ObjidFront = front.Item,
                                AfterType = after.Type, IndexAfter = after.Index, ObjidAfter = after.Item,
                            },
                        },
                    });
                    break;
            }
        }

        public string[] Contents() => [.. bags
            .SelectMany(bag => bag.Value.Values.Select(item =>
                $"{bag.Key} {item.Index}: {item.Num} {item.PrefabName}, {item.Useleft} left"))
            .Order()];

        (bag_type Type, int Index, int Item) Any(Random chance)
        {
            var type = new[] { Bag, Bag, Worn, Chest, Chest }[chance.Next(5)];
            int index = chance.Next(-1, 12);
            var bag = bags.GetValueOrDefault(type == Chest ? (ChestNumber, Bag) : (self, type));
            return (type, index, bag?.Values.FirstOrDefault(item => item.Index == index)?.ItemObjid ?? 0);
        }

        void Apply(Server_Update_Bag change)
        {
            foreach (var bag in bags.Where(bag => bag.Key.Owner == change.OwnerObjid).Select(bag => bag.Value))
            {
                bag.Remove(change.DelObj);
                if (bag.TryGetValue(change.Itemobjid, out var item))
                    Common_Item.Descriptor.FindFieldByNumber(change.Key).Accessor.SetValue(item, change.Valint);
            }
            if (change.Additem is { } added)
                bags[(change.OwnerObjid, added.Type)].Add(added.ItemObjid, added);
        }
    }
}
