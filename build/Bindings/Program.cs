using Bindings;

if (args is not [var ids, var target])
{
    Console.Error.WriteLine("Bindings IDS TARGET: writes a handler family for each connection of a list of ids to a folder");
    return 1;
}

MessageId[] messages = [.. File.ReadLines(ids).Skip(1).Select(MessageId.Parse)];
Directory.CreateDirectory(target);
Write("game", "GTovrinBase", "the game server's messages");
Write("lobby", "GGameClientBase", "the lobby's messages");
Write("both", "GShareBase", "the messages that both connections carry");
return 0;

void Write(string connection, string name, string subject)
{
    var family = new HandlerFamily(name, subject, [.. messages.Where(message => message.Connection == connection)]);
    File.WriteAllText(Path.Combine(target, name + ".g.cs"), family.Source());
}
