/*
 * Stores one value and reports its changes. SetValue converts the input, asks Differs and calls
 * ValueChanged only for a real change, while subclasses adapt the comparison and the Lua text.
 */
using Engine;
using Game;

namespace ZERur;

/// <summary>A variable with a single value.</summary>
public abstract class ZERurShardVariable<T> : ZERurVariable
{
    [Saved] T? _value;

    /// <summary>
    /// Assigning this property doesn't call ValueChanged, unlike SetValue.
    /// </summary>
    public T? Value { get => _value; set => _value = value; }

    public override object? GetValue() => _value;

    public override void SetValue(object? value)
    {
        var converted = Convert<T>(value);
        if (!Differs(_value, converted))
            return;
        _value = converted;
        ValueChanged();
    }

    public override string ToString() => LuaText.Of(_value);

    public override string SerializeContent(string name, int tabIndex) =>
        $"{GKLuaFactory.GetTabIndexString(tabIndex)}{name} = {LuaValue()},";

    /// <summary>
    /// The default comparer treats NaN as equal to NaN, so setting it twice reports one change.
    /// </summary>
    protected virtual bool Differs(T? held, T? given) => !EqualityComparer<T>.Default.Equals(held, given);

    protected virtual string LuaValue() => LuaText.Of(_value);
}
