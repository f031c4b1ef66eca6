using System.Text;
using Engine.Scripting;

namespace Game;

/// <summary>
/// Reads cells of the game's tables that contain a Lua table without its braces. The cells have no globals, so they can't call functions.
/// </summary>
sealed class LuaCells : IDisposable
{
    readonly LuaEnv lua = new(new ExportedTypes());
    readonly LuaTable globals;

    public LuaCells() => globals = lua.NewTable();

    /// <exception cref="LuaException">The cell isn't valid Lua.</exception>
    /// <exception cref="ArgumentException">The cell's value doesn't fit the type.</exception>
    public T Read<T>(string cell) => lua.Load(Encoding.UTF8.GetBytes($"return {{{cell}\n}}"), "chunk", globals).Call<T>()!;

    public void Dispose() => lua.Dispose();
}
