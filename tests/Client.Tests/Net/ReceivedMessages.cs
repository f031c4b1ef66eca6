/*
 * Collects the messages of a connection so that a test can look at them later, in any order.
 * DealProtocol files the body of a frame under its message id and keeps Bag up to date; the query
 * methods parse the stored bytes when they are called. Await returns at once if such a message
 * came earlier, so a test that needs a new one must call Clear first or use a new object.
 */
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>Remembers all messages that a <see cref="RemotePlayer"/> receives.</summary>
class ReceivedMessages : GProtocol
{
    /// <summary>
    /// A list is created together with its first entry, so a key that exists has at least one
    /// message. Last relies on this.
    /// </summary>
    readonly Dictionary<ServerMessageID, List<byte[]>> received = [];

    /// <summary>The ids of the player's items, by kind.</summary>
    public Dictionary<string, int> Bag { get; } = [];

    public override bool DealProtocol(ProtocolStruct frame)
    {
        var id = (ServerMessageID)frame.protoId;
        byte[] body = frame.Body.ToArray();
        if (!received.TryGetValue(id, out var all))
            received[id] = all = [];
        all.Add(body);
        if (id == ServerMessageID.ServerAllBagNtf)
            AddItems(Server_All_Bag_Ntf.Parser.ParseFrom(body).Info);
        else if (id == ServerMessageID.ServerUpdateBagList)
        {
            var changes = Server_Update_BagList.Parser.ParseFrom(body).Updatelist;
            // Removals come before additions, so an item that is replaced stays in the bag: if axe
            // 5 is deleted and axe 9 added, the entry ends as 9.
            foreach (string removed in Bag.Where(item => changes.Any(change => change.DelObj == item.Value)).Select(static item => item.Key).ToArray())
                Bag.Remove(removed);
            // OfType leaves out the changes that have no added item.
            AddItems(changes.Select(static change => change.Additem).OfType<Common_Item>());
        }
        return true;
    }

    public void Clear(ServerMessageID id) => received.Remove(id);

    public bool Has(ServerMessageID id) => received.ContainsKey(id);

    /// <summary>The received messages with this id, oldest first.</summary>
    public IReadOnlyList<T> All<T>(ServerMessageID id, MessageParser<T> parser) where T : IMessage<T> =>
        received.TryGetValue(id, out var all) ? all.ConvertAll(parser.ParseFrom) : [];

    /// <summary>
    /// Returns null if no such message has arrived.
    /// </summary>
    public T? Last<T>(ServerMessageID id, MessageParser<T> parser) where T : class, IMessage<T> =>
        received.TryGetValue(id, out var all) ? parser.ParseFrom(all[^1]) : null;

    /// <summary>Waits for a message, unless one has arrived already.</summary>
    public T Await<T>(ServerMessageID id, MessageParser<T> parser) where T : class, IMessage<T>
    {
        Headless.Until(() => Has(id), $"{id} received", () => $"only {string.Join(' ', received.Keys)}");
        return Last(id, parser)!;
    }

    void AddItems(IEnumerable<Common_Item> items)
    {
        // Kinds are the keys, so of two items of one kind, the later id remains.
        foreach (var item in items)
            Bag[item.PrefabName] = item.ItemObjid;
    }
}
