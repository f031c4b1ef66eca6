using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Signs: flat pictures of the UI that players hold up.</summary>
public abstract partial class LevelUnitManager
{
    const int MostSigns = 11;
    const string SignHolder = "drawRoot";
    const string SignSymbol = "SWAP_SIGN";

    /// <summary>Those that nobody shows; the next level uses them too.</summary>
    static readonly Stack<SceneObject> drawObjPool = new();

    static SceneObject? freeDrawObjs;

    /// <summary>An inactive object to keep them below.</summary>
    public SceneObject DrawObjPool => freeDrawObjs is { Alive: true }
        ? freeDrawObjs
        : freeDrawObjs = new SceneObject("__DrawObjPool") { Persistent = true, Active = false };

    public SceneObject PopDrawObj()
    {
        if (drawObjPool.TryPop(out var held) && held.Alive)
        {
            held.Transform.Reset();
            return held;
        }
        var sign = new SceneObject("sign", DrawObjPool.Transform);
        var renderer = sign.Add<SpriteRenderer>();
        renderer.Size = Vector2.One;
        if (ShaderConst.Instance.LoadShader("Tovrin/NewUnitShader") is { } shader)
            renderer.Material = new Material(shader);
        return sign;
    }

    public void PushDrawObj(SceneObject drawObj)
    {
        if (!drawObj.Alive)
            return;
        if (drawObjPool.Count >= MostSigns)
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
        if (!unit.Alive || unit.Skin.PrefabRootObj is not { } host)
            return;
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
