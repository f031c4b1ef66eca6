using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>Projectiles and lightning between units.</summary>
public sealed partial class EffectManager
{
    /// <summary>The lightning lasts until it is cancelled, or one of its units is gone.</summary>
    const int Endless = -1;

    /// <summary>The lightning that the server can cancel, the oldest first.</summary>
    readonly List<EffectChainLighting> lightnings = [];

    public void CreateBullet(Server_Show_2DProjectile_Rsp shot)
    {
        var units = GameApp.Instance.UnitManager;
        if (units.GetUnitByObjId(shot.Ownerid) is not { Alive: true } shooter
            || DBManager.Getinstance().GetRescli_effect(shot.Effectname) is not { } row)
            return;
        var bullet = CreateEffect<EffectBullet>(shooter, row);
        bullet.SetLifeTime(shot.Lefttime / 100f);
        if (shot.Startpos != null)
            bullet.SetHeight(0);
        bullet.SetStart(shot.Startpos is { } start ? FromHundredths(start) : shooter.Skin.Position);
        if (shot.Targetpos is { } end)
            bullet.SetEndPos(FromHundredths(end));
        if (shot.Targetid == 0)
            bullet.SetEndHeight(0);
        else if (units.GetUnitByObjId(shot.Targetid) is { Alive: true } target)
        {
            bullet.SetEndTarget(target);
            if (target.Skin.WexaAnimRender is { Alive: true } figure)
                bullet.SetEndHeight(figure.mBoundBox.Max.Y / 2);
        }
        bullet.AfterEffectID = shot.Boomeffect;
        bullet.Start();
    }

    public void CreateLineEffect(Server_Show_LineEffect_Rsp line)
    {
        if (line.Cancel)
        {
            RemoveChainLighting([.. line.Points]);
            return;
        }
        if (line.Points.Count == 0 || DBManager.Getinstance().GetRescli_effect(line.Effectname) is not { } row)
            return;
        var lightning = CreateEffect<EffectChainLighting>(row);
        lightning.SetLifeTime(line.Lifetime == Endless ? Endless : line.Lifetime / 1000f);
        foreach (uint objId in line.Points)
            lightning.AddTarget(objId);
        lightning.Start();
        lightnings.Add(lightning);
    }

    /// <summary>Ends the oldest lightning that connects all of these units.</summary>
    public void RemoveChainLighting(List<uint> objIds) =>
        RemoveChainLighting(lightnings.Find(lightning => lightning.ContainsTarget(objIds)), destroy: true);

    /// <param name="destroy">Whether to end the lightning. Otherwise, it continues, but the server can't cancel it any more.</param>
    public void RemoveChainLighting(EffectChainLighting? lightning, bool destroy)
    {
        if (lightning == null)
            return;
        lightnings.Remove(lightning);
        if (destroy)
            lightning.Destroy();
    }

    static Vector3 FromHundredths(position32 position) => new Vector3(position.X, position.Y, position.Z) / 100;
}
