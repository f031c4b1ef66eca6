using Engine.Graphics;

namespace Game;

/// <summary>Decides whether a unit's figure is visible. Nothing else activates or deactivates its object.</summary>
sealed class FigureVisibility(UnitSkinBase skin)
{
    /// <summary>The server, a story or a script hides the unit.</summary>
    public bool IsHidden { get; set; }

    /// <summary>A script has removed the unit from the scene, together with its collisions.</summary>
    public bool IsRemoved { get; set; }

    public bool IsVisible => !(IsHidden || IsRemoved || HasFadedOut || WaitsForCarrier || IsHiddenByCarrier);

    bool HasFadedOut => skin is { IsFading: false, TargetMutiColor: var color } && color == Color.Clear;

    bool WaitsForCarrier => skin.HasOwner && !skin.Parent!.HasOwner;

    bool IsHiddenByCarrier => skin.Parent?.Owner is { } carrier && !(carrier.ShowsCarried && UnitBase.ChildVisable);

    /// <summary>Called each frame, and after changes that must be visible at once.</summary>
    public void Update()
    {
        if (skin.SkinObj != null)
            skin.SkinObj.Active = IsVisible;
    }

    public void Reset() => IsHidden = IsRemoved = false;
}
