/*
 * Joins the conditions that ConditionFactory splits from one text, and destroys them with itself.
 */
namespace Game;

/// <summary>Several conditions. Either all must hold, or at least one.</summary>
[ForScripts]
public sealed class ConditionCombin(ConditionCombin.CombinTypeE type, List<ConditionBase> child) : ConditionBase
{
    [ForScripts]
    public enum CombinTypeE
    {
        And,
        Or,
    }

    public override void Destroy() => child.ForEach(static condition => condition.Destroy());

    /// <summary>
    /// Uses CheckCondition so that each part's own "!" counts: "1,1,3005;!7,12" needs the quest
    /// 3005 and feature 12 still locked. Stops at the first part that decides.
    /// </summary>
    public override bool Check() => type == CombinTypeE.And
        ? child.TrueForAll(static condition => condition.CheckCondition())
        : child.Exists(static condition => condition.CheckCondition());
}
