using System.Globalization;

namespace Game;

/// <summary>
/// A condition from a short text in the tables. For example, "1,1,3005" holds while the player has the quest 3005, and "!7,12" until
/// the feature 12 is unlocked. Some callers check their conditions in each frame, so checks must be fast.
/// </summary>
[ForScripts]
public class ConditionBase
{
    /// <summary>The parts of the text. The first is the type.</summary>
    public string[] paramLst { get; internal init; } = [];

    /// <summary>Whether the text starts with "!".</summary>
    public bool not { get; internal init; }

    /// <summary>Whether there are enough parts.</summary>
    protected bool IsComplete(int count) => paramLst.Length >= count;

    /// <summary>0 if the part isn't a number.</summary>
    protected int Integer(int index) =>
        int.TryParse(paramLst[index], NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : 0;

    public virtual void Initial() { }

    /// <summary>Must be called when the condition isn't needed any more, because some types listen to events.</summary>
    public virtual void Destroy() { }

    /// <summary>The result without the "!".</summary>
    public virtual bool Check() => false;

    public bool CheckCondition() => Check() != not;
}
