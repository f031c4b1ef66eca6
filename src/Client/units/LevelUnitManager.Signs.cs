/*
 * Lends out sprite objects that units hold up as signs and takes them back for reuse. SetDrawObj
 * puts a picture on a sign, fetching one through PopDrawObj if the caller has none; BindDrawObj
 * then hangs it on a unit, and PushDrawObj takes it back. The pool and its root are static, so all
 * levels share them.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Signs: flat UI images that players hold up.</summary>
public abstract partial class LevelUnitManager
{
    const int MaxPooledSigns = 11;
    const string SignHolder = "drawRoot";
    const string SignSymbol = "SWAP_SIGN";

    /// <summary>Unused signs. They outlive the level.</summary>
    static readonly Stack<SceneObject> drawObjPool = new();

    static SceneObject? drawObjRoot;

    /// <summary>The inactive parent of unused signs.</summary>
    public SceneObject DrawObjPool => drawObjRoot is { Alive: true }
        ? drawObjRoot
        : drawObjRoot = new SceneObject("__DrawObjPool") { Persistent = true, Active = false };

    public SceneObject PopDrawObj()
    {
        // Only the top entry is tried. If it was destroyed while in the pool, it is dropped and a
        // new sign is made.
        if (drawObjPool.TryPop(out var pooled) && pooled.Alive)
        {
            // The sprite of the last use is still set; SetDrawObj replaces it.
            pooled.Transform.Reset();
            return pooled;
        }
        var sign = new SceneObject("sign", DrawObjPool.Transform);
        var renderer = sign.Add<SpriteRenderer>();
        renderer.Size = Vector2.One;
        if (ShaderConst.Instance.LoadShader("Tovrin/NewUnitShader") is { } shader)
            renderer.Material = new Material(shader);
        return sign;
    }

    /// <summary>
    /// Give up the reference after this call, as the next PopDrawObj may hand the same object to
    /// another user.
    /// </summary>
    public void PushDrawObj(SceneObject drawObj)
    {
        if (!drawObj.Alive)
            return;
        // With 11 signs in the pool, a twelfth is destroyed instead.
        if (drawObjPool.Count >= MaxPooledSigns)
        {
            drawObj.DestroyNow();
            return;
        }
        drawObj.Transform.SetParent(DrawObjPool.Transform);
        drawObjPool.Push(drawObj);
    }

    public SceneObject SetDrawObj(SceneObject? drawObj, string url)
    {
        drawObj ??= PopDrawObj();
        drawObj.Get<SpriteRenderer>()!.Sprite = GameApp.Instance.FairyManager.GetPicture(url);
        return drawObj;
    }

    public void BindDrawObj(SceneObject drawObj, UnitBase unit)
    {
        // Without a living unit and its prefab object, the sign keeps its parent and stays with
        // the caller.
        if (!unit.Alive || unit.Skin.PrefabRootObj is not { } host)
            return;
        // Searching by name reuses the holder of an earlier sign, so repeated binding doesn't pile
        // up holders.
        var holder = host.Transform.Find(SignHolder)?.Object
            ?? GameApp.Instance.PrefabManager.PopEmptyGameObject(PrefabManager.GAMEOBJECT_TYPE.DEFAULT_EMPTY);
        holder.Name = SignHolder;
        holder.Active = true;
        holder.Transform.SetParent(host.Transform, keepWorldPlace: false);
        holder.Transform.Reset();
        var follower = holder.GetOrAdd<JAnimRenderAttachSymbols>();
        follower.mOffset = new Vector3(0, 0, -0.02f);
        follower.Symbols = SignSymbol;
        follower.Enabled = true;
        drawObj.Transform.SetParent(holder.Transform, keepWorldPlace: false);
        drawObj.Transform.Reset();
        unit.Skin.DrawObj = drawObj;
    }
}
