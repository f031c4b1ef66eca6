using Tovrin;

namespace Game;

/// <summary>The dungeons that the player can choose.</summary>
[ForScripts]
public sealed class DugeonInfoData
{
    /// <summary>The server's latest word on them; none before the first.</summary>
    public Server_Instance_Team_Instance_Info_Ntf? ServerDungeonInfo { get; set; }
}
