using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>The effects that are to be seen in the world.</summary>
public interface IEffectManager
{
    void Update();

    void Destroy();

    /// <summary>Shows an effect on a unit for some seconds.</summary>
    void ShowEffect(UnitBase unit, string name, float lifeTime) { }

    /// <summary>Shows an animated effect that follows a symbol of the unit.</summary>
    void AttachEffect(UnitBase unit, string name, string symbol, Vector3 offset) { }

    /// <summary>Shows the effect of that row on a unit, until it is stopped.</summary>
    void CreateEffectById(UnitBase unit, int effectId, Vector3 offset) { }

    void StopEffectById(uint objId, int effectId) { }

    void StopEffectByIdDelayFrame(uint objId, int effectId, int frames) { }

    /// <summary>Ends all animated effects of a unit.</summary>
    void RemoveUnitEffect(UnitBase unit) { }

    /// <summary>Keeps an object in the scene for some frames before it goes back to its pool.</summary>
    void DelayDestoryGameObj(SceneObject gameObject, int frames);
}
