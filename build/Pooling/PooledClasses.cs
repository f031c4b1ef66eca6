using System.Text.RegularExpressions;

namespace Pooling;

/// <summary>Copies a C# file made by protoc and gives each message class its pool and its <c>Clear</c>.</summary>
sealed partial class PooledClasses(TextWriter output)
{
    readonly List<string> clear = [];
    int classes;
    int parsers;

    public void Write(TextReader input)
    {
        while (input.ReadLine() is { } line)
            WriteLine(line);
        if (classes != parsers)
            throw new InvalidDataException($"{classes} classes with {parsers} parsers: protoc's output has changed");
    }

    void WriteLine(string line)
    {
        if (Attribute().IsMatch(line))
            return; // a fifth of the text, and of no use here
        if (ClassHead().Match(line) is { Success: true } head)
        {
            classes++;
            clear.Clear();
            string name = head.Groups["name"].Value;
            line = $"{head.Groups["start"]} : global::Protocol.Pooled<{name}>, pb::IMessage<{name}>";
        }
        else if (ParserFactory().IsMatch(line))
        {
            parsers++;
            line = ParserFactory().Replace(line, "s_Pool.Get");
        }
        else if (Field().Match(line) is { Success: true } field)
        {
            clear.Add(Reset(field));
        }
        else if (line.Contains("public override bool Equals(object other)"))
        {
            WriteClear();
        }
        output.WriteLine(line);
    }

    /// <summary>The statement that gives a field the value it has in a new message.</summary>
    static string Reset(Match field)
    {
        string name = field.Groups["name"].Value;
        if (field.Groups["list"].Success)
            return $"{name}.Clear();";
        string value = field.Groups["value"] is { Success: true } start ? start.Value : "default";
        return $"{name} = {value};";
    }

    void WriteClear()
    {
        output.WriteLine("    public override void Clear() {");
        foreach (string statement in clear)
            output.WriteLine($"      {statement}");
        output.WriteLine("      OnClear();");
        output.WriteLine("    }");
        output.WriteLine();
        output.WriteLine("    partial void OnClear();"); // for what a class has beside its fields
        output.WriteLine();
    }

    [GeneratedRegex(@"^\s*\[global::System\.(Diagnostics\.DebuggerNonUserCode|CodeDom\.Compiler\.GeneratedCode)")]
    private static partial Regex Attribute();

    [GeneratedRegex(@"^(?<start>\s*public sealed partial class (?<name>\S+)) : pb::IMessage<\k<name>>")]
    private static partial Regex ClassHead();

    [GeneratedRegex(@"\(\) => new \S+\(\)(?=\);$)")]
    private static partial Regex ParserFactory();

    [GeneratedRegex(@"^\s*private (?<list>readonly )?(?!static)\S+ (?<name>\w+_|_unknownFields)( = (?<value>.+))?;$")]
    private static partial Regex Field();
}
