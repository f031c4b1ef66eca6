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
            TakeRole(message.RoleBaseInfo[0]);
    }

    protected override void ON_Server_RoleCreate_res(Server_RoleCreate_res message)
    {
        if (message.RoleBaseInfo != null)
            TakeRole(message.RoleBaseInfo);
    }

    protected override void ON_Server_EnterGame_res(Server_EnterGame_res message)
    {
        if (message.ErrCode != 0)
            return;
        GameApp.Instance.ForgetPlayer();
        ServerManager.Instance.SetGameServerRoleInfo(message);
    }

    /// <summary>A voice that is no number is none.</summary>
    static void TakeRole(Role_Base_Info role)
    {
        bool hasVoice = int.TryParse(role.SoundName, NumberStyles.Integer, CultureInfo.InvariantCulture, out int voice);
        GameApp.Instance.GameData.mRoleSoundName = hasVoice ? voice : 0;
        RoleManager.Instance.SetRoleNickName(role.Name);
    }
}

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>A refused entry leaves what is known of the server that the player is on.</summary>
    protected override void ON_Server_Enter_Game_Normal_Rsp(Server_Enter_Game_Normal_Rsp message)
    {
        if (message.Errorcode != 0)
            return;
        var connections = GameApp.Instance.ConnectManager;
        connections.serverID = message.ServerId.ToString(CultureInfo.InvariantCulture);
        connections.izoneAreaID = message.PartitionId.ToString(CultureInfo.InvariantCulture);
        ServerManager.Instance.strServerVersion = message.Version;
    }

    /// <summary>The player goes on to another world. When another server has it, the scripts take the player there.</summary>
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
