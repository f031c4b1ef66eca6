/*
 * Pins down the generated message definitions, so that a change to them can't go unnoticed. The
 * tests read descriptors through Schemas and compare counts, column types and key names with fixed
 * numbers. The last test rebuilds an embedded list of message ids: Entries makes a row for each
 * id, and Connection and Fields fill in its columns after looking up the message with Find. No
 * client or server is involved.
 */
using Google.Protobuf.Reflection;
using Tovrin;

namespace Game.Tests;

public class SchemaTests
{
    /// <summary>
    /// The numbers count the top-level messages, the top-level enums, and the fields including
    /// those of nested messages.
    /// </summary>
    [Theory]
    [InlineData("Head.proto", 1, 0, 4)]
    [InlineData("share.proto", 4, 1, 10)]
    [InlineData("base.proto", 14, 2, 69)]
    [InlineData("tovrin.proto", 889, 42, 2594)]
    [InlineData("game_client.proto", 135, 15, 542)]
    [InlineData("message_define.proto", 0, 2, 0)]
    [InlineData("tools/PallixResource.proto", 680, 0, 3615)]
    [InlineData("client_save_data.proto", 20, 0, 60)]
    [InlineData("notify_game.proto", 49, 3, 196)]
    [InlineData("microService.proto", 48, 3, 181)]
    [InlineData("DataMappingConfig.proto", 2, 0, 7)]
    public void SchemaFile_HasTheExpectedDeclarations(string name, int messages, int enums, int fields)
    {
        FileDescriptor file = Schemas.File(name);

        Assert.Equal(messages, file.MessageTypes.Count);
        Assert.Equal(enums, file.EnumTypes.Count);
        // Schemas.Messages also contains nested messages, which file.MessageTypes leaves out, so
        // the fields cover more messages than the first number counts.
        var own = Schemas.Messages.Where(message => message.File == file);
        Assert.Equal(fields, own.Sum(message => message.Fields.InDeclarationOrder().Count));
    }

    /// <summary>
    /// The rows of the test above add up to 1842 messages, so the other 30 belong to files that
    /// have no row there.
    /// </summary>
    [Fact]
    public void SchemaFiles_ContainAllMessages() => Assert.Equal(1872, Schemas.Files.Sum(file => file.MessageTypes.Count));

    [Fact]
    public void TableColumns_HaveTheExpectedTypes()
    {
        // Repeated fields are left out, among them the lists of rows, so that only single-valued
        // columns are counted.
        var columns = Schemas.File("tools/PallixResource.proto").MessageTypes
            .SelectMany(message => message.Fields.InDeclarationOrder())
            .Where(field => !field.IsRepeated)
            .CountBy(field => field.FieldType)
            .ToDictionary();

        var expected = new Dictionary<FieldType, int>
        {
            [FieldType.Int32] = 1826,
            [FieldType.String] = 1247,
            [FieldType.Float] = 201,
            [FieldType.Int64] = 1,
        };
        // The counts add up to 3275. That is 340 less than the file's 3615 fields, or one for each
        // pair of its 680 messages.
        Assert.Equal(expected, columns);
    }

    /// <summary>Rows without an id are found by their row number.</summary>
    [Fact]
    public void Tables_HaveTheExpectedKeys()
    {
        // Each table has two messages: one for a row, and then one for the list of rows.
        var keys = Schemas.File("tools/PallixResource.proto").MessageTypes
            .Where((_, index) => index % 2 == 0)
            .CountBy(row => row.Fields.InDeclarationOrder().FirstOrDefault(
                field => field.Name is "ID" or "Id" or "id")?.Name.Replace("id", "Id") ?? "number")
            .Select(kind => $"{kind.Key} {kind.Value}");
        // The spelling "id" is counted as "Id", while "ID" stays separate. 250 + 27 + 63 is 340,
        // one key for each pair of messages. Ordinal order puts "ID" before "Id".
        Assert.Equal(["ID 250", "Id 27", "number 63"], keys.Order(StringComparer.Ordinal));
    }

    /// <summary>
    /// Each line of the list must match the schema: the id, the name, the connection and the fields.
    /// </summary>
    [Fact]
    public void MessageIds_MatchTheSchemas()
    {
        using var list = new StreamReader(typeof(SchemaTests).Assembly.GetManifestResourceStream("message-ids.tsv")!);
        // Dropping empty entries removes the one after the final line break. Lines must end with a
        // bare line feed, or the last column would keep a carriage return.
        string[] lines = list.ReadToEnd().Split('\n', StringSplitOptions.RemoveEmptyEntries);
        // The first line holds the headings. Splitting keeps empty columns, so a message without
        // fields still has five.
        string[][] entries = [.. lines.Skip(1).Select(line => line.Split('\t'))];

        // The list is ordered too: client ids come first, then server ids, each by number.
        string[][] expected = [.. Entries("client", "ClientMessageID"), .. Entries("server", "ServerMessageID")];
        Assert.Equal(expected, entries);
        Assert.Equal(270, entries.Count(entry => entry is ["client", "game", ..]));
        Assert.Equal(420, entries.Count(entry => entry is ["server", "game", ..]));
    }

    /// <summary>
    /// An id without a message still gets a row, with the connection "none" and no fields.
    /// </summary>
    static IEnumerable<string[]> Entries(string direction, string ids) =>
        from id in MessageDefineReflection.Descriptor.FindTypeByName<EnumDescriptor>(ids).Values
        orderby id.Number
        select new[] { direction, Connection(id.Name), $"{id.Number}", id.Name, Fields(id.Name) };

    /// <summary>
    /// Returns null when an id has no message of the same name, which both callers turn into a
    /// default.
    /// </summary>
    static MessageDescriptor? Find(string message) =>
        Schemas.Messages.FirstOrDefault(declared => declared.FullName == $"tovrin.{message}");

    /// <summary>Returns the fields, such as "uid items:Common_Item[]". Only fields with messages or enums show their type.</summary>
    static string Fields(string message) => string.Join(' ', Find(message)?.Fields.InDeclarationOrder().Select(Describe) ?? []);

    /// <summary>
    /// The brackets don't depend on the type: a repeated number called "ids" becomes "ids[]".
    /// </summary>
    static string Describe(FieldDescriptor field)
    {
        string type = field.FieldType switch
        {
            FieldType.Message => ":" + field.MessageType.Name,
            FieldType.Enum => ":" + field.EnumType.Name,
            _ => "",
        };
        return field.Name + type + (field.IsRepeated ? "[]" : "");
    }

    /// <summary>
    /// The file that declares a message decides its connection. A missing message has a null name
    /// here and ends in the last case, like messages of other files.
    /// </summary>
    static string Connection(string message) =>
        Find(message)?.File.Name switch
        {
            "tovrin.proto" => "game",
            "game_client.proto" => "lobby",
            "share.proto" => "both",
            _ => "none",
        };
}
