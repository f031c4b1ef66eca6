namespace Servers;

/// <summary>
/// What was said, in memory and in the database. Channels are loaded at the start. Of talks between two there are far more: each is loaded
/// when somebody needs it, and put away when nobody does.
/// </summary>
public partial class ChatServer
{
    /// <summary>Milliseconds for which a talk stays in memory that nobody needs.</summary>
    const int IdleTime = 60_000;

    readonly Database database;
    readonly Records<Conversation> records;
    readonly Dictionary<string, Conversation> conversations = [];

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
        foreach (string name in records.Keys.Where(name => Conversation.MayBeOf(name, user)))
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
        var read = records.Load(name);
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

    /// <summary>What can't be saved stays: nobody may hear it before.</summary>
    void UnloadIdle()
    {
        if (database.IsRefusing)
            return;
        long before = Environment.TickCount64 - IdleTime;
        foreach (var known in conversations.Values.Where(known => known.Type == 0 && known.LastUsed < before).ToArray())
            conversations.Remove(known.Name);
    }

    /// <summary>Nothing is kept of a channel without members.</summary>
    void Save(Conversation known)
    {
        if (!known.IsOver)
        {
            records.Save(known.Name, known);
            return;
        }
        conversations.Remove(known.Name);
        records.Remove(known.Name);
    }

    /// <summary>All realms talk with each other: only one thread at a time does anything here.</summary>
    void Run(Action work) => database.Run(() =>
    {
        lock (gate)
            work();
    });
}
