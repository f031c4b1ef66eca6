using Bindings;
using PallixResource;

if (args is not [var ids, var target])
{
    Console.Error.WriteLine("""
        Usage: Bindings IDS TARGET
        Generates C# files in the folder TARGET: the message handlers of each connection, from the list of message ids IDS, and
        the lookups and getters of all config tables.
        """);
    return 1;
}

MessageId[] messages = [.. File.ReadLines(ids).Skip(1).Select(MessageId.Parse)];
Directory.CreateDirectory(target);
WriteFamily("game", "GTovrinBase", "the game server's messages");
WriteFamily("lobby", "GGameClientBase", "the lobby's messages");
WriteFamily("both", "GShareBase", "the messages that both connections carry");

var tables = new TableFacade(Table.FindAll(PallixResourceReflection.Descriptor));
Write("DBManager", tables.Getters());
Write("TableLookups", tables.Lookups());
Write("TableRegistration", tables.Registration());
return 0;

void WriteFamily(string connection, string name, string subject) =>
    Write(name, new HandlerFamily(name, subject, [.. messages.Where(message => message.Connection == connection)]).Source());

void Write(string name, string source) => File.WriteAllText(Path.Combine(target, name + ".g.cs"), source);
