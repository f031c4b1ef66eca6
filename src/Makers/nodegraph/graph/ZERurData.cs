using System.Text;
using Engine.Scenes;
using Game;
using GKMap;

namespace ZERur;

/// <summary>A graph with its nodes and variables.</summary>
public sealed class ZERurData
{
    public string name = "Hello";
    public string comment = "";

    // Saved for editors, but not used here.
    public bool startWhenEnable;
    public bool destoryWhenCompleted = true;
    public int nodeGuid;
    public int linkGuid;
    public int minLiteralId;
    public int maxLiteralId;
    public int curLiteralId;

    public List<string> nodeData = [];

    /// <summary>The classes of the nodes in <see cref="nodeData"/>.</summary>
    public List<string> nodeTypeData = [];

    /// <summary>The nodes by id, in the order in which they were loaded.</summary>
    [NonSerialized] public OrderedDictionary<int, ZERurNode> nodeLst = [];
    public bool variableChanged;
    public List<string> variableData = [];

    /// <summary>The classes of the variables in <see cref="variableData"/>.</summary>
    public List<string> variableTypeData = [];

    /// <summary>The variables by class.</summary>
    [NonSerialized] public OrderedDictionary<string, List<ZERurVariable>> variableLst = [];

    static readonly Dictionary<string, Type> variableTypes = typeof(ZERurVariable).Assembly.GetTypes()
        .Where(type => type.IsSubclassOf(typeof(ZERurVariable)) && !type.IsAbstract).ToDictionary(type => type.FullName!);

    readonly SavedParts savedNodes = new();
    readonly SavedParts savedVariables = new();
    ZERurBaseOverlord? owner;

    public void Init(ZERurBaseOverlord overlord)
    {
        owner = overlord;
        LoadVariable(overlord, this);
        LoadNodes(node => node.Init(overlord));
    }

    /// <summary>Creates all nodes and variables again after their saved data was restored from a backup.</summary>
    /// <returns>Whether the parameters of any node differ from the saved ones, because its class has changed.</returns>
    public bool RestoreData(ZERurBaseOverlord overlord)
    {
        owner = overlord;
        LoadVariable(overlord, this);
        bool changed = false;
        LoadNodes(node =>
        {
            node._overlord = overlord;
            changed |= node.Restore("");
        });
        return changed;
    }

    public void LoadVariable(ZERurBaseOverlord overlord, ZERurData data)
    {
        variableLst = [];
        savedVariables.Load(name, variableTypeData, variableData, key =>
            (ZERurVariable)Activator.CreateInstance(variableTypes[key])!, variable =>
            {
                variable.InitializePropertyMapping(overlord, data);
                variableLst.TryAdd(variable.PropertyMapping, []);
                variableLst[variable.PropertyMapping].Add(variable);
            });
    }

    public void RemoveVariable(string key, ZERurVariable val)
    {
        if (variableLst.TryGetValue(key, out var kind) && kind.Remove(val) && kind.Count == 0)
            variableLst.Remove(key);
    }

    /// <summary>Writes ids to a file, one per line.</summary>
    /// <returns>False if the file can't be written. An error is logged.</returns>
    public bool SaveIDConfig(List<int> lst) =>
        FileHelper.Write("Utilities/ZERur/IDConfig.txt", Encoding.UTF8.GetBytes(string.Concat(lst.Select(id => $"{id}\n"))));

    /// <returns>A copy that shares all lists with this graph.</returns>
    public ZERurData Clone() => (ZERurData)MemberwiseClone();

    /// <summary>Saves the nodes. The scene or template is marked as changed only if any node has changed.</summary>
    public void SaveNodes()
    {
        if (!EditorState.IsEditing)
            return;
        var (types, texts) = savedNodes.Save(nodeLst.Values.Select(node => (node.className, (object)node)));
        bool changed = !texts.SequenceEqual(nodeData);
        (nodeTypeData, nodeData) = ([.. types], [.. texts]);
        if (changed)
            MarkChanged();
    }

    public void SaveVariable()
    {
        if (!EditorState.IsEditing)
            return;
        var (types, texts) = savedVariables.Save(
            variableLst.SelectMany(kind => kind.Value, (kind, variable) => (kind.Key, (object)variable)));
        (variableTypeData, variableData) = ([.. types], [.. texts]);
        MarkChanged();
    }

    void LoadNodes(Action<ZERurNode> prepare)
    {
        nodeLst = [];
        savedNodes.Load(name, nodeTypeData, nodeData, GKZevUzezeTypeManager.Instance.Create, node =>
        {
            prepare(node);
            if (EditorState.IsEditor && node is ZERurNodeGroup group)
                group.data = this;
            nodeLst.Add(node.id, node);
        });
    }

    void MarkChanged()
    {
        if (owner is not { Alive: true })
            return;

        // Templates are edited without a scene.
        if (SceneLoader.Current.Length > 0)
            owner.SetActiveSceneDirty();
        else
            owner.SetPrefabDirty();
    }
}
