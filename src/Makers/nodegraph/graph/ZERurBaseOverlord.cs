using Engine.Scenes;
using Game;

namespace ZERur;

/// <summary>Runs graphs in a scene: one of its own, number 0, and any others, from number 1 on.</summary>
public class ZERurBaseOverlord : Component
{
    public ZERurExternalData? internalData;
    public List<ZERurExternalData> externalDatas = [];
    public List<GKNodeStateMachine> stateMachines = [];
    public bool isPlaying = true;

    public static ZevUzezeSettings Settings => Singletons.Get<ZevUzezeSettings>();

    // What only an editor can do; without one nothing happens.
    public Action<ZERurBaseOverlord>? saveDelegate;
    public Action<ZERurBaseOverlord>? backupDelegate;
    public Func<ZERurBaseOverlord, bool>? restoreDelegate;
    public Action<ZERurBaseOverlord, string>? savePrefabDelegate;
    public Func<object, string>? assetDatabaseGetAssetPathDelegate;

    /// <summary>A graph would now be saved differently.</summary>
    public Action<ZERurBaseOverlord>? setActiveSceneDirtyDelegate;
    public Action<ZERurBaseOverlord>? setPrefabDirtyDelegate;

    readonly Dictionary<int, Dictionary<string, ZERurVariable>> variables = [];
    readonly List<ZERurData> newData = [];
    readonly List<string> variableNames = [];
    bool begun;

    /// <summary>Takes part from the next frame on.</summary>
    public void AddExternalData(ZERurExternalData d)
    {
        if (externalDatas.Contains(d))
            return;
        externalDatas.Add(d);
        // Before the start it is one of those that begin with the others.
        if (begun && d.data != null)
            newData.Add(d.data);
    }

    public void SetVariableValue(string name, object? val, int idx) => GetVariable(name, idx)?.SetValue(val);

    public object? GetVariableValue(string name, int idx) => GetVariable(name, idx)?.GetValue();

    public ZERurVariable? GetVariable(string name, int idx) =>
        Graph(idx) == null ? null : variables.GetValueOrDefault(idx)?.GetValueOrDefault(name);

    /// <returns>The same list each time: whoever keeps the names copies them.</returns>
    public List<string> GetVariableNameListByType(Type type, int idx)
    {
        var found = GetVariableListByType(type, idx);
        if (found != null)
            variableNames.AddRange(found.Select(one => one.Name));
        return variableNames;
    }

    /// <returns>The graph's own list of the variables of exactly this class.</returns>
    public List<ZERurVariable>? GetVariableListByType(Type type, int idx)
    {
        variableNames.Clear();
        return Graph(idx)?.variableLst.Values.FirstOrDefault(kind => kind.Count > 0 && kind[0].GetType() == type);
    }

    public void Save() => saveDelegate?.Invoke(this);

    /// <summary>Keeps copies of all graphs, as <see cref="OverlordBackData"/> says.</summary>
    public void Backup() => backupDelegate?.Invoke(this);

    public bool Restore() => restoreDelegate?.Invoke(this) ?? false;

    public void SavePrefab(string destPath) => savePrefabDelegate?.Invoke(this, destPath);

    public string AssetDatabaseGetAssetPath(object obj) => assetDatabaseGetAssetPathDelegate?.Invoke(obj) ?? "";

    public void SetActiveSceneDirty() => setActiveSceneDirtyDelegate?.Invoke(this);

    public void SetPrefabDirty() => setPrefabDirtyDelegate?.Invoke(this);

    protected override void OnStart()
    {
        begun = true;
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
            machine.GoToState([.. d.nodeLst.Values.Where(node => node.nodeType == NodeType.Group)
                .Select(node => new GKStateListMachineBase<int>.NewStateStruct(node.id, "", null))]);
        }
        stateMachines.Add(machine);
    }

    void _InitVariable()
    {
        variables.Clear();
        for (int i = 0; i <= externalDatas.Count; i++)
        {
            // Of two with one name the first counts.
            if (Graph(i) is { } data)
                variables[i] = data.variableLst.Values.SelectMany(kind => kind).DistinctBy(one => one.Name).ToDictionary(one => one.Name);
        }
    }
}
