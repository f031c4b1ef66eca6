/*
 * Moves values across Lua's stack in both directions. Read handles booleans and numbers itself and
 * leaves the rest to ReadOther, which may fall back on the untyped ReadObject; Push does the same
 * with PushObject. ConvertTo joins both directions by pushing a C# value and reading it back as
 * the wanted type, so conversions follow the same rules as script arguments. Tables and functions
 * become LuaReference objects, shared through the references dictionary, and other C# objects
 * travel as handles. Values that don't convert raise the ArgumentException built by Mismatch.
 */
using System.Buffers;
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.Unicode;
using Google.Protobuf;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Converts values between C# and Lua's stack.</summary>
public sealed unsafe partial class LuaEnv
{
    /// <summary>Reads a value from Lua's stack as a T. The JIT compiler removes the branches for other types.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    internal T? Read<T>(nint lua, int index)
    {
        // Follows Lua's truth rule, so this branch accepts any value: nil and false give false,
        // while 0 and "" give true.
        if (typeof(T) == typeof(bool))
        {
            bool value = lua_toboolean(lua, index) != 0;
            return Unsafe.As<bool, T>(ref value);
        }
        if (IsInteger<T>())
        {
            int isInteger;
            long value = lua_tointegerx(lua, index, &isInteger);
            // The integer conversion fails for a fraction such as 2.7, which is then truncated to
            // 2. ReadNumber throws if the value isn't a number at all.
            if (isInteger == 0)
                value = (long)ReadNumber<T>(lua, index);
            if (!Holds<T>(value))
                throw Mismatch<T>(lua, index, value.ToString());
            // Reinterprets the low bytes of the long as a T, which is why Holds must check the
            // range first. An sbyte read from 255 becomes -1.
            return Unsafe.As<long, T>(ref value);
        }
        if (typeof(T) == typeof(double))
        {
            double value = ReadNumber<T>(lua, index);
            return Unsafe.As<double, T>(ref value);
        }
        if (typeof(T) == typeof(float))
        {
            float value = (float)ReadNumber<T>(lua, index);
            return Unsafe.As<float, T>(ref value);
        }
        return ReadOther<T>(lua, index);
    }

    T? ReadOther<T>(nint lua, int index)
    {
        var type = lua_type(lua, index);
        // Covers both a missing argument and nil. They become null for reference types and
        // nullable structs, but are an error for other value types.
        if (type <= LuaType.Nil)
            return default(T) is null ? default : throw Mismatch<T>(lua, index);
        if (typeof(T) == typeof(string) && type is LuaType.String or LuaType.Number)
            return (T)(object)Encoding.UTF8.GetString(ReadBytes(lua, index));
        if (typeof(T) == typeof(byte[]) && type == LuaType.String)
            return (T)(object)ReadBytes(lua, index).ToArray();
        if (typeof(T) == typeof(ByteString) && type == LuaType.String)
            return (T)(object)ByteString.CopyFrom(ReadBytes(lua, index));
        // A registered reader takes precedence over ReadObject, and a null from it is reported as
        // a mismatch.
        if (LuaReader<T>.Read is { } read)
            return read(this, lua, index) ?? throw Mismatch<T>(lua, index);
        return ReadObject(lua, index) is T value ? value : throw Mismatch<T>(lua, index);
    }

    /// <summary>Converts an object that may come from a script, such as a Lua table or a number of another type.</summary>
    public static T? FromScript<T>(object? value)
    {
        if (value == null)
            return default;
        // A table or function must be converted by the environment that owns it. Other values can
        // use any environment that can run; without one, a plain cast remains, which unboxes to
        // the exact type only.
        var env = (value as LuaReference)?.Environment ?? environments.Find(static env => env?.CanRun == true);
        return env == null ? (T)value : env.ConvertTo<T>(value);
    }

    /// <summary>Converts a value in the same way as arguments from Lua. Null becomes the default of T.</summary>
    internal T? ConvertTo<T>(object? value)
    {
        if (value == null)
            return default;
        // Works on the running coroutine's stack, and reserves space first because pushing doesn't
        // grow the stack by itself.
        nint lua = current;
        lua_checkstack(lua, SpareStack);
        PushObject(lua, value);
        try
        {
            return Read<T>(lua, -1);
        }
        finally
        {
            // Also runs when Read throws, so that a failed conversion leaves the stack as it was.
            Pop(lua, 1);
        }
    }

