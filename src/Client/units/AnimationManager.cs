using System.Numerics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Creates animated objects that aren't units, and attaches objects to the symbols of figures.</summary>
[ForScripts]
public sealed partial class AnimationManager : Singleton<AnimationManager>
{
    /// <summary>The bank of the animations that <see cref="Attach"/> creates. In the game, these are only signals on hats.</summary>
    const string Signal = "signal";

    /// <summary>The distance between the layers of a figure, so that attached objects fit in between.</summary>
    const float LayerSpace = 0.3f;

    /// <summary>Attaches an animation to a unit's figure, or moves it if it is attached already.</summary>
    public void AttachPlayerSymbol(uint objId, string assetName, string symbols, Vector3 offset)
    {
        if (GameApp.Instance.UnitManager.GetUnitByObjId(objId) is not { Alive: true, IsGhost: false, Skin.PrefabRootObj: { } figure })
            return;
        var follower = Attach(figure, assetName, symbols, offset);
        follower.mUpdateFaceDir = true;
        follower.jRender!.Transform.LocalScale = new Vector3(UnitSkinBase.ModelScale);
        follower.jRender.DoUpdate();
    }

    public void RemovePlayerSymbols(uint objId, string assetName) =>
        GameApp.Instance.UnitManager.GetUnitByObjId(objId)?.Skin?.PrefabRootObj?.Transform.Find(assetName)?.Object.DestroyNow();

    /// <summary>Attaches an animation to a figure in a window.</summary>
    /// <param name="goWrapper">The display that shows the figure.</param>
    public void AttachUISymbols(
        SceneObject? gameObject, SceneDisplay? goWrapper, string assetName, string symbols, Vector3 offset)
    {
        if (gameObject == null)
            return;
        Attach(gameObject, assetName, symbols, offset).jRender!.DoUpdate();
        goWrapper?.HideFromWorld();
        gameObject.Get<JAnimRender>()?.UpdateAttachSymbols();
    }

    public void RemoveUISymbols(SceneObject? gameObject)
    {
        while (gameObject?.Transform.Children is [.., var last])
            last.Object.DestroyNow();
    }

    /// <summary>Attaches an effect to a figure.</summary>
    /// <param name="effect">The name of the effect's template.</param>
    public void AttachEffect(SceneObject obj, string effect, string symbol, Vector3 offset) =>
        AvatarAttachObj(GameApp.Instance.PrefabManager.GetPrefab($"Effect/1001/Prefabs/{effect}.prefab"), obj, symbol, offset);

    public void AvatarAttachObj(SceneObject attachObj, SceneObject obj, string symbol, Vector3 offset) =>
        JAnimRenderAttachSymbols.Attach(attachObj, obj, symbol, offset);

    public void UIAvatarAttachObj(SceneObject attachObj, SceneObject obj, SceneDisplay goWrapper, string symbol, Vector3 offset) =>
        UtilFunc.UIAvatarAttachObj(attachObj, obj, goWrapper, symbol, offset);

    /// <summary>Removes everything that is attached to a symbol of a figure.</summary>
    public void RemoveAttachSymbol(SceneObject obj, string symbol) =>
        JAnimRenderAttachSymbols.FigureOf(obj).Transform.Find(symbol)?.Object.DestroyNow();

    JAnimRenderAttachSymbols Attach(SceneObject figure, string asset, string symbols, Vector3 offset)
    {
        if (figure.Get<JAnimRender>() is { } carrier)
            carrier.mLayerSpace = LayerSpace;
        var follower = JAnimRenderAttachSymbols.Follow(figure, asset, symbols, offset);
        if (follower.Transform.Find(JAnimRenderAttachSymbols.FigureName) != null)
            return follower;
        var shown = GetJAnimGoByAsset(asset, bLoadAsync: false, bIsUI: true);
        shown.Name = JAnimRenderAttachSymbols.FigureName;
        shown.Transform.SetParent(follower.Transform, keepWorldPlace: false);
        shown.Transform.Reset();
        var animation = follower.jRender = shown.Get<JAnimRender>()!;
        animation.SetBank(Signal);
        (animation.mLayerSpace, animation.PlayLoop) = (LayerSpace, true);
        return follower;
    }
}
