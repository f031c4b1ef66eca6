using Engine;
using Game;

namespace ZERur;

public sealed class LocalizationData
{
    /// <summary>The index in the list.</summary>
    public int id;
    public string english = "";
    public string chinese = "";
}

/// <summary>The texts of graphs in English and Chinese.</summary>
public sealed class ZERurLocalizationData : GKGameData
{
    [Saved] LocalizationData[] _localizationData = [];

    public LocalizationData? GetLocalizationData(int id)
    {
        if (id >= 0 && id < _localizationData.Length)
            return _localizationData[id];
        Log.Error($"Get localization data faile. id: {id}");
        return null;
    }

    /// <param name="key">The English text.</param>
    public LocalizationData? GetLocalizationData(string key) => Array.Find(_localizationData, text => text.english == key);

    /// <summary>Changes the number of texts. Existing texts are kept.</summary>
    public void ResetLocalizationDataTypeArray(int length) => ResetDataArray(length, ref _localizationData);
}
