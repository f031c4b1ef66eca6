/*
 * Stores server messages in the GameData of GameApp, which is null until GameApp.InitialEnd has
 * run.
 */
using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_Setting_Ntf(Server_Setting_Ntf message) =>
        GameApp.Instance.GameData.SettingData.OnServer_Setting_Ntf(message);

    protected override void ON_Server_Prestige_Change_Ntf(Server_Prestige_Change_Ntf message)
    {
        var prestige = GameApp.Instance.GameData.PrestigeData;
        // The message only overwrites the ids it lists; others keep their value and level.
        foreach (var changed in message.Prestiges)
        {
            prestige.prestige[changed.Id] = changed.Value;
            prestige.prestigeLevelDic[changed.Id] = changed.Level;
        }
    }

    /// <summary>
    /// Replaces the whole role info with a copy of the message.
    /// </summary>
    protected override void ON_Server_Role_Info_Rsp(Server_Role_Info_Rsp message) =>
        GameApp.Instance.GameData.RoleInfo = message.Clone();
}
