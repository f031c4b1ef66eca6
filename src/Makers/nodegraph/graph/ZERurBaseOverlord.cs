using Engine.Scenes;
using Game;

namespace ZERur;

/// <summary>
/// Runs graphs in a scene. The index 0 means <see cref="internalData"/>, and higher ones mean the graphs in <see cref="externalDatas"/>.
/// </summary>
public class ZERurBaseOverlord : Component
{
    public ZERurExternalData? internalData;
    public List<ZERurExternalData> externalDatas = [];
    public List<GKNodeStateMachine> stateMachines = [];
    public bool isPlaying = true;

    public static ZevUzezeSettings Settings => Singletons.Get<ZevUzezeSettings>();

    // Set by editors. Without an editor, the corresponding methods do nothing.
    public Action<ZERurBaseOverlord>? saveDelegate;
    public Action<ZERurBaseOverlord>? backupDelegate;
    public Func<ZERurBaseOverlord, bool>? restoreDelegate;
    public Action<ZERurBaseOverlord, string>? savePrefabDelegate;
    public Func<object, string>? assetDatabaseGetAssetPathDelegate;

    /// <summary>Called when there are unsaved changes in the scene.</summary>
    public Action<ZERurBaseOverlord>? setActiveSceneDirtyDelegate;
    public Action<ZERurBaseOverlord>? setPrefabDirtyDelegate;

    readonly Dictionary<int, Dictionary<string, ZERurVariable>> variables = [];
    readonly List<ZERurData> newData = [];
    readonly List<string> variableNames = [];
    bool started;

    /// <summary>Adds a graph, which starts in the next frame.</summary>
    public void AddExternalData(ZERurExternalData d)
    {
        if (externalDatas.Contains(d))
            return;
        externalDatas.Add(d);
        // Graphs that were added earlier start together with the scene object.
        if (started && d.data != null)
            newData.Add(d.data);
    }

    public void SetVariableValue(string name, object? val, int idx) => GetVariable(name, idx)?.SetValue(val);

    public object? GetVariableValue(string name, int idx) => GetVariable(name, idx)?.GetValue();

    public ZERurVariable? GetVariable(string name, int idx) =>
        Graph(idx) == null ? null : variables.GetValueOrDefault(idx)?.GetValueOrDefault(name);

    /// <returns>A list that the next call reuses: copy it to keep the names.</returns>
    public List<string> GetVariableNameListByType(Type type, int idx)
    {
        var found = GetVariableListByType(type, idx);
        if (found != null)
            variableNames.AddRange(found.Select(variable => variable.Name));
        return variableNames;
    }

    /// <returns>The graph's own list of variables of exactly this class.</returns>
    public List<ZERurVariable>? GetVariableListByType(Type type, int idx)
    {
        variableNames.Clear();
        return Graph(idx)?.variableLst.Values.FirstOrDefault(kind => kind.Count > 0 && kind[0].GetType() == type);
    }

    public void Save() => saveDelegate?.Invoke(this);

    /// <summary>Saves copies of all graphs to the files in <see cref="OverlordBackData"/>.</summary>
    public void Backup() => backupDelegate?.Invoke(this);

    public bool Restore() => restoreDelegate?.Invoke(this) ?? false;

    public void SavePrefab(string destPath) => savePrefabDelegate?.Invoke(this, destPath);

    public string AssetDatabaseGetAssetPath(object obj) => assetDatabaseGetAssetPathDelegate?.Invoke(obj) ?? "";

    public void SetActiveSceneDirty() => setActiveSceneDirtyDelegate?.Invoke(this);

    public void SetPrefabDirty() => setPrefabDirtyDelegate?.Invoke(this);

    protected override void OnStart()
    {
        started = true;
        foreach (var file in externalDatas.Prepend(internalData))
            _InitData(file?.data);
        _InitVariable();
    }

    protected override void OnFrame()
    {
        if (isPlaying)
        {
            foreach (var machine in stateMachines)
                machine.Update();
        }
        if (newData.Count == 0)
            return;
        foreach (var data in newData)
            _InitData(data);
        newData.Clear();
        _InitVariable();
    }

    ZERurData? Graph(int idx) => (idx == 0 || idx > externalDatas.Count ? internalData : externalDatas[idx - 1])?.data;

    void _InitData(ZERurData? d)
    {
        if (d == null)
            return;
        d.Init(this);
        var machine = new GKNodeStateMachine(d.nodeLst.Values);
        if (EditorState.IsEditor)
        {
            // Groups only show the state of their members. No links lead to them, so they have to be started here.
            machine.GoToState([.. d.nodeLst.Values.Where(node => node.nodeType == NodeType.Group)
                .Select(node => new GKStateListMachineBase<int>.NewStateStruct(node.id, parm: "", value: null))]);
        }
        stateMachines.Add(machine);
    }

    void _InitVariable()
    {
        variables.Clear();
        for (int i = 0; i <= externalDatas.Count; i++)
        {
            // If two variables have the same name, only the first can be found.
            if (Graph(i) is { } data)
            {
                variables[i] = data.variableLst.Values.SelectMany(kind => kind)
                    .DistinctBy(variable => variable.Name).ToDictionary(variable => variable.Name);
            }
        }
    }
}
