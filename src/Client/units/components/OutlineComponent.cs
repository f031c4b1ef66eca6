using Engine.Graphics;

namespace Game;

/// <summary>For scripts: lets a unit shine while it is switched on, and keeps to that when the unit looks otherwise.</summary>
[ForScripts]
public sealed class OutlineComponent : BaseComponent
{
    const float SCALE_LEVEL1 = 0.4f;
    const float SCALE_LEVEL2 = 0.8f;

    Color mHighlightColor = Color.Black;
    float mHighlightScale = SCALE_LEVEL1;

    public Color OutlineColor
    {
        get => mHighlightColor;
        set => UnitBase?.Skin?.SetHighlightColor(mHighlightColor = value);
    }

    /// <summary>With a thin line.</summary>
    public bool PreLight
    {
        get => mHighlightScale == SCALE_LEVEL1;
        set => UnitBase?.Skin?.SetHighlightScale(mHighlightScale = value ? SCALE_LEVEL1 : SCALE_LEVEL2);
    }

    public override void poolInitial()
    {
        base.poolInitial();
        (mHighlightColor, mHighlightScale) = (Color.Black, SCALE_LEVEL1);
    }

    public override void poolRecycle()
    {
        UnitBase?.Skin?.ShowHighlight(false);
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
        UnitBase?.Skin?.ShowHighlight(true);
        Show();
    }

    void Show()
    {
        UnitBase?.Skin?.SetHighlightColor(mHighlightColor);
        UnitBase?.Skin?.SetHighlightScale(mHighlightScale);
    }
}
