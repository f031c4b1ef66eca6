using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>The soft shadow at a unit's feet, in place of the one that follows from its picture.</summary>
[ForScripts]
[NotReplaceable]
public sealed class ShadowComponent : BaseComponent
{
    const float defaultShadowAlpha = 0.7f;
    const string Template = "Effect/1000/Prefabs/Shadow.prefab";

    /// <summary>Keeps it from flickering with the ground.</summary>
    const float AboveGround = 0.02f;

    static readonly int mainColor = ShaderValue.Number("_MainColor");

    Renderer? ShadowRender;
    SceneObject? SkinObj;
    CastShadow? replaced;
    Color mShadowColor = new(0, 0, 0, defaultShadowAlpha);
    bool mShow = true;
    float mShadowRange = 2;
    float mLightRange;

    public Color ShadowColor
    {
        get => mShadowColor;
        set
        {
            mShadowColor = value;
            ShadowRender?.Values().Set(mainColor, value);
        }
    }

    public bool Show
    {
        get => mShow;
        set
        {
            mShow = value;
            if (SkinObj != null)
                SkinObj.Active = value;
        }
    }

    /// <summary>Its size in units of the world.</summary>
    public float ShadowRange
    {
        get => mShadowRange;
        set
        {
            mShadowRange = value;
            if (ShadowRender != null)
                ShadowRender.Transform.LocalScale = new Vector3(value);
        }
    }

    public override void Initial()
    {
        if (GameApp.Instance.PrefabManager.GetPrefab(Template) is { } shadow)
            LoadShadowCompleteCB(shadow);
    }

    public void LoadShadowCompleteCB(SceneObject shadow)
    {
        if (poolDestroyed() || UnitBase?.Skin?.SkinObj is not { } skin)
        {
            GameApp.Instance.PrefabManager.Push(shadow);
            return;
        }
        SkinObj = shadow;
        shadow.Transform.SetParent(skin.Transform, keepWorldPlace: false);
        shadow.Transform.Reset();
        shadow.Transform.LocalPosition = new Vector3(0, AboveGround, 0);
        shadow.Active = mShow;
        ShadowRender = shadow.GetInChildren<Renderer>(inactiveToo: true);
        if (ShadowRender != null)
            ShadowRender.Enabled = IsUnitSeen;
        ShadowColor = mShadowColor;
        ShadowRange = mShadowRange;
        replaced = UnitBase.Skin.PrefabRootObj?.GetInChildren<CastShadow>(inactiveToo: true);
        if (replaced != null)
            replaced.ShadesFoot = false;
    }

    /// <summary>Nobody is seen by his shadow alone: it comes with his picture, and then stays.</summary>
    public override void Update()
    {
        if (ShadowRender is { Enabled: false } && IsUnitSeen)
            ShadowRender.Enabled = true;
    }

    public void SetRange(float range)
    {
        if (range != mLightRange)
            ShadowRange = range;
        mLightRange = range;
    }

    /// <summary>Lays it flat again.</summary>
    public void ResetShadowAngle()
    {
        if (SkinObj != null)
            SkinObj.Transform.EulerAngles = Vector3.Zero;
    }

    public override void Destroy()
    {
        base.Destroy();
        GiveBack();
    }

    /// <summary>A component that is taken from its unit comes here before its end.</summary>
    public override void poolRecycle()
    {
        base.poolRecycle();
        GiveBack();
        mShadowColor = new Color(0, 0, 0, defaultShadowAlpha);
        (mLightRange, mShow, mShadowRange) = (0, true, 2);
    }

    bool IsUnitSeen => UnitBase?.Skin is { FirstLoadLock: false } skin
        && skin.WexaAnimRender is null or { AssetList.Count: 0 } or { mTextureLoaded: true };

    void GiveBack()
    {
        GameApp.Instance.PrefabManager.Push(SkinObj);
        if (replaced != null)
            replaced.ShadesFoot = true;
        (SkinObj, ShadowRender, replaced) = (null, null, null);
    }
}
