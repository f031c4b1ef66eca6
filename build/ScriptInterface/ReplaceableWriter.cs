using System.Reflection;
using Engine.Scripting;

namespace ScriptInterface;

/// <summary>Writes the methods that scripts can replace.</summary>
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

            ---Replaces a method. Without a function, restores the original.
            ---@param class ReplaceableClass | table
            ---@param method string Overloads are given with their parameters: "Hit(int, string)".
            ---@param with? function Gets the object as its first argument, unless the method is static.
            function replace(class, method, with) end

            ---Returns the original method.
            ---@param class ReplaceableClass | table
            ---@param method string
            ---@return function
            function original(class, method) end
            """);
    }
}
