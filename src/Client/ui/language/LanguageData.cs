namespace Game;

/// <summary>The key behind a text that a window shows, with the values in it.</summary>
sealed class LanguageData : ObjectPoolItem<LanguageData>
{
    public string key { get; private set; } = "";

    public object?[] values { get; private set; } = [];

    public void Set(string key, object?[] values) => (this.key, this.values) = (key, values);

    public override void poolRecycle()
    {
        Set("", []);
        base.poolRecycle();
    }
}

/// <summary>The keys behind the variables of a text.</summary>
sealed class LanguageVarData : ObjectPoolItem<LanguageVarData>
{
    public Dictionary<string, string> vars { get; } = [];

    public override void poolRecycle()
    {
        vars.Clear();
        base.poolRecycle();
    }
}
