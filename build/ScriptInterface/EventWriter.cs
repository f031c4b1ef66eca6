/*
 * Lists the constants of GameMessage as a Lua alias, each with the data type of the field of the
 * same name in GameEvents, if that has exactly one type argument.
 */
using Game;

namespace ScriptInterface;

/// <summary>Writes the names of the game's events and the types of their data.</summary>
static class EventWriter
{
    public static void Write(TextWriter file, LuaTypes lua, Summaries summaries)
    {
        file.WriteLine("---The events for `Window:OnEvent` and `GameApp:AddEventListener`.");
        file.WriteLine("---@alias GameEventName");
        foreach (var name in typeof(GameMessage).GetFields())
        {
            var raised = typeof(GameEvents).GetField(name.Name);
            string data = raised?.FieldType.GetGenericArguments() is [var type] ? $"with {lua.Of(type)}. " : "";
            // An event with neither data nor summary would end in " # ", which is trimmed.
            // GetRawConstantValue throws for fields that aren't constants.
            file.WriteLine($"---| '{name.GetRawConstantValue()}' # {data}{summaries.Of(name)}".TrimEnd('#', ' '));
        }
    }
}
