/*
 * Parses a protobuf schema into a FileDescriptorProto, from which descriptors can be built. A
 * regex splits the text into words without comments, and the methods share one position in that
 * list. Read handles the top level and calls ReadMessage and ReadEnum, which consume their
 * statements word by word through Next. Since the position only moves forward, an instance can
 * read its text just once. Syntax errors surface as FormatException from Expect, Next or the
 * number parser.
 */
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Google.Protobuf.Reflection;
using Label = Google.Protobuf.Reflection.FieldDescriptorProto.Types.Label;

namespace Engine.Scripting;

/// <summary>
/// Reads the text of a .proto file. Ignores services and options, which don't affect the bytes of messages.
/// </summary>
sealed partial class ProtoText(string text)
{
    /// <summary>
    /// The text int32 id = 1; becomes the five words int32, id, =, 1 and ;.
    /// </summary>
    readonly string[] words =
        [.. Word().Matches(text).Select(word => word.Value).Where(word => !word.StartsWith("//") && !word.StartsWith("/*"))];
    int next;

    /// <exception cref="FormatException">The text isn't a valid schema.</exception>
    public FileDescriptorProto Read(string name)
    {
        var file = new FileDescriptorProto { Name = name };
        while (next < words.Length)
        {
            switch (Next())
            {
                case "syntax":
                    Expect("=");
                    file.Syntax = Unquote(Next());
                    break;
                case "package": file.Package = Next(); break;
                case "import": file.Dependency.Add(Unquote(Next() is var word and not ("public" or "weak") ? word : Next())); break;
                case "message": file.MessageType.Add(ReadMessage()); break;
                case "enum": file.EnumType.Add(ReadEnum()); break;
                // The cases for syntax, package and import leave their semicolon unread, so it
                // ends up here.
                case ";": break;
                default: Skip(); break;
            }
        }
        return file;
    }

    DescriptorProto ReadMessage()
    {
        // Nested messages recurse. This throws an exception that can be caught, whereas a stack
        // overflow would end the process.
        RuntimeHelpers.EnsureSufficientExecutionStack();
        var message = new DescriptorProto { Name = Next() };
        Expect("{");
        ReadFields(message);
        return message;
    }

    /// <summary>Reads up to the closing brace.</summary>
    void ReadFields(DescriptorProto message)
    {
        for (string word = Next(); word != "}"; word = Next())
        {
            switch (word)
            {
                case "message": message.NestedType.Add(ReadMessage()); break;
                case "enum": message.EnumType.Add(ReadEnum()); break;
                case "oneof":
                    // Drops the name of the oneof. Its fields join the message itself as ordinary
                    // optional ones, since the bytes of a message don't show which fields form a
                    // oneof.
                    Next();
                    Expect("{");
                    ReadFields(message);
                    break;
                case "option" or "reserved" or "extensions": Skip(); break;
                case ";": break;
                case "map": message.Field.Add(ReadMap(message)); break;
                case "repeated": message.Field.Add(ReadField(Next(), Label.Repeated)); break;
                default: message.Field.Add(ReadField(word is "optional" or "required" ? Next() : word, Label.Optional)); break;
            }
        }
    }

    FieldDescriptorProto ReadField(string type, Label label)
    {
        var field = Field(type, Next(), label);
        Expect("=");
        field.Number = ReadNumber();
        Skip();
        return field;
    }

    /// <summary>In the bytes, a map is a list of messages with a key and a value.</summary>
    FieldDescriptorProto ReadMap(DescriptorProto message)
    {
        var entry = new DescriptorProto();
        Expect("<");
        entry.Field.Add(Field(Next(), "key", Label.Optional, number: 1));
        Expect(",");
        entry.Field.Add(Field(Next(), "value", Label.Optional, number: 2));
        Expect(">");
        // Peeks at the field's name without consuming it, because ReadField reads it next. A map
        // called scores with number 3 gives a nested message scores_entry and a repeated field
        // scores of that type.
        entry.Name = $"{words[next]}_entry";
        message.NestedType.Add(entry);
        return ReadField(entry.Name, Label.Repeated);
    }

    static FieldDescriptorProto Field(string type, string name, Label label, int number = 0)
    {
        var field = new FieldDescriptorProto { Name = name, Label = label, Number = number };
        // Requiring a lower-case letter keeps a message called String from being taken for the
        // built-in type. For other names the type stays unset, as the word alone doesn't tell a
        // message from an enum.
        if (char.IsAsciiLetterLower(type[0]) && Enum.TryParse(type, ignoreCase: true, out FieldDescriptorProto.Types.Type plain))
            field.Type = plain;
        else
            field.TypeName = type;
        return field;
    }

    EnumDescriptorProto ReadEnum()
    {
        var values = new EnumDescriptorProto { Name = Next() };
        Expect("{");
        for (string word = Next(); word != "}"; word = Next())
        {
            if (word == ";")
                continue;
            if (word is not ("option" or "reserved"))
            {
                Expect("=");
                values.Value.Add(new EnumValueDescriptorProto { Name = word, Number = ReadNumber() });
            }
            Skip();
        }
        return values;
    }

    int ReadNumber() => int.Parse(Next(), CultureInfo.InvariantCulture);

    /// <summary>Skips the rest of a statement, which ends with a semicolon or a block.</summary>
    void Skip()
    {
        // Semicolons and braces inside a block or brackets don't end the statement. So a service
        // ends at its own closing brace, not at the semicolon of its first method.
        int depth = 0;
        string word;
        do
        {
            word = Next();
            depth += word is "{" or "[" ? 1 : word is "}" or "]" ? -1 : 0;
        }
        while (depth > 0 || word is not (";" or "}"));
    }

    void Expect(string word)
    {
        if (Next() is var found && found != word)
            throw new FormatException($"the schema has '{found}' where '{word}' should be");
    }

    static string Unquote(string word) => word.Trim('"', '\'');

    string Next() => next < words.Length ? words[next++] : throw new FormatException("the schema ends too early");

    /// <summary>
    /// The order of the alternatives matters: quoted texts are matched whole, so slashes inside
    /// them don't start a comment. Dotted names and signed numbers stay one word.
    /// </summary>
    [GeneratedRegex(@"//.*|/\*[\s\S]*?\*/|""[^""]*""|'[^']*'|[\w.+-]+|\S")]
    private static partial Regex Word();
}
