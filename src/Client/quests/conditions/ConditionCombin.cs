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

    public override void Destroy() => child.ForEach(static one => one.Destroy());

    public override bool Check() => type == CombinTypeE.And
        ? child.TrueForAll(static one => one.CheckCondition())
        : child.Exists(static one => one.CheckCondition());
}
