/*
 * Compares string functions such as find, match, gsub and gmatch with the results known from Lua's
 * own library. Each case runs one expression in a new environment and joins all its results with
 * spaces, so the number of results is checked too. Errors are compared by their message.
 */
using Engine.Scripting;

namespace Engine.Tests.Scripting;

/// <summary>The replacements for Lua's string functions.</summary>
[Collection(nameof(EngineThread))]
public sealed class TextSearchTests : IDisposable
{
    readonly LuaEnv env = new(new ExportedTypes());

    public void Dispose() => env.Dispose();

    /// <summary>
    /// Positions count from 1 and include the end, so an empty match at 1 is "1 0". A negative
    /// start counts from the end: -2 in 'hello' is position 4. The last result of gsub is the
    /// number of matches, which includes those left unchanged because the table has no entry or the
    /// function returned false. An anchored pattern is replaced at most once.
    /// </summary>
    [Theory]
    [InlineData("('hello world'):find('o w')", "5 7")]
    [InlineData("('hello'):find('l', -2)", "4 4")]
    [InlineData("('hello'):find('l', 9)", "nil")]
    [InlineData("('a.b'):find('.', 2, true)", "2 2")]
    [InlineData("('a+b'):find('')", "1 0")]
    [InlineData("('a+b'):find('', 4)", "4 3")]
    [InlineData("('a+b'):find('', 5)", "nil")]
    [InlineData("('key = value'):match('^(%w+)%s*=%s*(%w+)$')", "key value")]
    [InlineData("('  trimmed  '):match('^%s*(.-)%s*$')", "trimmed")]
    [InlineData("('x[[y]]z'):match('%[%[(.-)%]%]')", "y")]
    [InlineData("('f(a(b)c)d'):match('%b()')", "(a(b)c)")]
    [InlineData("('THE (quick) fox'):find('%f[%a]%a+%f[%A]', 5)", "6 10")]
    [InlineData("('say \"it\"s\" now'):match('([\"\\'])(.*)%1')", "\" it\"s")]
    [InlineData("('hello'):match('()ll()')", "3 5")]
    [InlineData("('hello'):match('()%1')", "nil")]
    [InlineData("('colour color'):match('colou?r', 3)", "color")]
    [InlineData("('2026-05-01'):match('(%d+)-(%d+)-(%d+)')", "2026 05 01")]
    [InlineData("('a]b-c'):match('[]%-]b[^a-c]')", "]b-")]
    [InlineData("('abc'):match('^b')", "nil")]
    [InlineData("('$5'):match('$%d')", "$5")]
    [InlineData("string.match(12345, 34)", "34")]
    [InlineData("('hello world'):gsub('o', '0', 1)", "hell0 world 1")]
    [InlineData("('abc'):gsub('', '-')", "-a-b-c- 4")]
    [InlineData("('abc def'):gsub('%w+', '<%0%%>')", "<abc%> <def%> 2")]
    [InlineData("('a=1, b=2'):gsub('(%w)=(%w)', '%2=%1')", "1=a, 2=b 2")]
    [InlineData("('$name is $age'):gsub('%$(%w+)', { name = 'Wren' })", "Wren is $age 2")]
    [InlineData("('one two'):gsub('%w+', function(word) return word ~= 'one' and #word end)", "one 3 2")]
    [InlineData("('aaa'):gsub('^a', 'b')", "baa 1")]
    [InlineData("('äöü'):gsub('[\\128-\\191]', '')", "\uFFFD\uFFFD\uFFFD 3")] // removes half of each letter, because patterns match bytes
    [InlineData("all(('one two  three'):gmatch('%a+'))", "one|two|three")]
    [InlineData("all(('k=v, w=x'):gmatch('(%w+)=(%w+)'))", "k,v|w,x")]
    [InlineData("all(('abc'):gmatch('()'))", "1|2|3|4")]
    [InlineData("select(2, pcall(string.match, 'a', '[a'))", "malformed pattern (missing ']')")]
    [InlineData("select(2, pcall(string.match, 'a', '(a'))", "unfinished capture")]
    [InlineData("select(2, pcall(string.match, 'a', '%1'))", "invalid capture index %1")]
    public void Result_IsTheSameAsInLuasOwnLibrary(string script, string expected)
    {
        // Collects what an iterator yields, with "|" between steps and a comma between two
        // captures. The further values that gmatch may return are passed on to the loop by "...".
        // Being local, the function must be in the same chunk as the expression.
        const string Helpers = """
            local function all(next, ...)
              local found = {}
              for first, second in next, ... do found[#found + 1] = second and first .. ',' .. second or first end
              return table.concat(found, '|')
            end
            """;
        object?[] results = env.Run($"{Helpers} return {script}");
        // A result that arrives as bytes is decoded here, and invalid UTF-8 becomes U+FFFD. For
        // 'äöü', three of six bytes remain, which gives three such characters. An error caught by
        // pcall arrives as an exception.
        Assert.Equal(expected, string.Join(' ', results.Select(static result => result switch
        {
            null => "nil",
            byte[] bytes => System.Text.Encoding.UTF8.GetString(bytes),
            Exception e => e.Message,
            _ => result.ToString(),
        })));
    }
}
