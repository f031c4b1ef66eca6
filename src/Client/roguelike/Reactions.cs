using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>Which dungeons the player may enter, and has passed.</summary>
    protected override void ON_Server_Instance_Team_Instance_Info_Ntf(Server_Instance_Team_Instance_Info_Ntf message) =>
        GameApp.Instance.GameData.DugeonInfo.ServerDungeonInfo = message.Clone();
}
