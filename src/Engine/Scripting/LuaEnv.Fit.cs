/*
 * Fit rates a single stack value against one C# type by switching on its Lua type; a higher rating
 * is a better match, and NoFit rules the type out. Numbers go on to FitNumber, which also weighs
 * the range of the value, and user data goes to FitObject, which compares runtime types. The
 * ratings follow the conversions that Read performs, so a change to one side has to be matched on
 * the other.
 */
using System.Text.Unicode;
using Google.Protobuf;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Rates how well Lua values fit C# types, to choose between overloads.</summary>
public sealed unsafe partial class LuaEnv
{
    // The ratings, from the worst to the best.
    internal const int NoFit = -1;

    /// <summary>Only chosen if nothing else fits.</summary>
    internal const int Forced = 0;

    /// <summary>
    /// Also given to narrow integer types, so Int32 beats Int16 for a small number.
    /// </summary>
    const int AnyObject = 1;
    internal const int Converted = 2;
    const int Close = 3;
    const int Exact = 4;

    /// <summary>A Lua string that isn't valid text must be passed as bytes.</summary>
    const int OnlyBytes = 5;

    internal int Fit(nint lua, int index, Type type)
    {
        if (type == typeof(object))
            return AnyObject;
        bool allowsNil = !type.IsValueType;
        // For int?, the rest of the method rates int, but nil is accepted as well.
        if (Nullable.GetUnderlyingType(type) is { } value)
            (type, allowsNil) = (value, true);
        // Guarded cases must stay before the general case of the same Lua type. Invalid text gives
        // byte[] 5 against 4 for string, while valid text gives byte[] 2, so string wins.
        return lua_type(lua, index) switch
        {
            LuaType.None or LuaType.Nil => allowsNil ? Converted : type == typeof(bool) ? Forced : NoFit,
            LuaType.Boolean => type == typeof(bool) ? Exact : NoFit,
            LuaType.Number when type == typeof(string) => Forced,
            LuaType.Number => FitNumber(lua, index, type),
            LuaType.String when type == typeof(byte[]) || type == typeof(ByteString) =>
                Utf8.IsValid(ReadBytes(lua, index)) ? Converted : OnlyBytes,
            LuaType.String => type == typeof(string) ? Exact : NoFit,
            LuaType.Table when type == typeof(Type) => ReadType(lua, index) != null ? Exact : NoFit,
            LuaType.Table when type == typeof(LuaTable) => Exact,
            LuaType.Table => LuaReaders.IsCollection(type) || LuaContract.CanImplement(type) ? Converted : NoFit,
            LuaType.Function => type == typeof(LuaFunction) || type.IsSubclassOf(typeof(MulticastDelegate)) ? Exact : NoFit,
            _ => FitObject(ReadObject(lua, index), type),
        };
    }

    /// <summary>
    /// A null item, such as from a coroutine or foreign user data, ends as NoFit, because
    /// IsInstanceOfType(null) is false.
    /// </summary>
    static int FitObject(object? item, Type type) =>
        item?.GetType() == type ? Exact : type.IsInstanceOfType(item) ? Close : NoFit;

    static int FitNumber(nint lua, int index, Type type)
    {
        var code = Type.GetTypeCode(type);
        // Tests Lua's number subtype, not the value: 2.0 comes here like 2.5, so floating-point
        // parameters are preferred to integers.
        if (lua_isinteger(lua, index) == 0)
        {
            return code switch
            {
                TypeCode.Double or TypeCode.Single => Exact,
                >= TypeCode.SByte and <= TypeCode.UInt64 => AnyObject,
                _ => NoFit,
            };
        }
        long value = lua_tointegerx(lua, index, null);
        // Type codes of enums are those of their underlying types. For 4000000000, long is rated
        // 3, uint 2 and int 0, since the value fits int only by reinterpreting its bits.
        return code switch
        {
            TypeCode.Int32 => type.IsEnum ? Converted : value == (int)value ? Exact : value == (uint)value ? Forced : NoFit,
            TypeCode.Int64 => Close,
            TypeCode.UInt32 => value == (uint)value ? Converted : value == (int)value ? Forced : NoFit,
            TypeCode.UInt64 or TypeCode.Double or TypeCode.Single => Converted,
            TypeCode.Int16 => value == (short)value ? AnyObject : NoFit,
            TypeCode.UInt16 or TypeCode.Char => value == (ushort)value ? AnyObject : NoFit,
            TypeCode.Byte => value == (byte)value ? AnyObject : NoFit,
            TypeCode.SByte => value == (sbyte)value ? AnyObject : NoFit,
            _ => NoFit,
        };
    }
}
