using System.Reflection;
using Engine.Scripting;

namespace ScriptInterface;

/// <summary>Writes which methods scripts may replace, each class with its own.</summary>
static class ReplaceableWriter
{
    public static void Write(TextWriter file, IEnumerable<Assembly> libraries)
    {
        file.WriteLine("---@alias ReplaceableClass");
        foreach (var type in libraries.SelectMany(library => library.GetTypes()).OrderBy(type => type.Name, StringComparer.Ordinal))
        {
            string[] methods = [.. ReplaceableMethods.Of(type).Order(StringComparer.Ordinal)];
            if (methods.Length > 0)
                file.WriteLine($"---| '{type.FullName!.Split('`')[0].Replace("Game.", "")}' # {string.Join("; ", methods)}");
        }
        file.WriteLine("""

            ---Puts a function in place of a method, for all who call it. Without a function the method is as it was.
            ---@param class ReplaceableClass | table
            ---@param method string One of several forms is named with its parameters: "Hit(int, string)".
            ---@param with? function It is given the object first, unless the method is static.
            function replace(class, method, with) end

            ---The body that a method had before it was replaced.
            ---@param class ReplaceableClass | table
            ---@param method string
            ---@return function
            function original(class, method) end
            """);
    }
}
