using System.Numerics;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A bar that shows how much there is of something, from 0 to 1. The player may set it when it is a choice.</summary>
public sealed class Slider : Widget<Slider.Face>
{
    public float Value { get => (float)View.Value; set => View.Value = value; }

    /// <summary>The player can drag it.</summary>
    public bool Choice { get => View.Touchable; set => View.Touchable = value; }

    public event Action<float>? Changed;

    protected override void OnWake()
    {
        base.OnWake();
        View.OnChanged.Add(_ => Changed?.Invoke(Value));
    }

    /// <summary>A slider of the windows' kind that needs no package.</summary>
    public sealed class Face : GSlider
    {
        readonly GGraph groove = new() { Touchable = false };
        readonly GGraph bar = new() { Name = "bar", Touchable = false };

        public Face()
        {
            Max = 1;
            Touchable = false;
            AddChild(groove);
            AddChild(bar);
            Constructed(new UINode(nameof(Slider), [], []));
        }

        protected override void Resized(Vector2 old)
        {
            base.Resized(old);
            groove.Size = Size;
            float radius = Height / 2;
            groove.DrawRect(3, KitColors.Ink, KitColors.Earth, radius);
            bar.DrawRect(3, KitColors.Ink, KitColors.Ember, radius);
        }

        /// <summary>Never so short that its ends would meet.</summary>
        protected override void Show()
        {
            bar.Visible = Share > 0;
            bar.Size = new Vector2(Math.Max(Height, Width * (float)Share), Height);
        }
    }
}
