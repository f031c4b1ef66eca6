/*
 * Looks up settings in two ways: by numeric id, through GetText and the table that DBManager
 * returns, and by the Key column, through GetValue on this instance. The static properties use ids
 * and keep the parsed values in static fields, which outlive an instance of the table. The prefab
 * checks use keys and split their lists when first needed.
 */
using System.Globalization;
using Engine;
using Engine.Graphics;
using Game;

namespace PallixResource;

/// <summary>The game's settings. The static properties are for scripts, and each is only read once.</summary>
public sealed partial class ResgamesettingListImp
{
    /// <summary>
    /// Static fields are initialized from top to bottom, so this must stay above the settings that
    /// take it as their initial value.
    /// </summary>
    static readonly Color grey = new(0.5f, 0.5f, 0.5f, 1);

    static readonly CachedSetting<Color> lightColor = new(new Color(0, 0, 0, 1), () => GetColorByKey(1));
    static readonly CachedSetting<Color> selectInteractionColor = new(grey, () => GetColorByKey(3));
    static readonly CachedSetting<Color> attackTargetColor = new(grey, () => GetColorByKey(4));
    static readonly CachedSetting<float> seekStructureDistance = new(0, () => GetNumber(5));
    static readonly CachedSetting<float> xuLiZhiMenRang = new(0, () => GetNumber(6));
    static float autoLockDistance = -1;
    static string[]? bossPrefab;

    public readonly List<ClickBlackElement> ClickBlackLst = [];

    public static Color LightColor => lightColor.Value;

    /// <summary>
    /// A negative field means that nothing was read yet. If GetNumber throws, the field stays at -1
    /// and the next access tries again, unlike with CachedSetting.
    /// </summary>
    public static float AutoLockDistance => autoLockDistance < 0 ? autoLockDistance = GetNumber(2) : autoLockDistance;

    public static Color SelectInteractionColor => selectInteractionColor.Value;

    public static Color AttackTargetColor => attackTargetColor.Value;

    public static float SeekStructureDistance => seekStructureDistance.Value;

    public static float XuLiZhiMenRang => xuLiZhiMenRang.Value;

    /// <summary>
    /// Nothing is cached here: each call finds and converts the text again, and an id without a row
    /// throws.
    /// </summary>
    public static Color GetColorByKey(int key_) => UtilFunc.String2Color(GetText(key_));

    /// <summary>Returns an empty string if there is no such setting. Cache the result, because this searches the whole table.</summary>
    public string GetValue(string? key) => Rows.FirstOrDefault(row => row.Key == key)?.Value ?? "";

    /// <summary>Returns a positive number, or the default if the setting is missing or invalid.</summary>
    internal float GetNumber(string key, float defaultValue)
    {
        string text = GetValue(key);
        // A missing setting arrives as an empty text and doesn't parse; 0, negative numbers and
        // NaN fail the comparison. All of these lead to the logged error and the default.
        if (float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) && number > 0)
            return number;
        Log.Error($"The setting {key} isn't a positive number: \"{text}\"");
        return defaultValue;
    }

    /// <summary>
    /// The pieces are compared exactly, with case and blanks: "a,b" matches "b", but "a, b"
    /// doesn't.
    /// </summary>
    public bool CheckPrefabIsBoss(string prefab) => (bossPrefab ??= GetValue("epic").Split(',')).Contains(prefab);

    public bool CheckClickBlackLst(string prefab, int action)
    {
        // An empty list counts as not yet read. Entries added from outside before the first check
        // would therefore keep the setting from being read.
        if (ClickBlackLst.Count == 0)
            ReadClickBlackLst();
        string name = prefab.Trim();
        return ClickBlackLst.Exists(element => element.Prefab == name && element.ForbidAction == action);
    }

    static string GetText(int id) => DBManager.Getinstance().GetResgamesettingList().Find(id)?.Value ??
        throw new KeyNotFoundException($"There is no setting {id}");

    static float GetNumber(int id) => float.Parse(GetText(id), CultureInfo.InvariantCulture);

    void ReadClickBlackLst()
    {
        foreach (string pair in GetValue("atkclickBlackLst").Split(';'))
        {
            // Only pieces with exactly one comma count: "a,1;b,2;" gives two elements, and the
            // empty piece after the last semicolon is skipped. An action that isn't an integer
            // throws.
            if (pair.Split(',') is [var prefab, var action])
            {
                int number = int.Parse(action, CultureInfo.InvariantCulture);
                ClickBlackLst.Add(new ClickBlackElement { Prefab = prefab, ForbidAction = number });
            }
        }
    }

    /// <summary>A setting that is read once. If that fails, it keeps its initial value.</summary>
    sealed class CachedSetting<T>(T initial, Func<T> read)
    {
        T value = initial;
        bool wasRead;

        public T Value
        {
            get
            {
                if (!wasRead)
                {
                    // Set before reading, so that a failing read throws only at the first access.
                    // Later ones return the initial value instead of failing again.
                    wasRead = true;
                    value = read();
                }
                return value;
            }
        }
    }
}
