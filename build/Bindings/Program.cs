/*
 * Generates the C# files for protocol messages and config tables from a list of message ids and
 * the compiled schema of the tables. Each file is built as a string and replaces the one of the
 * same name in the target folder. The exit code is 1 if the arguments are wrong.
 */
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

// The first line holds no message and is skipped. The array keeps the result, as the list is
// filtered once per connection.
MessageId[] messages = [.. File.ReadLines(ids).Skip(1).Select(MessageId.Parse)];
Directory.CreateDirectory(target);
WriteProtocolClass("game", "GTovrinBase", "the game server's messages");
WriteProtocolClass("lobby", "GGameClientBase", "the lobby's messages");
WriteProtocolClass("both", "GShareBase", "the messages that both connections carry");

var tables = new TableCode(Table.FindAll(PallixResourceReflection.Descriptor));
Write("DBManager", tables.Getters());
Write("TableLookups", tables.Lookups());
Write("TableRegistration", tables.Registration());
return 0;

// Messages with another connection, such as "none", end up in no class.
void WriteProtocolClass(string connection, string name, string subject) =>
    Write(name, new ProtocolClass(name, subject, [.. messages.Where(message => message.Connection == connection)]).Source());

void Write(string name, string source) => File.WriteAllText(Path.Combine(target, name + ".g.cs"), source);
