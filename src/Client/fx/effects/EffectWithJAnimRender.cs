using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Hangs on a symbol of its owner's figure and moves with it.</summary>
[ForScripts]
public sealed class EffectWithJAnimRender : EffectBase
{
    SceneObject? mJAnimObj;

    /// <summary>Shows it there, if the unit has a figure.</summary>
    public void CreateJAnimEffect(string symbol, Vector3 offset)
    {
        ResetJAnim();
        if (OwnerUnit?.Skin?.WexaAnimRender is not { Alive: true } figure)
            return;
        mJAnimObj = GameApp.Instance.PrefabManager.GetPrefab(currentResPath);
        JAnimRenderAttachSymbols.Hang(mJAnimObj, figure.Object, symbol, offset);
    }

    public override void Destroy()
    {
        base.Destroy();
        ResetJAnim();
    }

    void ResetJAnim()
    {
        mJAnimObj?.DestroyNow();
        mJAnimObj = null;
    }
}
