using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>Reacts to the game server's messages. Each reaction is in the folder whose state it changes.</summary>
[ForScripts]
public sealed partial class GTovrinProtocolImpl : GTovrinBase
{
    /// <inheritdoc cref="GLogManager.BShowPropLog"/>
    public static bool BShowPropLog
    {
        get => GLogManager.BShowPropLog;
        set => GLogManager.BShowPropLog = value;
    }

    /// <summary>Sends a message to the game server.</summary>
    public static bool GSendNetMessage(IMessage message) =>
        GNetUtil.LuaSendSimpleNetMessage(message, GGameTcpConnect.Name);

    // These messages are too frequent to be printed.
    protected override void Print_Server_AnimState_Play(Server_AnimState_Play message) { }

    protected override void Print_Server_AnimState_Update(Server_AnimState_Update message) { }
}
