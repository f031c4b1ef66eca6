/*
 * Keeps each player's client settings in a dictionary that belongs to the role. Updates from the
 * client are merged into it key by key and saved, and Prepare sends the whole dictionary back.
 */
using Tovrin;

namespace Servers;

/// <summary>Saves settings for clients, such as which tutorials the player has seen.</summary>
sealed class ClientSettings(Room room) : RoomSystem
{
    public override void Start() =>
        room.On(ClientMessageID.ClientSettingUpdate, Client_Setting_Update.Parser, Save, whileLoading: true);

    public override void Prepare(Player player) => player.Send(ServerMessageID.ServerSettingNtf, new Server_Setting_Ntf
    {
        Infos = { SettingsOf(player).Select(setting => new SettingInfo { Key = setting.Key, Value = setting.Value }) },
    });

    static Dictionary<SettingType, string> SettingsOf(Player player) => player.Role.Part<Dictionary<SettingType, string>>("settings");

    static void Save(Player player, Client_Setting_Update update)
    {
        foreach (var info in update.Infos)
        {
            // A key that the enum doesn't define is skipped, while the other entries of the same
            // update still count.
            if (Enum.IsDefined(info.Key))
                SettingsOf(player)[info.Key] = info.Value;
        }
        player.Save();
    }
}
