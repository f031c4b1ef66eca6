/*
 * Shakes the level's camera on the server's request; without a level, nothing happens.
 */
using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>
    /// Both values arrive in thousandths: a Duration of 1500 shakes for 1.5 seconds.
    /// </summary>
    protected override void ON_Server_ShakeCamera_Res(Server_ShakeCamera_Res message) =>
        GameApp.Instance.LevelManager?.CameraCtrl?.ShakeCamera(message.Duration / 1000f, message.Speed / 1000f);
}
