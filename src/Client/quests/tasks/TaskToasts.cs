/*
 * Turns changes in a quest into localized texts and raises GameMsg_ShowToast with them.
 * TaskManager calls the public methods while it applies the server's messages. Each method first
 * checks its own field of task.toast, where only 0 lets the news through. Nothing is stored here.
 */
using System.Text.RegularExpressions;
using Engine;

namespace Game;

/// <summary>Shows news about quests. The tables define for each quest which news are suppressed.</summary>
static partial class TaskToasts
{
    // The ids of the texts.
    const int Reward = 50264;
    const int Failed = 50270;
    const int Accepted = 50280;
    const int Finished = 50281;

    // The types of rewards that are items.
    const int ItemByName = 1;
    const int ItemById = 6;

    public static void ShowAccepted(TaskItem task)
    {
        if (task.toast.access == 0)
            Show(Accepted, TitleOf(task));
    }

    /// <summary>
    /// The count is a parameter because TaskManager calls this before it updates target.progress.
    /// With a count of 2 and a para of 5, the text ends in (2/5).
    /// </summary>
    public static void ShowProgress(TaskItem task, TaskTarget target, int count)
    {
        if (task.toast.progress != 0)
            return;
        var texts = LanguageManager.Instance;
        GameEvents.GameMsg_ShowToast.Raise($"{WithoutLink(texts.GetText(target.description))}{texts.Space}({count}/{target.para})");
    }

    public static void ShowFailed(TaskItem task)
    {
        if (task.toast.failed == 0)
            Show(Failed, TitleOf(task));
    }

    public static void ShowFinished(TaskItem task)
    {
        if (task.toast.finish == 0)
            Show(Finished, TitleOf(task));
    }

    /// <summary>
    /// TaskManager passes the rewards that the server has sent, or an empty list, which shows
    /// nothing.
    /// </summary>
    public static void ShowRewards(TaskItem task, List<TaskReward> rewards)
    {
        if (task.toast.reward == 0)
            rewards.ForEach(ShowReward);
    }

    /// <summary>Shows a received item. Its name is in one of two tables.</summary>
    static void ShowReward(TaskReward reward)
    {
        var (items, tips) = (DBManager.Getinstance().GetResitem_globalList(), DBManager.Getinstance().GetResitem_tipsList());
        string prefab = reward.id ?? "";
        // If parsing fails, id is 0. That matters only for ItemById, since ItemByName looks up the
        // text itself.
        if (!int.TryParse(prefab, out int id) && reward.type == ItemById)
            Log.Error($"A quest gives the item \"{prefab}\", which isn't a number");
        // Other reward types leave both results null, so they show no toast.
        var (item, tip) = reward.type switch
        {
            ItemByName => (items.GetConfigByPrefab(prefab), tips.GetTipsByPrefab(prefab)),
            ItemById => (items.GetConfigById(id), tips.GetTipsById(id)),
            _ => default,
        };
        if (item != null)
            Show(Reward, LanguageManager.Instance.GetText(item.NameId), reward.para);
        else if (tip != null)
            Show(Reward, LanguageManager.Instance.GetText(tip.SucculentPicked), reward.para);
    }

    static void Show(int text, params object[] values) =>
        GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(text, values));

    static string TitleOf(TaskItem task) => LanguageManager.Instance.GetText(task.title);

    /// <summary>
    /// For "Talk to " and a link around [color=red]Bob[/color], the result is "Talk to Bob". Text
    /// without such a link stays unchanged.
    /// </summary>
    static string WithoutLink(string text) => LinkedText().Match(text) is { Success: true } match
        ? match.Groups["first"].Value + match.Groups["inner"].Value
        : text;

    [GeneratedRegex(@"(?<first>.*?)<a\s*?href\s*?=\s*?'.*'>\s*?\[color=.*?\]\s*?(?<inner>.*?)\[/color\]\s*?</a>")]
    private static partial Regex LinkedText();
}
