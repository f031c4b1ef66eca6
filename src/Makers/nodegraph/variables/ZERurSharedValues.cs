/*
 * Gives graph variables their concrete value types, on top of generic bases that hold the value.
 * Implicit conversions wrap plain values, and overrides decide what counts as a change and how
 * text is written for Lua.
 */
using Engine.Scenes;

namespace ZERur;

public sealed class ZERurSharedBool : ZERurShardVariable<bool>
{
    /// <summary>
    /// Creates a new variable, so assigning a bool to a field replaces the object there, with its
    /// name and owners.
    /// </summary>
    public static implicit operator ZERurSharedBool(bool value) => new() { Value = value };
}

public sealed class ZERurSharedString : ZERurShardVariable<string>
{
    public ZERurSharedString() => Value = "";

    /// <summary>
    /// The initializer runs after the constructor, so null replaces the empty text.
    /// </summary>
    public static implicit operator ZERurSharedString(string? value) => new() { Value = value };

    protected override string LuaValue() => LuaText.Quoted(Value);
}

/// <summary>A value of any enumeration. It is commented out in Lua tables, because Lua doesn't know the names of such values.</summary>
public sealed class ZERurSharedEnum : ZERurShardVariable<Enum>
{
    public static implicit operator ZERurSharedEnum(Enum? value) => new() { Value = value };

    public override string SerializeContent(string name, int tabIndex) => "--" + base.SerializeContent(name, tabIndex);

    /// <summary>
    /// Compares boxes, not values: the same enum value boxed twice differs.
    /// </summary>
    protected override bool Differs(Enum? held, Enum? given) => !ReferenceEquals(held, given);
}

public sealed class ZERurSharedGameObject : ZERurShardVariable<SceneObject>
{
    public static implicit operator ZERurSharedGameObject(SceneObject? value) => new() { Value = value };

    /// <summary>
    /// Objects that are no longer alive count as null, so a dead one and null don't differ.
    /// </summary>
    protected override bool Differs(SceneObject? held, SceneObject? given) =>
        !ReferenceEquals(held is { Alive: true } ? held : null, given is { Alive: true } ? given : null);
}

public sealed class ZERurSharedObject : ZERurShardVariable<object>
{
    /// <summary>
    /// The same reference may hold changed contents.
    /// </summary>
    protected override bool Differs(object? held, object? given) => true;
}

public sealed class ZERurSharedIntLst : ZERurShardLstVariable<int>
{
    /// <summary>
    /// Copies the list, so later changes to the source don't reach the variable.
    /// </summary>
    public static implicit operator ZERurSharedIntLst(List<int> values) => new() { Value = [.. values] };
}

public sealed class ZERurSharedFloatLst : ZERurShardLstVariable<float>
{
    public static implicit operator ZERurSharedFloatLst(List<float> values) => new() { Value = [.. values] };
}

public sealed class ZERurSharedStringLst : ZERurShardLstVariable<string>
{
    public static implicit operator ZERurSharedStringLst(List<string> values) => new() { Value = [.. values] };

    protected override string NewElement => "";

    protected override string LuaItem(string? item) => LuaText.Quoted(item);
}
