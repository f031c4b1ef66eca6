using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>The game's reactions to the game server's messages; each stands in the folder whose state it changes.</summary>
[ForScripts]
public sealed partial class GTovrinProtocolImpl : GTovrinBase
{
    /// <summary>Sends any message that the game server knows.</summary>
    public static bool GSendNetMessage(IMessage message) =>
        GNetUtil.LuaSendSimpleNetMessage(message, GGameTcpConnect.Name);

    // Too many of these come in to print them.
    protected override void Print_Server_AnimState_Play(Server_AnimState_Play message) { }

    protected override void Print_Server_AnimState_Update(Server_AnimState_Update message) { }
}
