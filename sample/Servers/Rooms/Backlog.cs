namespace Servers;

/// <summary>
/// What has changed in the rooms of a realm, and isn't written down yet. What belongs together is written together or not at all, also
/// when the disk has refused it and those whom it concerns have gone on to other rooms meanwhile.
/// </summary>
/// <param name="folder">For the records of rooms.</param>
sealed class Backlog(PlayerBook players, string folder)
{
    readonly RecordFolder<RoomRecord> rooms = new(folder);
    readonly Lock writing = new();

    /// <summary>In the order in which it was so.</summary>
    readonly List<Change> waiting = [];

    /// <param name="record">None: only players have changed.</param>
    public void Add(string room, byte[]? record, RolesAtOnce then)
    {
        lock (waiting)
            waiting.Add(new Change(room, record, then));
    }

    public bool Has(string room)
    {
        lock (waiting)
            return waiting.Exists(change => change.Room == room);
    }

    /// <summary>Whether anything was ever written down of a room.</summary>
    public bool Knows(string room) => rooms.Has(room);

    /// <summary>Writes down what has changed in a room, and all that belongs to it.</summary>
    public void Write(string room)
    {
        if (!Has(room))
            return;
        lock (writing)
        {
            Change[] all;
            lock (waiting)
                all = [.. waiting];
            var concerned = new HashSet<string> { room };
            for (int before = 0; concerned.Count > before;)
            {
                before = concerned.Count;
                concerned.UnionWith(all.Where(change => concerned.Overlaps(change.Concerned)).SelectMany(static change => change.Concerned));
            }
            all = [.. all.Where(change => concerned.Contains(change.Room))];
            players.Write(
                RolesAtOnce.Latest(all.Select(static change => change.Players)),
                [
                    .. all.Where(static change => change.Record != null).GroupBy(static change => change.Room)
                        .Select(own => rooms.Write(own.Key, own.Last().Record!)),
                ]);
            lock (waiting)
                waiting.RemoveAll(all.Contains);
        }
    }

    sealed class Change(string room, byte[]? record, RolesAtOnce players)
    {
        public string Room => room;

        public byte[]? Record => record;

        public RolesAtOnce Players => players;

        /// <summary>The room, and the accounts of its players; no room is called like these.</summary>
        public string[] Concerned { get; } = [room, .. players.Roles.Select(static role => "/" + role.Of.Account)];
    }
}
