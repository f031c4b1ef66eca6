/*
 * Keeps an outline's colour and scale in fields, so that enabling the component or a change of the
 * unit's appearance can apply them to the skin again through Show.
 */
using Engine.Graphics;

namespace Game;

/// <summary>For scripts: outlines a unit while the component is enabled, even when the unit's appearance changes.</summary>
[ForScripts]
public sealed class OutlineComponent : BaseComponent
{
    const float ScaleLevel1 = 0.4f;
    const float ScaleLevel2 = 0.8f;

    Color highlightColor = Color.Black;
    float highlightScale = ScaleLevel1;

    public Color OutlineColor
    {
        get => highlightColor;
        set => UnitBase?.Skin?.SetHighlightColor(highlightColor = value);
    }

    /// <summary>Whether the outline is thin.</summary>
    public bool PreLight
    {
        // Exact comparison works because the field only ever holds one of the two constants.
        get => highlightScale == ScaleLevel1;
        set => UnitBase?.Skin?.SetHighlightScale(highlightScale = value ? ScaleLevel1 : ScaleLevel2);
    }

    public override void poolInitial()
    {
        // Pooled objects are reused, so the previous user's colour and scale must not remain.
        base.poolInitial();
        (highlightColor, highlightScale) = (Color.Black, ScaleLevel1);
    }

    public override void poolRecycle()
    {
        // Must precede the base call, which clears Parent; after that, UnitBase is null and the
        // outline would stay visible.
        UnitBase?.Skin?.ShowHighlight(show: false);
        base.poolRecycle();
    }

    public override void OnEnable()
    {
        base.OnEnable();
        UnitBase?.Skin?.ShowHighlight(Enable);
        if (Enable)
            Show();
    }

    public override void DoData()
    {
        if (!Enable)
            return;
        UnitBase?.Skin?.ShowHighlight(show: true);
        Show();
    }

    void Show()
    {
        UnitBase?.Skin?.SetHighlightColor(highlightColor);
        UnitBase?.Skin?.SetHighlightScale(highlightScale);
    }
}
