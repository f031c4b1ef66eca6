using System.Numerics;

namespace Game;

/// <summary>Attaches the figures of carried units to symbols of their carriers.</summary>
public partial class UnitSkinBase
{
    const float AnimOffsetStep = 0.003f;

    /// <summary>Attaches this unit to its carrier as soon as the carrier exists.</summary>
    public virtual void SetupOwner()
    {
        // This skin has an owner as soon as the server names one; the unit itself, once that owner has appeared.
        if (!HasOwner || Parent!.HasOwner || GameApp.Instance.UnitManager.GetUnitByObjId(Parent.Data!.OwnerID) is not { } owner)
            return;
        Parent.ApplyOwner(owner);
        if (!Parent.HasOwner)
            RemoveAttachSymbols();
        if (!Parent.HasOwner || owner.Skin == null)
            return;
        owner.ApplyCurrent2Owner(Parent);
        Refresh();
        UpdateSymbolsPos();
        if (PrefabRootObj != null)
            PrefabRootObj.Transform.LocalPosition += new Vector3(0, 0, AnimOffsetStep * Parent.Data.AnimOffset);
        UpdateAnimScalar();
    }

    /// <summary>Attaches another unit's figure to one or more symbols of this one.</summary>
    public virtual void AttachSymbols(UnitSkinBase child, string symbols, Vector3 offset)
    {
        if (PrefabRootObj == null || child.SkinObj == null || child.SkinObj.Transform.Parent == PrefabRootObj.Transform)
            return;
        child.SkinObj.Transform.SetParent(PrefabRootObj.Transform, keepWorldPlace: false);
        child.SkinObj.Transform.Reset();
        child.PrefabRootObj?.Transform.Reset();
        var attached = child.SkinObj.GetOrAdd<JAnimRenderAttachSymbols>();
        attached.jRender = child.WexaAnimRender;
        attached.mOffset = offset;
        attached.Symbols = symbols;
        attached.Enabled = true;
        WexaAnimRender?.UpdateAttachSymbols();
        WexaAnimRender?.DoUpdate();
        child.AttachSymbolsComplete();
    }

    public virtual void AttachSymbolsComplete() => Face2Camera();

    /// <summary>Detaches the figure. It stays at its position, upright and at its normal size.</summary>
    public virtual void RemoveAttachSymbols()
    {
        if (SkinObj == null || SkinObj.Transform.Parent == GameApp.Instance.UnitManager.Root.Transform)
            return;
        var carrier = SkinObj.Transform.Parent?.Object.Get<JAnimRender>();
        if (SkinObj.Get<JAnimRenderAttachSymbols>() is { } attached)
        {
            position = SkinObj.Transform.Position;
            attached.Destroy();
        }
        SkinObj.Transform.SetParent(GameApp.Instance.UnitManager.Root.Transform);
        carrier?.AttachSymbolsUpdate();
        SkinObj.Transform.Reset();
        PrefabRootObj?.Transform.Reset();
        recordLastPosition = nowhere;
        UpdateAnimScalar();
        FixTexRepeatError();
        Face2Camera();
        Position = position;
    }

    public virtual void UpdateSymbolsPos()
    {
        if (WexaAnimRender == null || Parent?.Data is not { } data)
            return;
        WexaAnimRender.RotationY = data.Prop[ValueType.PropRotation];
        WexaAnimRender.UpdateAttachSymbols();
        if (!IsFlat)
            return;

        // Units on something flat still face the camera.
        foreach (var carried in Parent.SubUnit)
            carried.Skin?.Face2Camera();
    }

    /// <summary>Leaves the carried units in the world when this one is destroyed.</summary>
    void ReleaseCarried()
    {
        foreach (var carried in Parent!.SubUnit)
        {
            if (!carried.Alive)
                continue;
            carried.RemoveOwner();
            carried.Skin.RemoveAttachSymbols();
        }
    }
}