    /// <summary>Reads a value as the closest C# type. A Lua string that isn't valid text becomes a byte array.</summary>
    internal object? ReadObject(nint lua, int index) => lua_type(lua, index) switch
    {
        LuaType.Boolean => (object)(lua_toboolean(lua, index) != 0),
        LuaType.Number when lua_isinteger(lua, index) != 0 => (object)lua_tointegerx(lua, index, null),
        LuaType.Number => (object)lua_tonumberx(lua, index, null),
        LuaType.String when Utf8.IsValid(ReadBytes(lua, index)) => Encoding.UTF8.GetString(ReadBytes(lua, index)),
        LuaType.String => ReadBytes(lua, index).ToArray(),
        LuaType.Table or LuaType.Function => ReadReference(lua, index),
        LuaType.UserData => ReadHandle(lua, index),
        _ => null,
    };

    /// <summary>
    /// The span points into Lua's own memory, so use or copy it while the string is still on the
    /// stack. For a number, lua_tolstring replaces the stack value itself with its text, so check
    /// the type before calling this if the difference matters.
    /// </summary>
    internal static ReadOnlySpan<byte> ReadBytes(nint lua, int index)
    {
        byte* start = lua_tolstring(lua, index, out nuint length);
        return new ReadOnlySpan<byte>(start, (int)length);
    }

    /// <summary>Pops a table or function off the stack.</summary>
    LuaReference PopReference(nint lua)
    {
        var reference = ReadReference(lua, -1);
        Pop(lua, 1);
        return reference;
    }

    /// <summary>
    /// Returns the same C# object for the same Lua value as long as that object is alive. ReadType
    /// depends on this when it looks up a type by its LuaTable.
    /// </summary>
    LuaReference ReadReference(nint lua, int index)
    {
        nint identity = lua_topointer(lua, index);
        if (references.TryGetValue(identity, out var existing) && existing.TryGetTarget(out var reference))
            return reference;
        bool isFunction = lua_type(lua, index) == LuaType.Function;
        lua_pushvalue(lua, index);
        // Pops the copy pushed above and stores it in the registry, which keeps the Lua value from
        // being collected while C# refers to it by id.
        int id = luaL_ref(lua, Registry);
        reference = isFunction ? new LuaFunction(this, id, identity) : new LuaTable(this, id, identity);
        // Held weakly, so the dictionary doesn't keep the C# object alive. The indexer replaces an
        // entry whose target is gone.
        references[identity] = new WeakReference<LuaReference>(reference);
        return reference;
    }

    /// <summary>
    /// Accepts whatever Lua can convert to a number, including a string such as "10". T is used
    /// just for the error message.
    /// </summary>
    static double ReadNumber<T>(nint lua, int index)
    {
        int isNumber;
        double value = lua_tonumberx(lua, index, &isNumber);
        return isNumber != 0 ? value : throw Mismatch<T>(lua, index);
    }

