using System.Buffers;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Replacements of string.find and string.match, and the search behind gmatch and gsub in bridge.lua.</summary>
public sealed unsafe partial class LuaEnv
{
    static readonly SearchValues<byte> patternMarks = SearchValues.Create("^$*+?.([%-"u8);

    /// <summary>
    /// Takes a text, a pattern, a start index and whether the pattern is plain text. Returns the first and last index, and the
    /// captures.
    /// </summary>
    static int FindText(LuaEnv env, nint lua)
    {
        var text = Text(lua, 1);
        var pattern = Text(lua, 2);
        int from = ReadStartIndex(lua, text.Length);
        if (lua_toboolean(lua, 4) == 0 && pattern.ContainsAny(patternMarks))
            return env.Search(lua, from, previousEnd: -1, anchors: true, withIndexes: true, withWholeMatch: false);
        int skipped = from <= text.Length ? text[from..].IndexOf(pattern) : -1;
        if (skipped < 0)
        {
            lua_pushnil(lua);
            return 1;
        }
        lua_pushinteger(lua, from + skipped + 1);
        lua_pushinteger(lua, from + skipped + pattern.Length);
        return 2;
    }

    /// <summary>Takes a text, a pattern and a start index. Returns the captures, or the whole match if there are none.</summary>
    static int MatchText(LuaEnv env, nint lua) =>
        env.Search(lua, ReadStartIndex(lua, Text(lua, 1).Length), previousEnd: -1, anchors: true, withIndexes: false, withWholeMatch: true);

    /// <summary>
    /// Takes a text, a pattern, a start index, the end of the previous match, and whether ^ is an anchor. Returns the first and last
    /// index, and the captures, or the whole match if there are none.
    /// </summary>
    static int NextMatch(LuaEnv env, nint lua)
    {
        int previousEnd = lua_type(lua, 4) == LuaType.Number ? (int)lua_tointegerx(lua, 4, null) : -1;
        int from = ReadStartIndex(lua, Text(lua, 1).Length);
        return env.Search(lua, from, previousEnd, anchors: lua_toboolean(lua, 5) != 0, withIndexes: true, withWholeMatch: true);
    }

    /// <param name="withIndexes">Whether to return the first and last index of the match.</param>
    /// <param name="withWholeMatch">Whether to return the whole match if there are no captures.</param>
    int Search(nint lua, int from, int previousEnd, bool anchors, bool withIndexes, bool withWholeMatch)
    {
        var text = Text(lua, 1);
        var search = new PatternSearch(text, Text(lua, 2), stackalloc PatternSearch.Capture[PatternSearch.MaxCaptures], throwIfInterrupted);
        bool found;
        int start;
        int end;

        // The time for the search counts towards the script's limit.
        ledger->Running = lua;
        try
        {
            found = search.Find(from, previousEnd, anchors, out start, out end);
        }
        catch (Exception) when (interrupted)
        {
            // Lua raises the error as soon as this method returns. The timer that ended the search may not have interrupted Lua yet.
            Interrupt(lua);
            return 0;
        }
        finally
        {
            ledger->Running = 0;
        }
        if (!found)
        {
            lua_pushnil(lua);
            return 1;
        }
        if (lua_checkstack(lua, PatternSearch.MaxCaptures + 2) == 0)
            throw new LuaException("Lua's stack is full");
        if (withIndexes)
        {
            lua_pushinteger(lua, start + 1);
            lua_pushinteger(lua, end);
        }
        foreach (var (captureStart, length) in search.Captures)
        {
            if (length < 0) // The capture "()" returns its position.
                lua_pushinteger(lua, captureStart + 1);
            else
                PushBytes(lua, text.Slice(captureStart, length));
        }
        if (withWholeMatch && search.Captures.IsEmpty)
            PushBytes(lua, text[start..end]);
        return (withIndexes ? 2 : 0) + (withWholeMatch ? Math.Max(search.Captures.Length, 1) : search.Captures.Length);
    }

    void ThrowIfInterrupted()
    {
        if (interrupted)
            throw new OperationCanceledException();
    }

    /// <summary>Returns the start index, counted from 0. In Lua, indexes start at 1, and negative ones count from the end.</summary>
    static int ReadStartIndex(nint lua, int length)
    {
        long start = lua_type(lua, 3) <= LuaType.Nil ? 1 : lua_tointegerx(lua, 3, null);
        return (int)Math.Clamp(start < 0 ? length + start : start - 1, 0, length + 1L);
    }

    static ReadOnlySpan<byte> Text(nint lua, int index) => lua_type(lua, index) is LuaType.String or LuaType.Number
        ? ReadBytes(lua, index)
        : throw new ArgumentException($"argument {index}: string expected, got {lua_type(lua, index).ToString().ToLowerInvariant()}");
}
