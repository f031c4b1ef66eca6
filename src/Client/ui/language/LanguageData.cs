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

/// <summary>For each variable of a text, the key of the text that is inserted.</summary>
sealed class LanguageVarData : ObjectPoolItem<LanguageVarData>
{
    public Dictionary<string, string> vars { get; } = [];

    public override void poolRecycle()
    {
        vars.Clear();
        base.poolRecycle();
    }
}
