using System.Numerics;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A progress bar for values from 0 to 1.</summary>
public sealed class ProgressBar : Widget<ProgressBar.Visual>
{
    public float Value { get => (float)View.Value; set => View.Value = value; }

    /// <summary>Draws the bar without a UI package.</summary>
    public sealed class Visual : GProgressBar
    {
        readonly GGraph groove = new() { Touchable = false };
        readonly GGraph bar = new() { Name = "bar", Touchable = false };

        public Visual()
        {
            Max = 1;
            Touchable = false;
            AddChild(groove);
            AddChild(bar);

            // Finishes the bar, as if a package had described it.
            Constructed(new UINode(nameof(ProgressBar), [], []));
        }

        protected override void Resized(Vector2 old)
        {
            base.Resized(old);
            groove.Size = Size;
            float radius = Height / 2;
            groove.DrawRect(lineWidth: 3, KitColors.Ink, KitColors.Earth, radius);
            bar.DrawRect(lineWidth: 3, KitColors.Ink, KitColors.Ember, radius);
        }

        /// <summary>The bar is at least as long as it is high, because its ends are round.</summary>
        protected override void Show()
        {
            bar.Visible = Fraction > 0;
            bar.Size = new Vector2(Math.Max(Height, Width * (float)Fraction), Height);
        }
    }
}
