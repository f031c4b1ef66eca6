using System.Globalization;
using Engine.Ui;

namespace Game;

/// <summary>
/// Sets texts of UI objects by key. They are translated again when the language changes, until the object's Text is set directly.
/// </summary>
[ForScripts]
public static class GLanguageExtensionClass
{
    static readonly Dictionary<GObject, LanguageData> objDic = [];
    static readonly Dictionary<GTextInput, LanguageData> promptDic = [];
    static readonly Dictionary<GTextField, LanguageVarData> varDic = [];

    static LanguageManager Language => LanguageManager.Instance;

    public static void SetText(this GObject obj, string? key, params object?[] values)
    {
        if (string.IsNullOrEmpty(key))
        {
            obj.Text = "";
            return;
        }
        Bind(objDic, obj).Set(key, [.. values]);
        ShowText(obj, Language.GetText(key, values));
    }

    public static void SetText(this GObject obj, int key, params object?[] values) => obj.SetText(KeyOf(key), values);

    /// <summary>Null if the text was set directly.</summary>
    internal static string? TextKey(this GObject obj) => objDic.GetValueOrDefault(obj)?.key;

    /// <summary>Copies the text and its key, so that the copy is translated, too.</summary>
    public static void CopyTextFrom(this GObject obj, GObject other)
    {
        if (!objDic.TryGetValue(other, out var source))
        {
            obj.Text = other.Text;
            return;
        }
        Bind(objDic, obj).Set(source.key, source.values);
        ShowText(obj, other.Text);
    }

    /// <summary>Sets a variable of the text to another translated text. The change is shown after the next call of FlushVars.</summary>
    public static GTextField SetVarByKey(this GTextField field, string name, string key)
    {
        Bind(varDic, field).vars[name] = key;
        return field.SetVar(name, Language.GetText(key));
    }

    public static GTextField SetVarByKey(this GTextField field, string name, int key) => field.SetVarByKey(name, KeyOf(key));

    public static void SetPromptText(this GTextInput input, string? key, params object?[] values)
    {
        if (string.IsNullOrEmpty(key))
        {
            input.PromptText = "";
            return;
        }
        Bind(promptDic, input).Set(key, [.. values]);
        ShowPrompt(input, Language.GetText(key, values));
    }

    public static void SetPromptText(this GTextInput input, int key, params object?[] values) =>
        input.SetPromptText(KeyOf(key), values);

    public static void ResetText(this GObject obj)
    {
        Release(objDic, obj);
        if (obj is GTextField field)
            Release(varDic, field);
    }

    public static void ResetPromptText(this GTextInput input) => Release(promptDic, input);

    /// <summary>Called when the object is disposed.</summary>
    public static void ReleaseText(this GObject obj)
    {
        obj.ResetText();
        (obj as GTextInput)?.ResetPromptText();
    }

    /// <summary>Translates all texts again after the language has changed.</summary>
    public static void Refresh()
    {
        GameApp.Instance.FairyManager.objPool.Clear();

        // Changing a text may change these dictionaries, so the loops use copies.
        foreach (var (obj, text) in objDic.ToArray())
            ShowText(obj, Language.GetText(text.key, text.values));
        foreach (var (input, text) in promptDic.ToArray())
            ShowPrompt(input, Language.GetText(text.key, text.values));
        foreach (var (field, texts) in varDic.ToArray())
        {
            foreach (var (name, key) in texts.vars)
                field.SetVar(name, Language.GetText(key));
            field.resetTextLanguage = false;
            field.FlushVars();
        }
    }

    static string KeyOf(int id) => id.ToString(CultureInfo.InvariantCulture);

    static void ShowText(GObject obj, string text)
    {
        obj.resetTextLanguage = false;
        obj.Text = text;
    }

    static void ShowPrompt(GTextInput input, string text)
    {
        input.resetPromptTextLanguage = false;
        input.PromptText = text;
    }

    static TData Bind<TObject, TData>(Dictionary<TObject, TData> bound, TObject obj)
        where TObject : notnull where TData : class, IObjectPoolItem, new()
    {
        if (!bound.TryGetValue(obj, out var data))
            bound.Add(obj, data = ObjectPool<TData>.New());
        return data;
    }

    static void Release<TObject, TData>(Dictionary<TObject, TData> bound, TObject obj)
        where TObject : notnull where TData : class, IObjectPoolItem, new()
    {
        if (bound.Remove(obj, out var data))
            ObjectPool<TData>.Delete(data);
    }
}
