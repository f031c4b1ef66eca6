using System.Numerics;
using Engine;
using Game;

namespace Play.Scenes;

/// <summary>
/// Repeats an effect on a unit in the valley, or over the whole screen: <c>scene effect fight_hit</c>.
/// </summary>
public sealed class Effect : LevelScene
{
    const double SecondsBetween = 2;
    const int Player = 1;

    double next;

    protected override string Map => "valley";

    protected override void Furnish(WorldMapManager map)
    {
        GameApp.Instance.GameData.Self.SelfUserId = Player;
        Crowd.AddUnit(Player, "player", Vector3.Zero, direction: 0, "idle_loop");
        Crowd.AddUnit(Player + 1, "dockhare", new Vector3(-2, 0, 0), direction: 0, "idle_loop");
    }

    protected override void Draw()
    {
        var effects = GameApp.Instance.EffectManager;
        if (GameApp.Instance.UnitManager.Self is not { Alive: true } player || Clock.GameTime < next)
            return;
        next = Clock.GameTime + SecondsBetween;
        var effect = effects.CreateEffect<EffectWithOwner>(player, Subject).SetOffset(new Vector3(0, 0.8f, 0));
        effect.SetLifeTime((float)SecondsBetween).Start();

        // Only a loaded effect shows whether it covers the whole screen. A full-screen effect is only started once, and doesn't end.
        if (effect.EffectGameObjectRoot is not { } shown || shown.Transform.Children is not [{ Object.Layer: EffectAllScreen.Layer }, ..])
            return;
        effect.Destroy();
        effects.CreateEffect<EffectAllScreen>(null, Subject).SetScale(CameraEffect.DEFAULT_ALL_SCRREN_EFFECT_SCALE).Start();
        next = double.MaxValue;
    }
}
