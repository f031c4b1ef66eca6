using System.Collections.Concurrent;
using System.Reflection;

namespace ZERur;

// The parameters of a node are the properties of its class. Their settings are saved in arrays with the same order.
public partial class ZERurNode
{
    /// <summary>A bit of <see cref="ioStates"/>.</summary>
    const int RequiredInput = 4;

    const int Unbound = -1;

    static readonly ConcurrentDictionary<Type, PropertyInfo[]> parameters = new();

    PropertyInfo[] props = [];

    /// <summary>Finds the node's parameters, and sets those that are bound to variables of the graph.</summary>
    /// <returns>
    /// Whether the parameters differ from the saved ones, because the class has changed. Settings are kept for parameters with
    /// the same name.
    /// </returns>
    /// <param name="backStr">Not used.</param>
    public virtual bool Restore(string backStr)
    {
        props = parameters.GetOrAdd(GetType(), ParametersOf);
        string[] names = [.. props.Select(prop => prop.Name)];
        bool changed = !names.SequenceEqual(propNames)
            || propStates.Length != names.Length || ioStates.Length != names.Length || propLock.Length != names.Length;
        if (changed)
        {
            int[] oldIndices = [.. names.Select(name => Array.IndexOf(propNames, name))];
            propStates = Reorder(propStates, oldIndices, Unbound);
            ioStates = Reorder(ioStates, oldIndices, 0);
            propLock = Reorder(propLock, oldIndices, false);
            propNames = names;
        }
        state = NodeState.Inactive;
        parmRect.Clear();
        for (int i = 0; i < props.Length; i++)
        {
            Bind(props[i], propStates[i]);
            parmRect.Add(props[i].Name, new NodeParm(props[i]));
        }
        return changed;
    }

    /// <summary>Returns the public properties, except those that all nodes have.</summary>
    static PropertyInfo[] ParametersOf(Type type) =>
        [.. type.GetProperties().Where(prop => prop.DeclaringType!.IsSubclassOf(typeof(ZERurNode))).DistinctBy(prop => prop.Name)];

    static T[] Reorder<T>(T[] values, int[] oldIndices, T missing) =>
        [.. oldIndices.Select(old => old >= 0 && old < values.Length ? values[old] : missing)];

    void Bind(PropertyInfo prop, int variable)
    {
        if (variable >= 0 && _overlord?.GetVariableListByType(prop.PropertyType, 0) is { } list && variable < list.Count)
            prop.SetValue(this, list[variable]);
    }
}
