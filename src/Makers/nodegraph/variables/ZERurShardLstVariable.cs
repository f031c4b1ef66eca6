using Engine;
using Game;

namespace ZERur;

/// <summary>A variable with a list of values.</summary>
public abstract class ZERurShardLstVariable<T> : ZERurVariable
{
    [Saved] List<T?>? _value;

    protected ZERurShardLstVariable() => IsLst = true;

    /// <summary>Returns a copy, and saves a copy of what is assigned.</summary>
    public T?[] Value
    {
        get => [.. _value ??= []];
        set => _value = [.. value ?? []];
    }

    public override object GetValue() => Value;

    /// <summary>Uses the list without copying it.</summary>
    public override void SetValue(object? value)
    {
        _value = Convert<List<T?>>(value);
        ValueChanged();
    }

    public override object? GetValue(int index) => HasIndex(index) ? _value![index] : null;

    public override void SetValue(int index, object? value)
    {
        if (!HasIndex(index))
            return;
        _value![index] = Convert<T>(value);
        ValueChanged();
    }

    public override void RemoveAt(int index)
    {
        if (!HasIndex(index))
            return;
        _value!.RemoveAt(index);
        ValueChanged();
    }

    public override void AddCapacity()
    {
        (_value ??= []).Add(NewElement);
        ValueChanged();
    }

    public override int GetValueCount() => _value?.Count ?? 0;

    /// <summary>Extends the list to a length. It never becomes shorter.</summary>
    public void SetCapacity(int count)
    {
        _value ??= [];
        while (_value.Count < count)
            _value.Add(default);
        ValueChanged();
    }

    public override string ToString() => string.Join(", ", _value ?? []);

    public override string SerializeContent(string name, int tabIndex) =>
        $"{GKLuaFactory.GetTabIndexString(tabIndex)}{name} = {{{string.Join(", ", (_value ?? []).Select(LuaItem))}}},";

    /// <summary>The value of an added element.</summary>
    protected virtual T? NewElement => default;

    protected virtual string LuaItem(T? item) => LuaText.Of(item);

    bool HasIndex(int index) => _value != null && index >= 0 && index < _value.Count;
}
