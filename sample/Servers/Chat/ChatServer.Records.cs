namespace Servers;

/// <summary>
/// What was said, in memory and on the disk. Channels are there from the beginning. Of talks between two there are far more: each is read when
/// somebody needs it, and put away when nobody does.
/// </summary>
public partial class ChatServer
{
    static readonly TimeSpan betweenSaves = TimeSpan.FromSeconds(5);

    /// <summary>Milliseconds for which a talk stays that nobody needs.</summary>
    const int Rest = 60_000;

    /// <summary>Held around the other one, by whoever writes down what was said: nobody else waits for the disk.</summary>
    static readonly Lock writing = new();

    readonly RecordFolder<Conversation> files;
    readonly Dictionary<string, Conversation> conversations = [];
    readonly HashSet<Conversation> unsaved = [];

    /// <returns>None when there is no such talk or channel.</returns>
    Conversation? Find(uint type, string name)
    {
        if (!conversations.TryGetValue(name, out var known) && type == 0)
            known = Take(name, Read(name));
        known?.Used = Environment.TickCount64;
        return known;
    }

    Conversation Find(Conversation otherwise)
    {
        if (Find(otherwise.Type, otherwise.Name) is { } known)
            return known;
        otherwise.Used = Environment.TickCount64;
        return conversations[otherwise.Name] = otherwise;
    }

    /// <summary>Those who have written much to somebody keep nobody else waiting while it is read.</summary>
    void ReadNewsFor(string user)
    {
        foreach (string name in files.Names.Where(name => Conversation.MayBeOf(name, user)))
        {
            lock (talk)
            {
                if (conversations.ContainsKey(name))
                    continue;
            }
            if (Read(name) is not { } read || !read.Heard.ContainsKey(user) || !read.NewFor(user).Any())
                continue;
            lock (talk)
                Take(name, read);
        }
    }

    Conversation? Read(string name)
    {
        var read = files.Load(name);
        if (read is { Type: 0 } && read.Heard.Count != 2)
        {
            Console.Error.WriteLine($"\"{name}\" is no talk between two, and passed over");
            return null;
        }
        read?.Kept = read.Last;
        return read;
    }

    /// <summary>Whoever was first has read the same.</summary>
    Conversation? Take(string name, Conversation? read)
    {
        if (read == null || !conversations.TryAdd(name, read))
            return conversations.GetValueOrDefault(name);
        read.Used = Environment.TickCount64;
        return read;
    }

    void PutAway()
    {
        lock (writing)
        {
            lock (talk)
            {
                long before = Environment.TickCount64 - Rest;
                var resting = conversations.Values.Where(known => known.Type == 0 && known.Used < before && !unsaved.Contains(known));
                foreach (var known in resting.ToArray())
                    conversations.Remove(known.Name);
            }
        }
    }

    /// <summary>Writes down what has changed, as soon as whoever has changed it is done.</summary>
    void SaveAtOnce()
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
            Said[] told;
            Writing[] records;
            lock (talk)
            {
                isSaving = false;
                told = [.. said];
                records = [.. from server in Neighbours.Prepend(this) from known in server.unsaved
                    select new Writing(server, known, known.Last, known.IsOver, Describe(known))];
                foreach (var server in Neighbours.Prepend(this))
                    server.unsaved.Clear();
            }
            var written = records.Where(static one => one.Server.TryWrite(one)).ToHashSet();
            lock (talk)
            {
                foreach (var one in records)
                {
                    if (!written.Contains(one))
                    {
                        one.Server.unsaved.Add(one.Known);
                        continue;
                    }
                    one.Known.Kept = one.Last;
                    if (one.Known.IsOver && !one.Server.unsaved.Contains(one.Known))
                        one.Server.conversations.Remove(one.Known.Name);
                }
                foreach (var one in told.Where(static one => one.Lines.TrueForAll(static place => place.Line.Mid <= place.Known.Kept)))
                {
                    said.Remove(one);
                    Tell(one);
                }
            }
        }
    }

    static byte[]? Describe(Conversation known)
    {
        try
        {
            return RecordFolder<Conversation>.Describe(known);
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"What was said in \"{known.Name}\" can't be written down: {e.Message}");
            return null;
        }
    }

    bool TryWrite(Writing one)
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
    sealed record Writing(ChatServer Server, Conversation Known, ulong Last, bool IsOver, byte[]? Record);
}
