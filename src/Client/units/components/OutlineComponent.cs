using Engine.Graphics;

namespace Game;

/// <summary>For scripts: lets a unit shine while it is switched on, and keeps to that when the unit looks otherwise.</summary>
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

    /// <summary>With a thin line.</summary>
    public bool PreLight
    {
        get => highlightScale == ScaleLevel1;
        set => UnitBase?.Skin?.SetHighlightScale(highlightScale = value ? ScaleLevel1 : ScaleLevel2);
    }

    public override void poolInitial()
    {
        base.poolInitial();
        (highlightColor, highlightScale) = (Color.Black, ScaleLevel1);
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
        UnitBase?.Skin?.SetHighlightColor(highlightColor);
        UnitBase?.Skin?.SetHighlightScale(highlightScale);
    }
}
