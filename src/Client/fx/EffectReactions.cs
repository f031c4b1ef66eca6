/*
 * Hands the server's projectile and line effect messages unchanged to the effect manager, which
 * creates the effects.
 */
using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_Show_2DProjectile_Rsp(Server_Show_2DProjectile_Rsp message) =>
        GameApp.Instance.EffectManager.CreateBullet(message);

    protected override void ON_Server_Show_LineEffect_Rsp(Server_Show_LineEffect_Rsp message) =>
        GameApp.Instance.EffectManager.CreateLineEffect(message);
}
