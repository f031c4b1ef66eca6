/*
 * Compares mesh effects by putting each on a large caption and on a plain panel. Board.OnWake
 * calls Show once for each effect, with a function that creates it, and ends with a disc texture
 * for the rim shader.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Ui;
using Game;

namespace Play.Scenes;

/// <summary>Each effect on a text and on a panel. The first row shows them without an effect.</summary>
public sealed class MeshEffects : ToolScene<MeshEffects.Board>
{
    public sealed class Board : UIBase
    {
        protected override void OnWake()
        {
            Object.GetOrAdd<Panel>();
            Show("Plain", KitColors.Ink, static () => null);
            Show("GKCircleOutline", KitColors.Ink, static () => new GKCircleOutline { EffectColor = KitColors.Ember });
            Show("GKBlendColor", Color.White, static () => new GKBlendColor { Color = KitColors.Ember });
            Show("Gradient", Color.White, static () => new Gradient { TopColor = KitColors.Ember, BottomColor = KitColors.Ink });
            Show("GradientColor", Color.White, static () => new GradientColor { ColorBottom = KitColors.Ember });
            AddControl<FGUIShaderTest>("Rim", 70, 70).tex = Disc();
        }

        /// <summary>
        /// Draws a white disc on a transparent ground. Its radius of 20 in a square of 64 leaves at
        /// least 12 empty pixels to each edge.
        /// </summary>
        static UITexture Disc()
        {
            const int Size = 64;
            const int Radius = 20;
            byte[] pixels = new byte[Size * Size * 4];
            for (int i = 0; i < Size * Size; i++)
            {
                // The column is i % 64 and the row i / 64, so pixel 2080 is the middle (32, 32).
                // All four bytes become 255, while the others stay 0.
                if (new Vector2(i % Size - Size / 2, i / Size - Size / 2).Length() < Radius)
                    pixels.AsSpan(4 * i, 4).Fill(255);
            }
            return new UITexture(Screen.Gpu.CreateTexture(Size, Size, TextureKind.Color, TextureWrap.Clamp, smooth: true, pixels));
        }

        /// <summary>
        /// Takes a function and not an effect, because the caption and the panel each need an
        /// instance of their own. A null result leaves both without an effect.
        /// </summary>
        void Show(string caption, Color color, Func<MeshEffect?> createEffect)
        {
            var text = AddControl<Label>(caption, 620, 120);
            (text.Text, text.Style) = (caption, text.Style with { Size = 56, Bold = true, Color = color });
            var panel = AddControl<Panel>("Panel", 620, 120);
            panel.Paint(KitColors.Oat);
            foreach (var shown in new[] { text.Object, panel.Object })
            {
                if (createEffect() is { } effect)
                    shown.Add(effect);
            }
            NextRow(120);
        }
    }
}
