/*
 * Copies protoc's C# code with parsers that take messages from pools, and generates the code which
 * that needs. The first loop writes a .pooled.g.cs file for each schema set and counts its
 * messages. The second copies the C# files line by line and counts the parsers it changes. Each
 * file has its own output, so the loops can run in parallel and share just the two counters. If
 * these differ at the end, the files are still there, but the exit code is 1.
 */
using System.Text.RegularExpressions;
using Google.Protobuf.Reflection;
using Pooling;

if (args is not [var source, var target])
{
    Console.Error.WriteLine("""
        Usage: Pooling SOURCE TARGET
        Copies protoc's C# files from one folder to another, changed so that parsers take messages from pools. Adds the pooling
        code for all messages in the schemas (*.pb) of SOURCE.
        """);
    return 1;
}

Directory.CreateDirectory(target);
int messages = 0;
int parsers = 0;
Parallel.ForEach(Directory.GetFiles(source, "*.pb"), file =>
{
    using var output = File.CreateText(Path.Combine(target, Path.GetFileNameWithoutExtension(file) + ".pooled.g.cs"));
    foreach (var schema in FileDescriptorSet.Parser.ParseFrom(File.ReadAllBytes(file)).File)
    {
        new PooledClasses(output).Write(schema);
        Interlocked.Add(ref messages, Count(schema.MessageType));
    }
});
Parallel.ForEach(Directory.GetFiles(source, "*.cs"), file =>
{
    using var output = File.CreateText(Path.Combine(target, Path.GetFileName(file)));
    foreach (string line in File.ReadLines(file))
    {
        if (GeneratedCodeMark().IsMatch(line))
            continue; // These attributes aren't needed, and make up a fifth of the code.
        // Turns "(() => new Foo());" at the end of a line into "(s_Pool.Get);".
        string pooled = NewMessage().Replace(line, "s_Pool.Get");
        if (pooled != line)
            Interlocked.Increment(ref parsers);
        output.WriteLine(pooled);
    }
});
// A difference shows that some parser wasn't recognized, for example because protoc writes it in
// another way, and would still create messages itself.
if (messages == parsers)
    return 0;
Console.Error.WriteLine($"Pooling: error: found {messages} messages, but {parsers} parsers that can use a pool");
return 1;

// A message with two nested ones, of which one has another inside, counts as 1 + 2 + 1 = 4.
static int Count(IEnumerable<DescriptorProto> messages) => messages.Sum(message => 1 + Count(message.NestedType));

static partial class Program
{
    [GeneratedRegex(@"^\s*\[global::System\.(Diagnostics\.DebuggerNonUserCode|CodeDom\.Compiler\.GeneratedCode)")]
    private static partial Regex GeneratedCodeMark();

    /// <summary>Matches the factory of a parser.</summary>
    [GeneratedRegex(@"\(\) => new \S+\(\)(?=\);$)")]
    private static partial Regex NewMessage();
}
