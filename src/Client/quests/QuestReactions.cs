/*
 * Hands the server's trigger positions unchanged to the trigger manager of GameApp.
 */
using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_Trigger_Position_Ntf(Server_Trigger_Position_Ntf message) =>
        GameApp.Instance.TriggerManger.UpdateTriggerPosition(message);
}
