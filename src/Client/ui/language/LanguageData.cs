namespace Game;

/// <summary>The key of a shown text, and the values for its placeholders.</summary>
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

/// <summary>The text keys of a text's variables.</summary>
sealed class LanguageVarData : ObjectPoolItem<LanguageVarData>
{
    public Dictionary<string, string> vars { get; } = [];

    public override void poolRecycle()
    {
        vars.Clear();
        base.poolRecycle();
    }
}
