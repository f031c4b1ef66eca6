/*
 * Tests the Lua modules rapidjson and pb by running short scripts in a LuaEnv and comparing what
 * comes back with C# values. xUnit builds a new instance for each test case, so the globals that
 * one case sets are gone in the next. The constructor adds both modules and stores them in the
 * globals json and pb, which the scripts rely on. Most cases go through Evaluate, while longer
 * scripts use Lua's assert, whose error leaves env.Run as an exception and fails the test.
 */
using Engine.Scripting;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;
using ProtobufType = Google.Protobuf.WellKnownTypes.Type;

namespace Engine.Tests.Scripting;

/// <summary>
/// Classes in the same xUnit collection don't run in parallel with each other.
/// </summary>
[Collection(nameof(EngineThread))]
public sealed class ModuleTests : IDisposable
{
    readonly LuaEnv env = new(new ExportedTypes());

    public ModuleTests()
    {
        JsonModule.AddTo(env);
        // The three descriptors declare the message types used below: the wrappers such as
        // Int32Value, then Type and Field, then DescriptorProto and SourceCodeInfo.
        ProtobufModule.AddTo(env, [WrappersReflection.Descriptor, TypeReflection.Descriptor, DescriptorReflection.Descriptor]);
        // Without "local", json and pb become globals and are still there in later calls of Run.
        // The modules must be added before require can find them.
        env.Run("json = require 'rapidjson' pb = require 'pb'");
    }

    public void Dispose() => env.Dispose();

    /// <summary>
    /// Only the first result is kept, so a failed decode gives null and a pcall gives just its
    /// success flag.
    /// </summary>
    object? Evaluate(string expression) => env.Run("return " + expression)[0];

    /// <summary>
    /// The text must survive exactly, so an empty list and an empty object have to stay distinct in
    /// Lua. The id is 2^53 + 1, which a double would round to 9007199254740992.
    /// </summary>
    [Theory]
    [InlineData("[]")]
    [InlineData("{}")]
    [InlineData("[1,2.5,\"é\\n\\\"\",true,null,[],{}]")]
    [InlineData("{\"id\":9007199254740993}")]
    [InlineData("{\"deep\":{\"list\":[{\"a\":-1}]}}")]
    [InlineData("\"alone\"")]
    public void DecodedJson_IsEncodedUnchanged(string text)
    {
        env.Globals["text"] = text;
        Assert.Equal(text, Evaluate("json.encode(json.decode(text))"));
    }

    /// <summary>
    /// A table with a gap, such as keys 1 and 3, becomes an object with text keys. 2^64 - 1 wraps
    /// to -1 in Lua's signed 64-bit integers. Invalid text makes decode return nil and a message,
    /// whereas encode raises an error for a function, NaN or a table that contains itself. The last
    /// case has length 3 only if 2 stays an integer, as "[2.0]" would be longer.
    /// </summary>
    [Theory]
    [InlineData("json.encode({})", "{}")]
    [InlineData("json.encode(json.array())", "[]")]
    [InlineData("json.encode({ 'a', [3] = 'b' })", "{\"1\":\"a\",\"3\":\"b\"}")]
    [InlineData("json.decode('{\"a\":null}').a == json.null", true)]
    [InlineData("json.decode('[18446744073709551615]')[1]", -1L)]
    [InlineData("json.decode('{\"a\":')", null)]
    [InlineData("json.decode('1 2')", null)]
    [InlineData("type(select(2, json.decode('')))", "string")]
    [InlineData("pcall(json.encode, print)", false)]
    [InlineData("pcall(json.encode, 0/0)", false)]
    [InlineData("(function() local t = {} t[1] = t return (pcall(json.encode, t)) end)()", false)]
    [InlineData("#json.encode(json.decode('[2]'))", 3L)]
    public void JsonExpression_HasTheExpectedValue(string expression, object? expected) => Assert.Equal(expected, Evaluate(expression));

    /// <summary>
    /// Pairs a message with the Lua table that stands for it. Unsigned 64-bit values appear as
    /// signed ones, so ulong.MaxValue is -1, while uint.MaxValue fits and stays positive.
    /// </summary>
    public static TheoryData<IMessage, string> Messages => new()
    {
        { new DoubleValue { Value = 1.5 }, "{ value = 1.5 }" },
        { new FloatValue { Value = 2.5f }, "{ value = 2.5 }" },
        { new Int64Value { Value = -9007199254740993 }, "{ value = -9007199254740993 }" },
        { new UInt64Value { Value = ulong.MaxValue }, "{ value = -1 }" },
        { new UInt32Value { Value = uint.MaxValue }, "{ value = 4294967295 }" },
        { new BoolValue { Value = true }, "{ value = true }" },
        { new BytesValue { Value = ByteString.CopyFrom(0, 255) }, "{ value = '\\0\\255' }" },
        { new SourceCodeInfo.Types.Location { Path = { 1, -2, 300 } }, "{ path = { 1, -2, 300 } }" },
        {
            new ProtobufType { Name = "é", Fields = { new Field { Kind = Field.Types.Kind.TypeBool }, new Field() } },
            "{ name = 'é', fields = { { kind = 8 }, {} } }"
        },
    };

