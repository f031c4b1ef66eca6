using Tovrin;

namespace Game;

/// <summary>The days on which the player has signed in, and the collected rewards, as sent by the game server.</summary>
[ForScripts]
public sealed class SignInManager : Singleton<SignInManager>, ILogout
{
    public bool m_bNeedShowDailySignWnd { get; set; }

    public bool m_bNeedShowDailySignAnim { get; set; }

    public bool m_bNeedShowToast { get; set; } = true;

    public int m_iDailySignInTimes { get; set; }

    public int m_iDailyAllSignInTimes { get; set; }

    public bool m_bIsVip { get; set; }

    public bool m_bIsfirst { get; set; } = true;

    public int m_iActivitySignInTimes { get; set; }

    /// <summary>The days of the activity, in order.</summary>
    public List<SignInStatus> m_ActivitySignInStatusList { get; } = [];

    public bool m_bOpenWindows { get; set; }

    /// <summary>Whether the server has sent the data of the activity.</summary>
    public bool m_bActivityDataGet { get; set; }

    public void OnLogoutClean()
    {
        OnSetDailySignData(new Server_Daily_SignIn_Info());
        OnSetActivitySignData(new Server_Activity_SignIn_Info());
        (m_bNeedShowToast, m_bIsfirst, m_bActivityDataGet) = (true, true, false);
    }

    public void OnSetDailySignData(Server_Daily_SignIn_Info info)
    {
        m_iDailySignInTimes = info.SignInTimes;
        m_iDailyAllSignInTimes = info.AllSignInTimes;
        m_bIsVip = info.Isvip;
        m_bIsfirst = info.Isfirst;
        m_bNeedShowDailySignWnd = m_bNeedShowDailySignAnim = info.Isfirst;
    }

    public void OnSetActivitySignData(Server_Activity_SignIn_Info info)
    {
        m_iActivitySignInTimes = info.SignInTimes;
        m_ActivitySignInStatusList.Clear();
        m_ActivitySignInStatusList.AddRange(info.ActivitySigninInfo.Select(day => day.Clone()));
        m_bOpenWindows = info.OpenWindow;
        m_bActivityDataGet = true;
    }

    /// <param name="day">From 1.</param>
    public void OnActivityReward(int day)
    {
        if (Find(day) is { } status)
            status.Reward = true;
    }

    public bool GetActivitySignInStatus(int day) => Find(day) is { Status: true };

    /// <summary>Whether the player has taken the reward for a day.</summary>
    public bool GetActivitySignInRewardGet(int day) => Find(day) is { Reward: true };

    SignInStatus? Find(int day) => m_ActivitySignInStatusList.ElementAtOrDefault(day - 1);
}
