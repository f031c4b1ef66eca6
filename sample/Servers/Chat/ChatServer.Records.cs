namespace Servers;

/// <summary>Saves and loads conversations: channels at the start, private ones when they are first needed.</summary>
public partial class ChatServer
{
    readonly Database database;
    readonly Records<Conversation> records;
    readonly Dictionary<string, Conversation> conversations = [];

    /// <returns>Null if there is no such conversation.</returns>
    Conversation? Find(uint type, string name) => conversations.GetValueOrDefault(name) ?? (type == 0 ? Load(name) : null);

    /// <returns>The same conversation if there already is one.</returns>
    Conversation FindOrAdd(Conversation started) =>
        Find(started.Type, started.Name) ?? (conversations[started.Name] = started);

    Conversation? Load(string name)
    {
        if (records.Load(name) is not { } loaded)
            return null;
        loaded.LastSaved = loaded.LastLine;
        return conversations[name] = loaded;
    }

    /// <summary>A channel without members is deleted.</summary>
    void Save(Conversation conversation)
    {
        if (!conversation.IsOver)
        {
            records.Save(conversation.Name, conversation);
            return;
        }
        conversations.Remove(conversation.Name);
        records.Remove(conversation.Name);
    }
}
