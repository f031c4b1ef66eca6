using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Attached to a symbol of its owner's animation.</summary>
[ForScripts]
public sealed class EffectWithJAnimRender : EffectBase
{
    SceneObject? figureObj;
    string attachedSymbol = "";
    Vector3 ownOffset;

    JAnimRender? Figure => OwnerUnit?.Skin?.WexaAnimRender is { Alive: true } figure ? figure : null;

    /// <summary>Attaches the effect, if the unit has an animation.</summary>
    public void CreateJAnimEffect(string symbol, Vector3 offset)
    {
        ResetJAnim();
        if (Figure != null)
            figureObj = GameApp.Instance.PrefabManager.GetPrefab(currentResPath);
        Hang(symbol, offset);
    }

    /// <summary>For scripts: attaches the effect to another symbol.</summary>
    public EffectWithJAnimRender SetSymbol(string symbol) => Hang(symbol, ownOffset);

    /// <summary>For scripts. Moves everything that is attached to the symbol.</summary>
    public EffectWithJAnimRender SetOffset(Vector3 offset) => Hang(attachedSymbol, offset);

    public override void Destroy()
    {
        base.Destroy();
        ResetJAnim();
    }

    EffectWithJAnimRender Hang(string symbol, Vector3 offset)
    {
        (attachedSymbol, ownOffset) = (symbol, offset);
        if (figureObj != null && Figure is { } figure)
            JAnimRenderAttachSymbols.Hang(figureObj, figure.Object, symbol, offset);
        return this;
    }

    void ResetJAnim()
    {
        figureObj?.DestroyNow();
        figureObj = null;
    }
}
