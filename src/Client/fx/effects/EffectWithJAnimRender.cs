using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>An effect that is attached to a symbol of its owner's animation.</summary>
[ForScripts]
public sealed class EffectWithJAnimRender : EffectBase
{
    SceneObject? attachedObject;
    string attachedSymbol = "";
    Vector3 ownOffset;

    JAnimRender? Figure => OwnerUnit?.Skin?.WexaAnimRender is { Alive: true } figure ? figure : null;

    /// <summary>Attaches the effect, if the unit has an animation.</summary>
    public void CreateJAnimEffect(string symbol, Vector3 offset)
    {
        ResetJAnim();
        if (Figure != null)
            attachedObject = GameApp.Instance.PrefabManager.GetPrefab(currentResPath);
        Attach(symbol, offset);
    }

    /// <summary>For scripts: attaches the effect to another symbol.</summary>
    public EffectWithJAnimRender SetSymbol(string symbol) => Attach(symbol, ownOffset);

    /// <summary>For scripts. Moves everything that is attached to the symbol.</summary>
    public EffectWithJAnimRender SetOffset(Vector3 offset) => Attach(attachedSymbol, offset);

    public override void Destroy()
    {
        base.Destroy();
        ResetJAnim();
    }

    EffectWithJAnimRender Attach(string symbol, Vector3 offset)
    {
        (attachedSymbol, ownOffset) = (symbol, offset);
        if (attachedObject != null && Figure is { } figure)
            JAnimRenderAttachSymbols.Attach(attachedObject, figure.Object, symbol, offset);
        return this;
    }

    void ResetJAnim()
    {
        attachedObject?.DestroyNow();
        attachedObject = null;
    }
}
