using System.Globalization;

namespace Game;

/// <summary>
/// What designers ask of the game with a short text: "1,1,3005" while the player has that task, "!7,12" until that feature is
/// open. It can be asked in each frame.
/// </summary>
[ForScripts]
public class ConditionBase
{
    /// <summary>The parts of the text. The first is the kind.</summary>
    public string[] paramLst { get; internal init; } = [];

    public bool not { get; internal init; }

    /// <summary>Whether there are so many that they say something.</summary>
    protected bool IsComplete(int count) => paramLst.Length >= count;

    /// <summary>What can't be read is 0.</summary>
    protected int Integer(int place) =>
        int.TryParse(paramLst[place], NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : 0;

    public virtual void Initial() { }

    /// <summary>Who no longer asks says so, as some wait for events.</summary>
    public virtual void Destroy() { }

    /// <summary>Without the "!".</summary>
    public virtual bool Check() => false;

    public bool CheckCondition() => Check() != not;
}