    [Theory]
    [MemberData(nameof(Messages))]
    public void Message_IsConvertedToATableAndBack(IMessage message, string table)
    {
        env.Globals["name"] = message.Descriptor.FullName;
        env.Globals["bytes"] = message.ToByteArray();
        // The table is pasted into the script as source code, and name is read from the globals
        // when encode is called.
        env.Run($"function encode() return pb.encode(name, {table}) end");
        Assert.Equal(message.ToByteArray(), env.Globals.Get<Func<byte[]>>("encode")!());

        // Only the wanted keys are compared, so default values that decode adds, for example to
        // the empty second field, don't matter. With two dollar signs, single braces belong to Lua
        // and double ones insert C# values.
        env.Run($$"""
            local function check(wanted, found, path)
              if type(wanted) ~= 'table' then assert(wanted == found, path) return end
              for k, v in pairs(wanted) do check(v, found[k], path .. '.' .. k) end
            end
            check({{table}}, pb.decode(name, bytes), name)
            """);
    }

    /// <summary>
    /// Lua's escapes are decimal, and a key byte is the field number times 8 plus the wire type. So
    /// 16 5 is field 2 with the number 5, which is skipped, and 8 7 is field 1 with 7. In the next
    /// case 10 announces bytes for field 1, which don't fit a number, so value keeps its default 0.
    /// A length of 9 with one byte left makes decode return nil and a message.
    /// </summary>
    [Theory]
    [InlineData("pb.decode('Type', '').name", "")]
    [InlineData("#pb.decode('Type', '').fields", 0L)]
    [InlineData("pb.decode('Type', '').source_context", null)]
    [InlineData("pb.decode('Int32Value', '\\16\\5\\8\\7').value", 7L)] // an unknown field before the known one
    [InlineData("pb.decode('Int32Value', '\\10\\1a').value", 0L)] // a string instead of a number
    [InlineData("pb.decode('Type', '\\10\\9a')", null)]
    [InlineData("type(select(2, pb.decode('Type', '\\10\\9a')))", "string")]
    [InlineData("tostring(select(2, pcall(pb.encode, 'Type', { nam = 1 }))):match('Type has no field .nam.') ~= nil", true)]
    [InlineData("pcall(pb.encode, 'Nothing', {})", false)]
    [InlineData("(function() local m = {} m.nested_type = { m } return (pcall(pb.encode, 'DescriptorProto', m)) end)()", false)]
    public void ProtobufExpression_HasTheExpectedValue(string expression, object? expected) =>
        Assert.Equal(expected, Evaluate(expression));

    /// <summary>
    /// The first two schemas must be loaded before the third, which imports them;
    /// "folder/part.proto" is found although it was loaded as 'part.proto'. A map is written and
    /// read as a list of key and value pairs. The wrong schemas are cut off, use an unknown type,
    /// lack a field number or import something that was never loaded, and pb.load must raise an
    /// error for each.
    /// </summary>
    [Fact]
    public void MessagesOfLoadedSchemas_AreReadAndWritten() => env.Run("""
        pb.load([[
          syntax = "proto3"; package extra;
          enum Kind { NONE = 0; NEW = 5 [deprecated = true]; }
        ]], 'kind.proto')
        pb.load([[
          syntax = "proto3"; package extra; // a comment; message Nothing {}
          message Part { sint32 size = 1; fixed64 id = 2; }
          service Parts { rpc Ask(Part) returns (Part) {} }
        ]], 'part.proto')
        pb.load [[
          syntax = "proto3";
          import "folder/part.proto";
          import "kind.proto";
          option java_package = "extra";
          message Whole {
            reserved 9, 10 to 12;
            extra.Kind kind = 1;
            repeated extra.Part parts = 2;
            map<string, int32> counts = 3;
            oneof one { bool yes = 4; string text = 5; }
            message Inner { repeated sfixed32 numbers = 1 [packed = false]; }
            Inner inner = 6;
          }
        ]]
        local bytes = pb.encode('Whole', {
          kind = 5, parts = { { size = -3, id = 7 } }, counts = { { key = 'a', value = 1 } }, text = 'b', inner = { numbers = { -1, 2 } },
        })
        local whole = pb.decode('Whole', bytes)
        assert(whole.kind == 5 and whole.parts[1].size == -3 and whole.parts[1].id == 7)
        assert(whole.counts[1].key == 'a' and whole.text == 'b' and whole.inner.numbers[2] == 2)

        for _, wrong in ipairs { 'message', 'message A { B b = 1; }', 'message A { int32 a = x; }', 'import "missing.proto";' } do
          assert(not pcall(pb.load, wrong))
        end
        """);
}
