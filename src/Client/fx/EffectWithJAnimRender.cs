using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>An effect that follows a symbol of a unit's animation.</summary>
/// <param name="name">Of its template.</param>
[ForScripts]
public sealed class EffectWithJAnimRender(UnitBase owner, string name)
{
    SceneObject? mJAnimObj;

    /// <summary>Shows it there, if the unit has a picture.</summary>
    public void CreateJAnimEffect(string symbol, Vector3 offset)
    {
        Destroy();
        if (owner.Skin?.WexaAnimRender is not { Alive: true } figure)
            return;
        mJAnimObj = GameApp.Instance.PrefabManager.GetPrefab($"Effect/1001/Prefabs/{name}.prefab");
        JAnimRenderAttachSymbols.Hang(mJAnimObj, figure.Object, symbol, offset);
    }

    public void Destroy() => mJAnimObj?.DestroyNow();
}
