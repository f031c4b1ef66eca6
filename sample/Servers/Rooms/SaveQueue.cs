namespace Servers;

/// <summary>
/// Changes to the rooms and players of a realm that aren't on disk yet. Changes that belong together are written together or not at all,
/// even if the disk was full for a while and the players have moved on to other rooms.
/// </summary>
/// <param name="folder">Folder of the room records.</param>
sealed class SaveQueue(CharacterStore players, string folder)
{
    readonly RecordFolder<RoomRecord> rooms = new(folder);
    readonly Lock writing = new();

    /// <summary>Oldest first.</summary>
    readonly List<Change> waiting = [];

    /// <param name="record">Null if only players have changed.</param>
    public void Add(string room, byte[]? record, CharacterSnapshots then)
    {
        lock (waiting)
            waiting.Add(new Change(room, record, then));
    }

    public bool HasChangesOf(string room)
    {
        lock (waiting)
            return waiting.Exists(change => change.Room == room);
    }

    /// <summary>Whether the room was ever saved.</summary>
    public bool HasRecordOf(string room) => rooms.Has(room);

    /// <summary>Writes a room's changes, and all other changes that share a room or an account with them.</summary>
    public void Write(string room)
    {
        if (!HasChangesOf(room))
            return;
        lock (writing)
        {
            Change[] all;
            lock (waiting)
                all = [.. waiting];
            var affected = new HashSet<string> { room };
            for (int before = 0; affected.Count > before;)
            {
                before = affected.Count;
                affected.UnionWith(all.Where(change => affected.Overlaps(change.Affected)).SelectMany(static change => change.Affected));
            }
            all = [.. all.Where(change => affected.Contains(change.Room))];
            players.Write(
                CharacterSnapshots.Latest(all.Select(static change => change.Players)),
                [
                    .. all.Where(static change => change.Record != null).GroupBy(static change => change.Room)
                        .Select(own => rooms.Write(own.Key, own.Last().Record!)),
                ]);
            lock (waiting)
                waiting.RemoveAll(all.Contains);
        }
    }

    sealed class Change(string room, byte[]? record, CharacterSnapshots players)
    {
        public string Room => room;

        public byte[]? Record => record;

        public CharacterSnapshots Players => players;

        /// <summary>The room and the accounts of its players. Accounts begin with a slash, which no room name does.</summary>
        public string[] Affected { get; } = [room, .. players.Roles.Select(static role => "/" + role.Of.Account)];
    }
}
