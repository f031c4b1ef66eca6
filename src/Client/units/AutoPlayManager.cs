using System.Text.Json;
using Engine;
using Engine.Assets;

namespace Game;

/// <summary>Knows which kinds of things play by themselves, and what.</summary>
[ForScripts]
public sealed class AutoPlayManager : Singleton<AutoPlayManager>
{
    /// <summary>Null for kinds that don't.</summary>
    readonly Dictionary<string, ScriptableAnimState?> data = [];

    public void InitAutoPlayBehaviour(UnitBase? unit)
    {
        if (unit is { Alive: true, Component: { } behaviours } && GetData(unit.Data.Prefab) is { } states)
            behaviours.GetOrAddComponent<AutoPlayBehaviour>().Init(states);
    }

    public ScriptableAnimState? GetData(string prefab)
    {
        if (!data.TryGetValue(prefab, out var known))
            data[prefab] = known = Read($"AutoPlayData/1000/config/{prefab}.asset");
        return known;
    }

    public void ClearData() => data.Clear();

    static ScriptableAnimState? Read(string path)
    {
        if (!RM.GetInstance().CheckResExists(path) || RM.GetInstance().LoadResource<DataAsset>(path, 1) is not { } file)
            return null;
        try
        {
            return Json.Read<ScriptableAnimState>(file.Text);
        }
        catch (JsonException e)
        {
            Log.Error($"Nothing plays as {path} says: {e.Message}");
            return null;
        }
    }
}
