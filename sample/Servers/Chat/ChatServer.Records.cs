namespace Servers;

/// <summary>
/// What was said, in memory and on the disk. Channels are there from the beginning. Of talks between two there are far more: each is read when
/// somebody needs it, and put away when nobody does.
/// </summary>
public partial class ChatServer
{
    static readonly TimeSpan betweenSaves = TimeSpan.FromSeconds(5);

    /// <summary>Milliseconds for which a talk stays that nobody needs.</summary>
    const int IdleTime = 60_000;

    /// <summary>Held around the other one, by whoever writes down what was said: nobody else waits for the disk.</summary>
    static readonly Lock writing = new();

    readonly RecordFolder<Conversation> files;
    readonly Dictionary<string, Conversation> conversations = [];
    readonly HashSet<Conversation> unsaved = [];

    /// <returns>None when there is no such talk or channel.</returns>
    Conversation? Find(uint type, string name)
    {
        if (!conversations.TryGetValue(name, out var known) && type == 0)
            known = Register(name, Load(name));
        known?.LastUsed = Environment.TickCount64;
        return known;
    }

    Conversation Find(Conversation otherwise)
    {
        if (Find(otherwise.Type, otherwise.Name) is { } known)
            return known;
        otherwise.LastUsed = Environment.TickCount64;
        return conversations[otherwise.Name] = otherwise;
    }

    /// <summary>Those who have written much to somebody keep nobody else waiting while it is read.</summary>
    void LoadUnreadFor(string user)
    {
        foreach (string name in files.Names.Where(name => Conversation.MayBeOf(name, user)))
        {
            lock (gate)
            {
                if (conversations.ContainsKey(name))
                    continue;
            }
            if (Load(name) is not { } read || !read.Heard.ContainsKey(user) || !read.UnreadBy(user).Any())
                continue;
            lock (gate)
                Register(name, read);
        }
    }

    Conversation? Load(string name)
    {
        var read = files.Load(name);
        if (read is { Type: 0 } && read.Heard.Count != 2)
        {
            Console.Error.WriteLine($"\"{name}\" is no talk between two, and passed over");
            return null;
        }
        read?.LastSaved = read.LastLine;
        return read;
    }

    /// <summary>Whoever was first has read the same.</summary>
    Conversation? Register(string name, Conversation? read)
    {
        if (read == null || !conversations.TryAdd(name, read))
            return conversations.GetValueOrDefault(name);
        read.LastUsed = Environment.TickCount64;
        return read;
    }

    void UnloadIdle()
    {
        lock (writing)
        {
            lock (gate)
            {
                long before = Environment.TickCount64 - IdleTime;
                var resting = conversations.Values.Where(known => known.Type == 0 && known.LastUsed < before && !unsaved.Contains(known));
                foreach (var known in resting.ToArray())
                    conversations.Remove(known.Name);
            }
        }
    }

    /// <summary>Writes down what has changed, as soon as whoever has changed it is done.</summary>
    void SaveSoon()
    {
        if (isSaving)
            return;
        isSaving = true;
        Task.Run(Save);
    }

    /// <summary>What can't be written now is tried again the next time, and keeps nothing else from being written.</summary>
    void Save()
    {
        lock (writing)
        {
            PendingLine[] pending;
            ConversationSnapshot[] records;
            lock (gate)
            {
                isSaving = false;
                pending = [.. pendingLines];
                records = [.. from server in OtherRealms.Prepend(this) from known in server.unsaved
                    select new ConversationSnapshot(server, known, known.LastLine, known.IsOver, Describe(known))];
                foreach (var server in OtherRealms.Prepend(this))
                    server.unsaved.Clear();
            }
            var written = records.Where(static one => one.Server.TryWrite(one)).ToHashSet();
            lock (gate)
            {
                foreach (var one in records)
                {
                    if (!written.Contains(one))
                    {
                        one.Server.unsaved.Add(one.Known);
                        continue;
                    }
                    one.Known.LastSaved = one.Last;
                    if (one.Known.IsOver && !one.Server.unsaved.Contains(one.Known))
                        one.Server.conversations.Remove(one.Known.Name);
                }
                foreach (var one in pending.Where(static one => one.Lines.TrueForAll(static place => place.Line.Mid <= place.Known.LastSaved)))
                {
                    pendingLines.Remove(one);
                    Send(one);
                }
            }
        }
    }

    static byte[]? Describe(Conversation known)
    {
        try
        {
            return RecordFolder<Conversation>.Serialize(known);
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"What was said in \"{known.Name}\" can't be written down: {e.Message}");
            return null;
        }
    }

    bool TryWrite(ConversationSnapshot one)
    {
        string name = one.Known.Name;
        try
        {
            if (one.IsOver)
                files.Remove(name);
            else if (one.Record != null)
                AtomicFiles.Replace([files.Write(name, one.Record)]);
            return one.IsOver || one.Record != null;
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"What was said in \"{name}\" can't be kept: {e.Message}");
            return false;
        }
    }

    /// <summary>A conversation as it was when it began to be written.</summary>
    sealed record ConversationSnapshot(ChatServer Server, Conversation Known, ulong Last, bool IsOver, byte[]? Record);
}
