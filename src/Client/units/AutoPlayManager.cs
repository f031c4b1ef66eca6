using System.Text.Json;
using Engine;
using Engine.Assets;

namespace Game;

/// <summary>Loads the animations that some prefabs play on their own.</summary>
[ForScripts]
public sealed class AutoPlayManager : Singleton<AutoPlayManager>
{
    /// <summary>Rejects incomplete files when they are loaded. Otherwise, their animations would fail later.</summary>
    static readonly JsonSerializerOptions strictOptions =
        new(Json.Options) { RespectNullableAnnotations = true, RespectRequiredConstructorParameters = true };

    /// <summary>The animations by prefab. Missing files are looked for again, because an update can add them.</summary>
    readonly Dictionary<string, ScriptableAnimState> data = [];

    public void InitAutoPlayBehaviour(UnitBase? unit)
    {
        if (unit is { Alive: true, Component: { } behaviours } && GetData(unit.Data.Prefab) is { } states)
            behaviours.GetOrAddComponent<AutoPlayBehaviour>().Init(states);
    }

    public ScriptableAnimState? GetData(string prefab)
    {
        if (data.TryGetValue(prefab, out var existing))
            return existing;
        var states = Read($"autoplaydata/1000/config/{prefab.ToLowerInvariant()}.asset");
        if (states != null)
            data[prefab] = states;
        return states;
    }

    public void ClearData() => data.Clear();

    static ScriptableAnimState? Read(string path)
    {
        if (!RM.GetInstance().CheckResExists(path) || RM.GetInstance().LoadResource<DataAsset>(path) is not { } file)
            return null;
        try
        {
            return JsonSerializer.Deserialize<ScriptableAnimState>(file.Text, strictOptions);
        }
        catch (JsonException e)
        {
            Log.Error($"The animations in {path} can't be read: {e.Message}");
            return null;
        }
    }
}
