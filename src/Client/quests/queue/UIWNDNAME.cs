/*
 * Holds the window names passed to the UI manager for opening windows and checking whether they
 * are showing. Each value equals the constant's name, so a rename changes which window is asked
 * for and must be matched in the scripts.
 */
namespace Game;

/// <summary>The windows that C# code opens or checks. Scripts implement them.</summary>
[ForScripts]
public static class UIWNDNAME
{
    /// <summary>
    /// EventNodeFirstGetItem uses this name both to open the window and to detect its closing.
    /// </summary>
    public const string FirstGetItemWnd = nameof(FirstGetItemWnd);
    public const string GuideWnd = nameof(GuideWnd);
    public const string SignInActivityWnd = nameof(SignInActivityWnd);
    public const string GetItemWnd = nameof(GetItemWnd);
    public const string MessageNotificationWnd = nameof(MessageNotificationWnd);
    public const string PlayCGWnd = nameof(PlayCGWnd);
    public const string LoadingWnd = nameof(LoadingWnd);
    public const string NPCDungeonLoadingWnd = nameof(NPCDungeonLoadingWnd);
    public const string GachaWnd = nameof(GachaWnd);
    public const string StartGachaWnd = nameof(StartGachaWnd);
    public const string LuckyDrawWnd = nameof(LuckyDrawWnd);
    public const string StoryWnd = nameof(StoryWnd);
    public const string SystemUnLockWnd = nameof(SystemUnLockWnd);
    public const string HomeRewardWnd = nameof(HomeRewardWnd);
    public const string ChapterSettlementWnd = nameof(ChapterSettlementWnd);
    public const string TaskTipsWnd = nameof(TaskTipsWnd);
}
