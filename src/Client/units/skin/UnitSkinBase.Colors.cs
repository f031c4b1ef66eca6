using System.Numerics;
using Engine;
using Engine.Graphics;

namespace Game;

/// <summary>
/// Changes the figure's colours, at once or gradually. The added colour and the multiplied colour ("MutiColor") share one duration.
/// </summary>
public partial class UnitSkinBase
{
    const float Idle = -1;

    Color targetAddColor;
    Color targetMutiColor;
    bool isFadingAddColor;
    bool isFadingColor;

    internal bool IsFading => isFadingColor;

    /// <summary>How many seconds the current change of colour takes; -1 if no colour is changing.</summary>
    public float ChangeColorDuration { get; private set; }

    public double ChangeColorDurationStartTime { get; private set; }

    /// <summary>The added colour at the start of its change.</summary>
    public Color OriAddColor { get; private set; }

    /// <summary>The multiplied colour at the start of its change.</summary>
    public Color OriMutiColor { get; private set; }

    public Color TargetAddColor
    {
        get => targetAddColor;
        set
        {
            isFadingAddColor |= targetAddColor != value;
            targetAddColor = value;
        }
    }

    public Color TargetMutiColor
    {
        get => targetMutiColor;
        set
        {
            isFadingColor |= targetMutiColor != value;
            targetMutiColor = value;
        }
    }

    public virtual void SetMutiColor(Color color)
    {
        if (WexaAnimRender != null)
            WexaAnimRender.ModelColor = color;
    }

    public virtual void SetAddColor(Color color)
    {
        if (WexaAnimRender != null)
            WexaAnimRender.AddColor = color;
    }

    public virtual void SetMutiColorImmediately(Color color)
    {
        TargetMutiColor = color;
        ChangeColorDuration = 0;
        LearpColorAnim();
    }

    /// <summary>Fades to a colour. <see cref="Color.Clear"/> hides the unit when the fade ends.</summary>
    public virtual void DoLocalColorAnim(float duration, Color target)
    {
        if (isFadingAddColor)
            SetAddColor(TargetAddColor); // Both colours share one duration, so this change ends early.
        TargetMutiColor = target;
        OriMutiColor = WexaAnimRender?.ModelColor ?? Color.White;
        (isFadingColor, isFadingAddColor) = (true, false);
        StartColorChange(duration);
        LearpColorAnim();
    }

    /// <summary>Changes all symbols that have a colour of their own.</summary>
    public virtual void SetHighlightColor(Color color) => WexaAnimRender?.OverrideSymbolsColor(color);

    public virtual void ShowHighlight(bool show)
    {
        if (WexaAnimRender == null || WexaAnimRender.BShowHightLight == show)
            return;
        WexaAnimRender.BShowHightLight = show;
        WexaAnimRender.Invalidate();
    }

    /// <summary>Does nothing, unless scripts replace it.</summary>
    public virtual void SetHighlightScale(float scale) { }

    public virtual void SetNoLigth(bool noLight)
    {
        if (WexaAnimRender != null)
            WexaAnimRender.NoLight = noLight;
    }

    /// <param name="factor">From 0 for fully visible to 1 for invisible.</param>
    public virtual void SetDissolveFactor(float factor)
    {
        if (WexaAnimRender == null)
            return;
        WexaAnimRender.DissolveFactor = Math.Clamp(factor, 0, 1);
        WexaAnimRender.Invalidate();
    }

    void StartColorChange(float duration)
    {
        ChangeColorDuration = duration;
        ChangeColorDurationStartTime = duration == 0 ? 0 : Clock.GameTime;
    }

    void LearpColorAnim()
    {
        if (ChangeColorDuration == Idle)
            return;
        float elapsed = (float)(Clock.GameTime - ChangeColorDurationStartTime);
        if (isFadingAddColor)
        {
            SetAddColor(Blend(OriAddColor, TargetAddColor, elapsed));
            isFadingAddColor = !EndIfDone(elapsed);
        }
        if (!isFadingColor)
            return;
        SetMutiColor(Blend(OriMutiColor, TargetMutiColor, elapsed));
        isFadingColor = !EndIfDone(elapsed);
    }

    bool EndIfDone(float elapsed)
    {
        if (elapsed < ChangeColorDuration)
            return false;
        ChangeColorDuration = Idle;
        return true;
    }

    Color Blend(Color from, Color to, float elapsed)
    {
        if (elapsed >= ChangeColorDuration)
            return to;
        var mixed = Vector4.Lerp(from.ToVector(), to.ToVector(), elapsed / ChangeColorDuration);
        return new Color(mixed.X, mixed.Y, mixed.Z, mixed.W);
    }

    void ResetColors()
    {
        ChangeColorDuration = Idle;
        ChangeColorDurationStartTime = 0;
        targetAddColor = OriAddColor = Color.Clear;
        targetMutiColor = OriMutiColor = Color.White;
        isFadingAddColor = isFadingColor = false;
    }
}
