using System.Globalization;
using Engine;
using Engine.Audio;
using Tovrin;

namespace Game;

public sealed partial class GGame_ClientProtocolImpl
{
    protected override void ON_Server_Auth_res(Server_Auth_res message)
    {
        if (message.ErrCode != 0)
            return;
        ServerManager.Instance.m_strAccountId = message.Accountid;
        if (message.RoleBaseInfo.Count > 0)
            SetRole(message.RoleBaseInfo[0]);
    }

    protected override void ON_Server_RoleCreate_res(Server_RoleCreate_res message)
    {
        if (message.RoleBaseInfo != null)
            SetRole(message.RoleBaseInfo);
    }

    protected override void ON_Server_EnterGame_res(Server_EnterGame_res message)
    {
        if (message.ErrCode != 0)
            return;

        // The same character returns after a lost connection, and may have changed settings meanwhile.
        if (ServerManager.Instance.mGameServerRoleInfo?.role_id != message.RoleId)
            GameApp.Instance.ForgetPlayer();
        ServerManager.Instance.SetGameServerRoleInfo(message);
    }

    /// <summary>If the voice isn't a number, the character has none.</summary>
    static void SetRole(Role_Base_Info role)
    {
        bool hasVoice = int.TryParse(role.SoundName, NumberStyles.Integer, CultureInfo.InvariantCulture, out int voice);
        GameApp.Instance.GameData.mRoleSoundName = hasVoice ? voice : 0;
        RoleManager.Instance.SetRoleNickName(role.Name);
    }
}

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>If the entry was rejected, the data of the player's current server stays.</summary>
    protected override void ON_Server_Enter_Game_Normal_Rsp(Server_Enter_Game_Normal_Rsp message)
    {
        if (message.Errorcode != 0)
            return;
        var connections = GameApp.Instance.ConnectManager;
        connections.serverID = message.ServerId.ToString(CultureInfo.InvariantCulture);
        connections.izoneAreaID = message.PartitionId.ToString(CultureInfo.InvariantCulture);
        ServerManager.Instance.strServerVersion = message.Version;
    }

    /// <summary>The player moves to another world. If it is on another server, scripts connect to that server.</summary>
    protected override void ON_Server_Change_World(Server_Change_World message)
    {
        const string WaitTitle = "10300052";
        SoundManager.Instance.StopAllSounds(StopMode.AllowFadeout);
        if (message.Issame)
            return;
        if (message.ErrCode != 0 || message.Url.Length == 0)
        {
            Log.Error(message.ErrCode != 0
                ? $"ON_Server_Change_World ErrCode = {message.ErrCode}"
                : "ON_Server_Change_World Url is nil");
            return;
        }
        GameApp.Instance.WaitBox.Open();
        GameApp.Instance.WaitBox.SetTitle(LanguageManager.Instance.GetText(WaitTitle));
        ServerManager.Instance.SetGameServerRoleInfo(message);
        GameEvents.LevelMsg_ServerChangeWorldNewUrl.Raise();
    }

    protected override void ON_Server_Daily_SignIn_Info(Server_Daily_SignIn_Info message) =>
        SignInManager.Instance.OnSetDailySignData(message);

    protected override void ON_Server_Activity_SignIn_Info(Server_Activity_SignIn_Info message) =>
        SignInManager.Instance.OnSetActivitySignData(message);

    protected override void ON_Server_Activity_Reward_Rsp(Server_Activity_Reward_Rsp message)
    {
        if (message.Ret == 0)
            SignInManager.Instance.OnActivityReward(message.Times);
    }
}
