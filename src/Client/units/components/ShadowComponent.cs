/*
 * Fetches a shadow prefab, hangs it under the unit's skin and switches off the foot shading of the
 * figure's own CastShadow while the component is in use. Initial gets the prefab and
 * LoadShadowCompleteCB attaches it; Update then turns the renderer on once the figure can be seen.
 * The setters store their values even while there is no shadow object, and attaching applies them.
 * poolRecycle hands the object back and restores the foot shading and the default values.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>A soft shadow at a unit's feet. It replaces the shadow that is drawn from the unit's image.</summary>
[ForScripts]
public sealed class ShadowComponent : BaseComponent
{
    const float DefaultShadowAlpha = 0.7f;
    const string Template = "Effect/1000/Prefabs/Shadow.prefab";

    /// <summary>Prevents flickering with the ground.</summary>
    const float AboveGround = 0.02f;

    static readonly int mainColor = ShaderValue.Id("_MainColor");

    Renderer? shadowRender;
    SceneObject? skinObj;
    CastShadow? replaced;
    Color shadowColor = new(0, 0, 0, DefaultShadowAlpha);
    bool show = true;
    float shadowRange = 2;
    float lastRange;

    public Color ShadowColor
    {
        get => shadowColor;
        set
        {
            shadowColor = value;
            shadowRender?.Values().Set(mainColor, value);
        }
    }

    public bool Show
    {
        get => show;
        set
        {
            show = value;
            if (skinObj != null)
                skinObj.Active = value;
        }
    }

    /// <summary>The size in world units.</summary>
    public float ShadowRange
    {
        get => shadowRange;
        set
        {
            shadowRange = value;
            if (shadowRender != null)
                shadowRender.Transform.LocalScale = new Vector3(value);
        }
    }

    public override void Initial()
    {
        if (GameApp.Instance.PrefabManager.GetPrefab(Template) is { } shadow)
            LoadShadowCompleteCB(shadow);
    }

    public void LoadShadowCompleteCB(SceneObject shadow)
    {
        // Without a skin there is nothing to attach to, so the object goes straight back and the
        // fields stay null.
        if (poolDestroyed() || UnitBase?.Skin?.SkinObj is not { } skin)
        {
            GameApp.Instance.PrefabManager.Push(shadow);
            return;
        }
        skinObj = shadow;
        shadow.Transform.SetParent(skin.Transform, keepWorldPlace: false);
        shadow.Transform.Reset();
        shadow.Transform.LocalPosition = new Vector3(0, AboveGround, 0);
        shadow.Active = show;
        shadowRender = shadow.GetInChildren<Renderer>(inactiveToo: true);
        if (shadowRender != null)
            shadowRender.Enabled = IsUnitVisible;
        // Assigning the stored values runs the setters, which now reach the renderer and apply
        // what was set before it existed.
        ShadowColor = shadowColor;
        ShadowRange = shadowRange;
        replaced = UnitBase.Skin.PrefabRootObj?.GetInChildren<CastShadow>(inactiveToo: true);
        if (replaced != null)
            replaced.ShadesFoot = false;
    }

    /// <summary>The shadow appears together with the figure, not before it.</summary>
    public override void Update()
    {
        if (shadowRender is { Enabled: false } && IsUnitVisible)
            shadowRender.Enabled = true;
    }

    public void SetRange(float range)
    {
        // Compares with the range last passed here, not with the current size: after SetRange(3)
        // and ShadowRange = 5, another SetRange(3) leaves 5.
        if (range != lastRange)
            ShadowRange = range;
        lastRange = range;
    }

    /// <summary>Lays the shadow flat again.</summary>
    public void ResetShadowAngle()
    {
        if (skinObj != null)
            skinObj.Transform.EulerAngles = Vector3.Zero;
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        GameApp.Instance.PrefabManager.Push(skinObj);
        if (replaced != null)
            replaced.ShadesFoot = true;
        (skinObj, shadowRender, replaced) = (null, null, null);
        shadowColor = new Color(0, 0, 0, DefaultShadowAlpha);
        (lastRange, show, shadowRange) = (0, true, 2);
    }

    /// <summary>
    /// True once the skin's first load is over and its texture is there. A skin without a renderer,
    /// or with an empty asset list, has no texture to wait for.
    /// </summary>
    bool IsUnitVisible => UnitBase?.Skin is { FirstLoadLock: false } skin
        && skin.WexaAnimRender is null or { AssetList.Count: 0 } or { mTextureLoaded: true };
}
