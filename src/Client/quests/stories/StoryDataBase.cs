using System.Collections;
using Engine;

namespace Game;

/// <summary>The rows of the current story, in the order of their updates, and the values for their placeholders.</summary>
[ForScripts]
public sealed class StoryDataBase(StoryManager story) : IReadOnlyList<StoryNodeBase>
{
    readonly Dictionary<int, StoryNodeBase> nodes = [];

    readonly List<int> order = [];

    /// <summary>The rows that lead to the one that is being loaded, to detect loops.</summary>
    readonly HashSet<int> chain = [];

    Queue<string> paramLeft = [];

    public int Count => order.Count;

    public StoryNodeBase this[int index] => nodes[order[index]];

    /// <summary>By row.</summary>
    public Dictionary<int, StoryNodeBase> GetStoryNodeDic() => nodes;

    /// <returns>Null if the row isn't part of the story.</returns>
    public StoryNodeBase? GetStoryByID(int row) => nodes.GetValueOrDefault(row);

    /// <summary>Sets the values for the placeholders.</summary>
    public void SaveParamList(string[]? param) => paramLeft = new Queue<string>(param ?? []);

    /// <summary>The value for the next placeholder.</summary>
    public string? GetNextParam() => paramLeft.TryDequeue(out string? next) ? next : null;

    /// <summary>Loads a row and all rows that follow it.</summary>
    /// <returns>Null if there is no such row.</returns>
    public StoryNodeBase? AddStory(int row)
    {
        if (!chain.Add(row))
        {
            Log.Error($"Row {row} of a story leads back to itself, so the story ends there");
            return null;
        }
        var node = StoryNodeBase.StoryNodeFactory(row, story);
        chain.Remove(row);
        if (node == null)
            return null;

        // Two paths may lead to a row. The later one counts.
        order.Remove(row);
        order.Add(row);
        nodes[row] = node;
        return node;
    }

    public void RemoveStory(int row)
    {
        nodes.Remove(row);
        order.Remove(row);
    }

    public void ClearStory()
    {
        nodes.Clear();
        order.Clear();
    }

    public IEnumerator<StoryNodeBase> GetEnumerator() => order.Select(row => nodes[row]).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
