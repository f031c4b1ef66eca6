/*
 * Checks the Lua annotations in the build's output folder, and the sample scripts against them.
 * One test loads each annotation file and looks for a few typical lines. The other collects the
 * names that annotations, scripts and message schemas declare, and reports each capitalised member
 * that a script uses but none of them declares. The regular expressions at the end do this without
 * parsing Lua, so they compare bare names and not the types to which these belong.
 */
using System.Text.RegularExpressions;
using Engine.Scripting;
using Engine.Tests;

namespace Game.Tests;

/// <summary>The type annotations that the build generates for Lua editors.</summary>
public sealed partial class ScriptInterfaceTests
{
    /// <summary>
    /// The build has to write the annotations before the tests run: GetFiles throws if the folder
    /// doesn't exist.
    /// </summary>
    static readonly string[] interfaceFiles = Directory.GetFiles(Path.Combine(PictureCheck.Repository, "artifacts", "lua"));

    [Fact]
    public void GeneratedInterface_IsValidLua()
    {
        using var lua = new LuaEnv(new ExportedTypes());
        foreach (string file in interfaceFiles)
            lua.Load(File.ReadAllBytes(file), Path.GetFileName(file));
        Assert.Contains("---@field SelfCreature Common_Creature The local player", Read("Game"));
        Assert.Contains("---| 'UnitBaseCreated' # with integer.", Read("Events"));
        Assert.Matches(@"---\| 'UtilFunc' # .*; GetInstanceID\(\)", Read("Replaceable"));
    }

    [Fact]
    public void SampleScripts_UseOnlyExistingMembers()
    {
        string folder = Path.Combine(PictureCheck.Repository, "sample", "Content", "scripts");
        // Comments and strings become empty strings first, so that a name in a sentence counts
        // neither as used nor as declared.
        var scripts = Directory.GetFiles(folder, "*.lua", SearchOption.AllDirectories)
            .ToDictionary(file => Path.GetRelativePath(folder, file), file => CommentsAndStrings().Replace(File.ReadAllText(file), "''"));

        HashSet<string> known =
        [
            .. Names(interfaceFiles.Select(File.ReadAllText), DeclaredByGame()),
            .. Names(scripts.Values, DeclaredByScripts()),
            .. Schemas.Messages.SelectMany(message => message.Fields.InDeclarationOrder()).Select(field => field.Name),
        ];
        Assert.Contains("GetChild", known);
        Assert.Empty(
            from script in scripts
            from use in Names([script.Value], UsedByScripts())
            where !known.Contains(use)
            select $"{script.Key} uses {use}");
    }

    /// <summary>
    /// Single throws unless exactly one file has the name, so a missing annotation file fails the
    /// test here.
    /// </summary>
    static string Read(string name) => File.ReadAllText(interfaceFiles.Single(file => Path.GetFileNameWithoutExtension(file) == name));

    /// <summary>
    /// Works with any pattern that has a group called name, which all three patterns for names
    /// have.
    /// </summary>
    static IEnumerable<string> Names(IEnumerable<string> texts, Regex pattern) =>
        texts.SelectMany(text => pattern.Matches(text)).Select(match => match.Groups["name"].Value);

    [GeneratedRegex(@"^---@field (?:\[')?(?<name>\w+)|^function [\w.]+[.:](?<name>\w+)\(|^do CS\.(?:\w+\.)*(?<name>\w+) =", RegexOptions.Multiline)]
    private static partial Regex DeclaredByGame();

    /// <summary>
    /// Takes in any name before an equals sign, so that keys of tables count as declared too: '{
    /// name = 1 }' gives name.
    /// </summary>
    [GeneratedRegex(@"function \w+[.:](?<name>\w+)|(?<name>\w+)\s*=")]
    private static partial Regex DeclaredByScripts();

    /// <summary>Names that start with a capital letter: those of the game's members, and a few that scripts declare.</summary>
    [GeneratedRegex(@"(?<!\.)[.:](?<name>[A-Z]\w*)")]
    private static partial Regex UsedByScripts();

    /// <summary>
    /// The match that starts first wins, so two hyphens within a string belong to the string, and a
    /// quote within a comment belongs to the comment.
    /// </summary>
    [GeneratedRegex(@"--[^\n]*|'[^'\n]*'|""[^""\n]*""")]
    private static partial Regex CommentsAndStrings();
}
