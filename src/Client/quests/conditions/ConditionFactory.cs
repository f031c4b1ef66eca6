using System.Globalization;

namespace Game;

/// <summary>
/// Parses conditions. Those separated by ";" or "&amp;" must all hold. Of those separated by "|", at least one must hold. Separators
/// can't be mixed: a text is split at ";" if it has any, otherwise at "&amp;", and otherwise at "|".
/// </summary>
[ForScripts]
public static class ConditionFactory
{
    const char SysmbolNot = '!';
    const char SysmbolAnd = '&';
    const char SysmbolAnd2 = ';';
    const char SysmbolOr = '|';
    const char SysmbolSplit = ',';

    /// <summary>Conditions that <see cref="CheckOnceCondition"/> keeps, because they compare with their last check.</summary>
    static readonly Dictionary<string, ConditionGuideWnd> guideWindows = [];

    /// <summary>The caller must destroy the condition. An empty text never holds.</summary>
    public static ConditionBase FactoryCondition(string? text)
    {
        foreach (char symbol in (ReadOnlySpan<char>)[SysmbolAnd2, SysmbolAnd, SysmbolOr])
        {
            if (text?.Contains(symbol) == true)
                return new ConditionCombin(
                    symbol == SysmbolOr ? ConditionCombin.CombinTypeE.Or : ConditionCombin.CombinTypeE.And,
                    [.. text.Split(symbol).Select(GetConditionNode)]);
        }
        return GetConditionNode(text);
    }

    /// <summary>Checks a single condition. An empty text holds.</summary>
    public static bool CheckOnceCondition(string? text)
    {
        if (string.IsNullOrEmpty(text))
            return true;
        if (guideWindows.TryGetValue(text, out var existing))
            return existing.CheckCondition();
        var condition = GetConditionNode(text);
        bool holds = condition.CheckCondition();
        if (condition is ConditionGuideWnd window)
            guideWindows.Add(text, window);
        else
            condition.Destroy();
        return holds;
    }

    public static ConditionBase GetConditionNode(string? text)
    {
        if (string.IsNullOrEmpty(text))
            return new ConditionBase();
        bool not = text[0] == SysmbolNot;
        string[] parts = (not ? text[1..] : text).Split(SysmbolSplit);
        int.TryParse(parts[0], NumberStyles.Integer, CultureInfo.InvariantCulture, out int kind);
        ConditionBase node = kind switch
        {
            1 => new ConditionTask { paramLst = parts, not = not },
            2 => new ConditionStayWorld { paramLst = parts, not = not },
            3 => new ConditionPreSelectTarget { paramLst = parts, not = not },
            4 => new ConditionWndShow { paramLst = parts, not = not },
            5 => new ConditionGuideWnd { paramLst = parts, not = not },
            6 => new ConditionStory { paramLst = parts, not = not },
            7 => new ConditionSystemUnLock { paramLst = parts, not = not },
            _ => new ConditionSpecial { paramLst = parts, not = not },
        };
        node.Initial();
        return node;
    }
}
