/*
 * Writes Lua annotation files for what scripts can use: one per namespace, then CS, Events and
 * Replaceable. The exported types are collected once and shared by the writers, along with the
 * summaries from their assemblies.
 */
using Game;
using ScriptInterface;

if (args is not [var folder])
{
    Console.Error.WriteLine("""
        Usage: ScriptInterface FOLDER
        Writes everything that scripts can use of the game as type annotations for Lua editors.
        """);
    return 1;
}

var types = ScriptTypes.Exported();
var summaries = new Summaries(types.All.Select(type => type.Assembly).Distinct());
Directory.CreateDirectory(folder);
// Nested types are left out of the groups, so TypeWriter is handed only top-level ones.
foreach (var space in types.All.Where(type => !type.IsNested).GroupBy(type => type.Namespace ?? ""))
{
    using var file = Open(space.Key);
    // Ordinal order keeps the files the same whatever the language of the system.
    new TypeWriter(file, types, summaries).Write(space.OrderBy(type => type.Name, StringComparer.Ordinal));
}
using (var file = Open("CS"))
    file.WriteLine("---The game's types that scripts can use.\nCS = {}");
using (var file = Open("Events"))
    EventWriter.Write(file, new LuaTypes(types), summaries);
using (var file = Open("Replaceable"))
    ReplaceableWriter.Write(file, ScriptTypes.ReplaceableAssemblies);
return 0;

StreamWriter Open(string name)
{
    // The fixed line ending makes the output equal on all platforms. The caller has to dispose of
    // the writer, or the end of the file may be missing.
    var file = new StreamWriter(Path.Combine(folder, name + ".lua")) { NewLine = "\n" };
    file.WriteLine("---@meta _");
    return file;
}