    static ArgumentException Mismatch<T>(nint lua, int index, string? actual = null)
    {
        // Arguments have positive indexes. ConvertTo reads at -1, where an argument number would
        // mean nothing.
        string argument = index > 0 ? $"argument {index}: " : "";
        var type = lua_type(lua, index);
        // Names the C# class of a handle instead of "userdata". Reading 5000000000 as an int
        // passes the number as the actual value, giving "argument 2: Int32 expected, got
        // 5000000000".
        actual ??= type == LuaType.UserData && Of(lua).ReadHandle(lua, index) is { } item
            ? item.GetType().Name
            : type.ToString().ToLowerInvariant();
        return new ArgumentException($"{argument}{typeof(T).Name} expected, got {actual}");
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    internal void Push<T>(nint lua, T value)
    {
        // Typed branches spare common value types the type switch in PushObject. A ulong keeps its
        // bits, so its maximum is pushed as -1, and Read turns that back into the same ulong.
        if (typeof(T) == typeof(int)) lua_pushinteger(lua, (int)(object)value!);
        else if (typeof(T) == typeof(long)) lua_pushinteger(lua, (long)(object)value!);
        else if (typeof(T) == typeof(uint)) lua_pushinteger(lua, (uint)(object)value!);
        else if (typeof(T) == typeof(ulong)) lua_pushinteger(lua, (long)(ulong)(object)value!);
        else if (typeof(T) == typeof(float)) lua_pushnumber(lua, (float)(object)value!);
        else if (typeof(T) == typeof(double)) lua_pushnumber(lua, (double)(object)value!);
        else if (typeof(T) == typeof(bool)) lua_pushboolean(lua, (bool)(object)value! ? 1 : 0);
        else if (typeof(T).IsEnum && Unsafe.SizeOf<T>() == sizeof(int)) lua_pushinteger(lua, Unsafe.As<T, int>(ref value));
        else PushObject(lua, value);
    }

    internal void PushObject(nint lua, object? value)
    {
        switch (value)
        {
            case null: lua_pushnil(lua); break;
            case string text: PushText(lua, text); break;
            case byte[] bytes: PushBytes(lua, bytes); break;
            case ByteString bytes: PushBytes(lua, bytes.Span); break;
            case bool flag: lua_pushboolean(lua, flag ? 1 : 0); break;
            case double or float: lua_pushnumber(lua, Convert.ToDouble(value)); break;
            // Needs its own case, because Convert.ToInt64 throws for values above long.MaxValue,
            // whereas the cast keeps the bits.
            case ulong number: lua_pushinteger(lua, (long)number); break;
            case long or int or uint or short or ushort or byte or sbyte or char or Enum:
                lua_pushinteger(lua, Convert.ToInt64(value));
                break;
            // An id is valid just in the registry of its own environment. A reference from another
            // one falls through to the default case and is passed as an opaque handle.
            case LuaReference reference when reference.Environment == this: lua_rawgeti(lua, Registry, reference.Id); break;
            default: PushHandle(lua, value); break;
        }
    }

    internal static void PushBytes(nint lua, ReadOnlySpan<byte> bytes)
    {
        // Lua makes its own copy of the bytes, so callers may reuse or return their buffer right
        // afterwards.
        fixed (byte* start = bytes)
            lua_pushlstring(lua, start, (nuint)bytes.Length);
    }

    static void PushText(nint lua, string text)
    {
        const int MaxBytesOnStack = 512;
        // The worst case, not the real size: 169 characters give 510 bytes and stay on the stack,
        // while 170 give 513 and rent an array.
        int maxLength = Encoding.UTF8.GetMaxByteCount(text.Length);
        byte[]? rented = maxLength > MaxBytesOnStack ? ArrayPool<byte>.Shared.Rent(maxLength) : null;
        Span<byte> buffer = rented ?? stackalloc byte[MaxBytesOnStack];
        // The buffer is usually larger than the text, so it is cut to the number of bytes that
        // GetBytes wrote.
        PushBytes(lua, buffer[..Encoding.UTF8.GetBytes(text, buffer)]);
        if (rented != null)
            ArrayPool<byte>.Shared.Return(rented);
    }

    /// <summary>Whether a number fits into a T. Scripts may pass unsigned numbers as signed ones and vice versa.</summary>
    static bool Holds<T>(long value) => Unsafe.SizeOf<T>() switch
    {
        1 => value is >= sbyte.MinValue and <= byte.MaxValue,
        2 => value is >= short.MinValue and <= ushort.MaxValue,
        4 => value is >= int.MinValue and <= uint.MaxValue,
        _ => true,
    };

    /// <summary>
    /// Types listed here are read through a long in Read, so they must be integers of at most 8
    /// bytes. Enums of any underlying type qualify.
    /// </summary>
    static bool IsInteger<T>() =>
        typeof(T) == typeof(int) || typeof(T) == typeof(uint) || typeof(T) == typeof(long) || typeof(T) == typeof(ulong)
        || typeof(T) == typeof(short) || typeof(T) == typeof(ushort) || typeof(T) == typeof(byte) || typeof(T) == typeof(sbyte)
        || typeof(T) == typeof(char) || typeof(T).IsEnum;
}
