/*
 * Paints the surface images of grounds, each by a method without parameters that callers look up
 * by name in a dictionary. A method first washes a new Sheet with a colour for each pixel,
 * calculated from noise, and may then draw blots, tufts, stones or strokes over it. The wash has
 * to come first because it replaces all pixels. Details take their random numbers from the sheet's
 * own generator, which has a fixed seed, so the same image results each time, but adding, removing
 * or reordering a random call changes everything drawn after it.
 */
using SkiaSharp;
using static Packer.Ground.Ink;

namespace Packer.Ground;

/// <summary>The surfaces of all grounds. They have little contrast, so that figures stand out.</summary>
static class Surfaces
{
    /// <summary>
    /// Each call of a value paints a new sheet, which the caller has to dispose. The names in Built
    /// are keys of this dictionary, so a renamed surface must be renamed there too.
    /// </summary>
    public static readonly IReadOnlyDictionary<string, Func<Sheet>> All = new Dictionary<string, Func<Sheet>>
    {
        ["meadow"] = () => Grass(1, "#a0a566", "#8f9a5c", "#b3b274", "#7c8a50"),
        ["dry-grass"] = () => Grass(2, "#c4ac6c", "#b59c5f", "#d4bf80", "#9d8450"),
        ["forest"] = Forest,
        ["rock"] = Rock,
        ["sand"] = Sand,
        ["marsh"] = Marsh,
        ["snow"] = Snow,
        ["stone-road"] = StoneRoad,
        ["road-wear"] = RoadWear,
        ["noise"] = Greys,
        ["planks"] = Planks,
        ["cobbles"] = Cobbles,
        ["tiles"] = Tiles,
        ["rug"] = Rug,
        ["cellar"] = Cellar,
        ["earth"] = Earth,
        ["shallows"] = Shallows,
    };

    /// <summary>Surfaces with a regular pattern, which must stay intact.</summary>
    public static readonly IReadOnlySet<string> Built =
        new HashSet<string> { "stone-road", "planks", "cobbles", "tiles", "rug", "cellar" };

    /// <summary>
    /// Alpha must be from 0 to 1 and is cut to a whole byte: 0.62 becomes 158. It only matters for
    /// drawing, because Mix returns opaque colours.
    /// </summary>
    static SKColor Hex(string hex, float alpha = 1) => SKColor.Parse(hex).WithAlpha((byte)(alpha * 255));

    /// <summary>Returns two colours in large soft patches.</summary>
    static Func<float, float, SKColor> Patches(string one, string other, int seed)
    {
        SKColor first = Hex(one);
        SKColor second = Hex(other);
        // Clouds with period 3 has one lattice step per map tile, so patches are about as large as
        // a tile. Noise below 0.3 gives purely the first colour and above 0.7 purely the second.
        return (x, y) => Mix(first, second, Noise.Step(0.3f, 0.7f, Noise.Clouds(x, y, 3, 3, seed)));
    }

    static Sheet Grass(int seed, string middle, string dark, string light, string mark)
    {
        var sheet = new Sheet(seed).Wash(Patches(middle, dark, seed * 7));
        // Large blots come first and small ones over them, so that both sizes stay visible. The
        // low opacity lets the wash show through.
        sheet.Blots(9, 34, Hex(light, 0.20f), Hex(dark, 0.24f), Hex(middle, 0.4f));
        sheet.Blots(15, 13, Hex(light, 0.30f), Hex(dark, 0.26f));
        sheet.Scatter(11, canvas => Tuft(sheet, canvas, Hex(mark, 0.62f), Hex(light, 0.75f)), skip: 0.45f);
        return sheet;
    }

    /// <summary>
    /// Draws blades that fan out from a common base, in a random direction. Scatter records this
    /// once per position and repeats the recording at the opposite edges, so random numbers may be
    /// used here without causing seams.
    /// </summary>
    static void Tuft(Sheet sheet, SKCanvas canvas, SKColor dark, SKColor light)
    {
        canvas.RotateDegrees(sheet.Between(0, 360));
        // The cast drops the fraction, which gives 2, 3 or 4 blades about equally often.
        int blades = (int)sheet.Between(2, 5);
        for (int i = 0; i < blades; i++)
        {
            // Centres the blades around 0: three of them stand at -4.6, 0 and 4.6. Their tips are
            // 2.1 times as far out, at about -9.7, 0 and 9.7.
            float x = (i - (blades - 1) / 2f) * 4.6f;
            float tip = x * 2.1f;
            float height = sheet.Between(8, 14);
            // The dark stroke is wider and shifted by a pixel, so it remains visible beside the
            // light one as a shadow. Every second blade has only the dark stroke. Strokes are half
            // as thick as their width says, here 2.3 pixels, because a curve only goes halfway to
            // its bend.
            Sheet.Stroke(canvas, new(x + 1, 1), new(x + 1, -height * 0.5f), new(tip + 1, -height + 1), 4.6f, dark);
            if (i % 2 == 0)
                Sheet.Stroke(canvas, new(x - 1, 0), new(x - 1, -height * 0.5f), new(tip - 1, -height), 2.6f, light);
        }
    }

    static Sheet Forest()
    {
        var sheet = new Sheet(3).Wash(Patches("#8a7f56", "#767049", 21));
        sheet.Blots(10, 30, Hex("#6d6a45", 0.30f), Hex("#9a8c5f", 0.25f), Hex("#7f8052", 0.40f));

        // Needles first, then leaves.
        sheet.Scatter(26, canvas =>
        {
            canvas.RotateDegrees(sheet.Between(0, 360));
            var color = sheet.Chance(0.6f) ? Hex("#5f5a3c", 0.45f) : Hex("#b09a66", 0.45f);
            Sheet.Stroke(canvas, new(-7, 0), new(0, sheet.Between(-3, 3)), new(7, 0), 2.4f, color);
        }, skip: 0.3f);
        // The colour is chosen inside the callback, and therefore anew for each leaf.
        sheet.Scatter(9, canvas => Leaf(sheet, canvas, sheet.Chance(0.5f) ? "#a8794a" : "#948a55"), skip: 0.4f);
        return sheet;
    }

    static void Leaf(Sheet sheet, SKCanvas canvas, string color)
    {
        canvas.RotateDegrees(sheet.Between(0, 360));
        canvas.Scale(sheet.Between(0.8f, 1.15f));
        // Shadow, leaf and vein, in this order because each covers the one before. The vein starts
        // at -10, a pixel before the leaf, and sticks out as a stalk.
        Sheet.Stroke(canvas, new(-9, 1.4f), new(0, 1.6f), new(10, 1.4f), 15, Hex("#4f4630", 0.45f));
        Sheet.Stroke(canvas, new(-9, 0), new(0, 0), new(9, 0), 13, Hex(color, 0.85f));
        Sheet.Stroke(canvas, new(-10, 0), new(0, 1), new(6, 0), 1.8f, Hex("#5c4a33", 0.5f));
    }

    static Sheet Rock()
    {
        SKColor light = Hex("#b9b19d");
        SKColor middle = Hex("#aaa28f");
        SKColor dark = Hex("#9a9281");
        SKColor crack = Hex("#7d7467");
        var sheet = new Sheet(4).Wash((x, y) =>
        {
            // Bending the coordinates makes the cells irregular. The bend is equal at opposite
            // edges and the cells repeat after 5 steps, so the image still has no seam there. The
            // factor 5 and the period passed to Pebbles must stay equal.
            float bentX = x * 5 + 0.5f * Noise.Clouds(x, y, 6, 2, 3);
            float bentY = y * 5 + 0.5f * Noise.Clouds(x, y, 6, 2, 9);
            var (_, gap, id) = Noise.Pebbles(bentX, bentY, 5, 17, 0.9f);
            // The cell's random number sets the brightness of its face: 0.3 is halfway between
            // dark and middle, and only values above 0.5 get some of the light colour. The next
            // step pulls all faces towards the middle again to keep contrast low.
            var face = Mix(Mix(dark, middle, Noise.Step(0, 0.6f, id)), light, Noise.Step(0.5f, 1, id) * 0.7f);
            face = Mix(face, middle, 0.35f + 0.4f * Noise.Clouds(x, y, 4, 3, 23));

            // Cracks only appear in some areas.
            float open = Noise.Step(0.42f, 0.62f, Noise.Clouds(x, y, 5, 2, 71));
            // The gap is 0 where two cells are equally near, so cracks follow the borders between
            // faces.
            return Mix(face, crack, open * 0.75f * (1 - Noise.Step(0.012f, 0.05f, gap)));
        });
        sheet.Blots(10, 22, Hex("#c6beab", 0.24f), Hex("#8d8576", 0.15f));
        sheet.Scatter(12, canvas => Pebble(sheet, canvas, "#b8b09c", "#776e61", 2, 4.5f), skip: 0.65f);
        return sheet;
    }

    static void Pebble(Sheet sheet, SKCanvas canvas, string color, string below, float smallest, float largest)
    {
        float radius = sheet.Between(smallest, largest);
        using var paint = new SKPaint { IsAntialias = true, Color = Hex(below, 0.6f) };
        canvas.RotateDegrees(sheet.Between(0, 360));
        // The larger oval leaves a rim of 1.3 pixels around the stone, whatever its radius.
        canvas.DrawOval(0, 0, radius * 1.35f + 1.3f, radius + 1.3f, paint);
        paint.Color = Hex(color, 0.95f);
        canvas.DrawOval(0, 0, radius * 1.35f, radius, paint);
    }

    static Sheet Sand()
    {
        var sheet = new Sheet(5).Wash(Patches("#dfc898", "#d3b985", 31));
        sheet.Blots(8, 38, Hex("#ead7ab", 0.34f), Hex("#cbb07c", 0.20f));
        sheet.Scatter(9, canvas => Ripples(sheet, canvas), skip: 0.45f);
        sheet.Scatter(22, canvas => Pebble(sheet, canvas, "#c2a878", "#b39766", 0.7f, 1.5f), skip: 0.4f);
        sheet.Scatter(6, canvas => Pebble(sheet, canvas, "#e9dcc0", "#a98f66", 2.5f, 4), skip: 0.5f);
        return sheet;
    }

    static void Ripples(Sheet sheet, SKCanvas canvas)
    {
        // Turned only slightly, unlike tufts and pebbles, so that ripples all run roughly
        // sideways. The three lines get shorter downwards: 40, 32 and 24 pixels.
        canvas.RotateDegrees(sheet.Between(-24, 24));
        var color = Hex("#b89a68", 0.34f);
        for (int i = 0; i < 3; i++)
            Sheet.Stroke(canvas, new(-20 + i * 5, i * 8), new(0, i * 8 - 7), new(20 - i * 3, i * 8 + 1), 3.2f, color);
    }

    static Sheet Marsh()
    {
        SKColor moss = Hex("#83875a");
        SKColor mud = Hex("#736f51");
        SKColor shade = Hex("#57563f");
        SKColor pool = Hex("#66807a");
        SKColor shine = Hex("#86a096");
        var sheet = new Sheet(6).Wash((x, y) =>
        {
            float bentX = x + 0.10f * Noise.Clouds(x, y, 9, 2, 53);
            float bentY = y + 0.10f * Noise.Clouds(x, y, 8, 2, 55);
            float wet = Noise.Clouds(bentX, bentY, 7, 2, 51);
            var ground = Mix(moss, mud, Noise.Step(0.35f, 0.65f, Noise.Clouds(x, y, 3, 3, 57)));
            // One wetness value drives all the steps, so bank, water and shine form rings around
            // each pool. The thresholds must keep their rising order. At 0.70 the ground is almost
            // fully shaded but still dry; at 0.72 it is all water, and the shine only begins at
            // 0.74.
            var bank = Mix(ground, shade, 0.55f * Noise.Step(0.67f, 0.705f, wet));
            var water = Mix(pool, shine, 0.8f * Noise.Step(0.74f, 0.84f, wet));
            return Mix(bank, water, Noise.Step(0.707f, 0.718f, wet));
        });
        sheet.Blots(13, 14, Hex("#92945f", 0.28f), Hex("#65664a", 0.22f));
        sheet.Scatter(11, canvas => Tuft(sheet, canvas, Hex("#515a3f", 0.6f), Hex("#9fa06a", 0.7f)), skip: 0.5f);
        return sheet;
    }

    static Sheet Snow()
    {
        var sheet = new Sheet(7).Wash(Patches("#ecebe0", "#dcdfdc", 61));
        sheet.Blots(7, 46, Hex("#f7f4e9", 0.5f), Hex("#cdd5d8", 0.30f));
        sheet.Scatter(8, canvas =>
        {
            canvas.RotateDegrees(sheet.Between(-25, 25));
            Sheet.Stroke(canvas, new(-22, 0), new(0, -10), new(24, 2), 5, Hex("#b9c5cc", 0.42f));
        }, skip: 0.35f);
        sheet.Scatter(16, canvas => Pebble(sheet, canvas, "#fffdf4", "#cfd6d8", 0.8f, 1.6f), skip: 0.5f);
        return sheet;
    }

    static Sheet StoneRoad()
    {
        SKColor joint = Hex("#8d7a60");
        SKColor lightJoint = Hex("#9c8a6c");
        SKColor dark = Hex("#a59a85");
        SKColor light = Hex("#bfb49d");
        SKColor warm = Hex("#b8a283");
        SKColor ink = Hex("#6a594a");
        var sheet = new Sheet(8).Wash((x, y) =>
        {
            var (near, gap, id, edge) = PavingStone(x, y);
            // Hashing the stone's own random number gives a second one that is the same all over
            // the stone. This way, its warmth doesn't depend on its brightness.
            var stone = Mix(Mix(dark, light, id), warm, Noise.Hash((int)(id * 9999), 3, 4) * 0.6f);
            stone = Mix(stone, light, 0.35f * (1 - Noise.Step(0.05f, 0.34f, near)));
            var ground = Mix(joint, lightJoint, Noise.Clouds(x, y, 12, 2, 91));
            // Rises and falls again to make a thin line just inside the stone. With an edge of
            // 0.10, it starts at a gap of 0.10, peaks at 0.15 and ends at 0.23.
            float rim = Noise.Step(edge, edge + 0.05f, gap) * (1 - Noise.Step(edge + 0.05f, edge + 0.13f, gap));
            return Mix(Mix(ground, stone, Noise.Step(edge, edge + 0.05f, gap)), ink, 0.45f * rim);
        });
        sheet.Blots(17, 8, Hex("#cfc5ae", 0.26f), Hex("#8f836f", 0.16f));
        return sheet;
    }

    /// <summary>
    /// The pattern in which a road fades out: first the gaps between its stones, then one stone after the other.
    /// </summary>
    static Sheet RoadWear() => new Sheet(16).Wash((x, y) =>
    {
        // Uses the same stones as StoneRoad, so the pattern fits that surface pixel by pixel.
        var (_, gap, id, edge) = PavingStone(x, y);
        // Gaps get 0.2, a grey of 51. Each stone gets one value between 0.35 and 0.95, greys from
        // 89 to 242, so no stone is as low as the gaps.
        float lasts = Noise.Mix(0.2f, 0.35f + 0.6f * Noise.Hash((int)(id * 9999), 7, 8), Noise.Step(edge, edge + 0.05f, gap));
        byte grey = (byte)(255 * lasts);
        return new SKColor(grey, grey, grey);
    });

    static Sheet Greys() => new Sheet(1).Wash(static (x, y) =>
    {
        // Averaged octaves stay mostly near the middle. The step stretches them to use more of the
        // range from black to white.
        byte grey = (byte)(255 * Noise.Step(0.2f, 0.8f, Noise.Clouds(x, y, period: 8, octaves: 3, seed: 1)));
        return new SKColor(grey, grey, grey);
    });

    /// <summary>
    /// Returns the stone at a point, like <see cref="Noise.Pebbles"/>. If Gap is less than Edge, the point is between the stones.
    /// </summary>
    static (float Near, float Gap, float Id, float Edge) PavingStone(float x, float y)
    {
        // Ten stones fit across the image, about 51 pixels each. The edge varies from 0.10 to
        // 0.15, which makes the joints uneven.
        var (near, gap, id) = Noise.Pebbles(x * 10, y * 10, 10, 81, 0.55f);
        return (near, gap, id, 0.10f + 0.05f * Noise.Clouds(x, y, 9, 2, 5));
    }

    static Sheet Planks()
    {
        const int boards = 8;
        SKColor one = Hex("#b48a5e");
        SKColor other = Hex("#a57b52");
        SKColor gap = Hex("#6b4b38");
        return new Sheet(9).Wash((x, y) =>
        {
            int board = (int)(y * boards);
            // Shifts each row by a random amount and wraps it to 0 to 1, so that the ends of
            // boards don't line up between rows.
            float along = x + Noise.Hash(board, 1, 5);
            along -= MathF.Floor(along);
            float within = y * boards - board;
            // Each row holds two boards, with ends at 0, 0.5 and 1. The factor 8 converts the
            // distance to board widths, the unit of the distance to the long sides, so that all
            // seams are equally wide.
            float toEnd = MathF.Min(along, MathF.Min(MathF.Abs(along - 0.5f), 1 - along)) * 8;
            // Lattice cells are 128 pixels long and about 9 high, which stretches the noise into
            // fibres along the board.
            float grain = Noise.Hills(x * 4, y * boards * 7 + 1.2f * Noise.Clouds(x, y, 4, 2, board), boards * 7, 13);
            float tone = 0.65f * Noise.Hash(board, along < 0.5f ? 0 : 1, 9) + 0.35f * Noise.Step(0.45f, 0.8f, grain);
            float seam = MathF.Min(MathF.Min(within, 1 - within), toEnd);
            return Mix(gap, Mix(one, other, tone), Noise.Mix(0.15f, 1, Noise.Step(0.02f, 0.06f, seam)));
        });
    }

    /// <summary>Round stones with moss between them.</summary>
    static Sheet Cobbles()
    {
        SKColor sand = Hex("#a08c6b");
        SKColor moss = Hex("#8c8a5c");
        SKColor dark = Hex("#a89d8a");
        SKColor light = Hex("#c3b8a2");
        SKColor blue = Hex("#a3a49c");
        SKColor ink = Hex("#78685a");
        var sheet = new Sheet(12).Wash((x, y) =>
        {
            var (near, gap, id) = Noise.Pebbles(x * 24, y * 24, 24, 121, 0.45f);
            var stone = Mix(Mix(dark, light, id), blue, Noise.Hash((int)(id * 9999), 5, 6) > 0.72f ? 0.7f : 0);
            stone = Mix(stone, light, 0.5f * (1 - Noise.Step(0.05f, 0.3f, near)));
            var ground = Mix(sand, moss, Noise.Step(0.4f, 0.6f, Noise.Clouds(x, y, 5, 2, 123)));
            // Subtracting the gap rounds the stones off. Midway between two stones that are one
            // step apart, near is 0.5 and the gap 0, so moss covers half. In corners between three
            // stones near is larger, and moss covers everything from 0.56.
            float round = Noise.Step(0.44f, 0.56f, near - 0.35f * gap);
            float rim = round * (1 - Noise.Step(0.56f, 0.7f, near - 0.35f * gap));
            return Mix(Mix(stone, ground, round), ink, 0.42f * rim);
        });
        sheet.Blots(13, 5, Hex("#cfc5ae", 0.16f), Hex("#8f836f", 0.12f));
        return sheet;
    }

    /// <summary>Clay tiles in two colours, three across a tile of the map.</summary>
    static Sheet Tiles()
    {
        const int across = 9;
        SKColor joint = Hex("#a58d70");
        SKColor clay = Hex("#bd9171");
        SKColor pale = Hex("#c9a283");
        SKColor cream = Hex("#cfb894");
        SKColor ink = Hex("#8a6650");
        var sheet = new Sheet(13).Wash((x, y) =>
        {
            int column = (int)(x * across);
            int row = (int)(y * across);
            float wobble = 0.035f * (Noise.Clouds(x, y, 18, 1, 131) - 0.5f);
            float toSide = 0.5f - MathF.Abs(x * across - column - 0.5f) + wobble;
            float toEnd = 0.5f - MathF.Abs(y * across - row - 0.5f) + wobble;

            // The corners are rounded.
            const float bend = 0.14f;
            // Distance from the tile's border, as a fraction of its width. In corners it is
            // measured from an arc instead: 0.04 from both sides gives 0.14 - 0.141, just below 0,
            // which is joint, where the plain minimum would still be 0.04.
            float edge = MathF.Min(toSide, toEnd);
            if (toSide < bend && toEnd < bend)
                edge = bend - new SKPoint(bend - toSide, bend - toEnd).Length;
            // Cream tiles form diagonals. They continue across the image's edges because 9 is
            // divisible by 3.
            var tile = (column + row) % 3 == 0 ? cream : Mix(clay, pale, Noise.Hash(column, row, 133));
            tile = Mix(tile, pale, 0.35f * Noise.Clouds(x, y, 12, 2, 135));
            // The joint is painted over the ink and ends at 0.045, where the ink begins to fade.
            // Only a thin dark line inside the tile remains.
            float rim = 1 - Noise.Step(0.045f, 0.075f, edge);
            return Mix(Mix(tile, ink, 0.38f * rim), joint, 1 - Noise.Step(0.022f, 0.045f, edge));
        });
        sheet.Blots(15, 9, Hex("#e2c6a2", 0.20f), Hex("#b07f5e", 0.12f));
        return sheet;
    }

    /// <summary>Woollen stripes that repeat with each tile of the map. They are light, so that the game can tint them.</summary>
    static Sheet Rug()
    {
        const int threads = 96;
        SKColor wool = Hex("#e0cfae");
        SKColor warm = Hex("#d0b189");
        SKColor deep = Hex("#b98f6c");
        SKColor pale = Hex("#eee0c2");
        return new Sheet(14).Wash((x, y) =>
        {
            float across = x * 3 - MathF.Floor(x * 3);
            float along = y * 3 - MathF.Floor(y * 3);

            // The threads make small steps.
            float stepped = (MathF.Floor(along * threads / 3) + 0.5f) * 3 / threads;
            // Both coordinates snap to the middle of one of 32 steps per map tile.
            float side = (MathF.Floor(across * threads / 3) + 0.5f) * 3 / threads;
            // Two diamonds lie side by side in each map tile. Halving the second term makes them
            // as wide as they are high.
            float diamond = MathF.Abs(stepped - 0.5f) + MathF.Abs(side * 2 - MathF.Floor(side * 2) - 0.5f) * 0.5f;
            float fromMiddle = MathF.Abs(stepped - 0.5f);
            // The first match wins. From the tile's edge inwards, the steps are one deep, two pale
            // and two warm, and the next tile mirrors them to a full stripe. Stripes and diamonds
            // can't overlap, since a diamond ends 0.24 from the middle and stripes start at 0.34.
            var color = fromMiddle > 0.46f ? deep
                : fromMiddle > 0.40f ? pale
                : fromMiddle > 0.34f ? warm
                : diamond < 0.09f ? deep
                : diamond < 0.17f ? pale
                : diamond < 0.24f ? warm
                : wool;
            // A weave of 288 half waves in each direction. The number is even, so it continues
            // across the image's edges.
            float thread = MathF.Sin(x * threads * 3 * MathF.Tau / 2) * MathF.Sin(y * threads * 3 * MathF.Tau / 2);
            color = Mix(color, deep, 0.10f + 0.10f * thread);
            return Mix(color, pale, 0.25f * Noise.Clouds(x, y, 8, 3, 141));
        });
    }

    /// <summary>Large old flagstones with moss between them.</summary>
    static Sheet Cellar()
    {
        SKColor joint = Hex("#8a7e6b");
        SKColor moss = Hex("#868168");
        SKColor dark = Hex("#978c7a");
        SKColor light = Hex("#a99d88");
        SKColor warm = Hex("#a08f78");
        SKColor worn = Hex("#b0a48e");
        var sheet = new Sheet(15).Wash((x, y) =>
        {
            // The stones are slightly crooked.
            float bentX = x * 8 + 0.22f * (Noise.Clouds(x, y, 7, 2, 151) - 0.5f);
            float bentY = y * 8 + 0.22f * (Noise.Clouds(x, y, 7, 2, 153) - 0.5f);
            var (_, gap, id) = Noise.Pebbles(bentX, bentY, 8, 129, 0.62f);
            float edge = 0.035f + 0.04f * Noise.Clouds(x, y, 9, 2, 155);
            var stone = Mix(Mix(dark, light, id), warm, 0.6f * Noise.Hash((int)(id * 9999), 5, 6));
            // Lightens the stones along their edges, as if worn. The band only starts to fade at
            // 0.04 beyond the edge, after the stone has fully replaced the moss at 0.035.
            stone = Mix(stone, worn, 0.35f * (1 - Noise.Step(edge + 0.04f, edge + 0.13f, gap)));
            var between = Mix(joint, moss, Noise.Step(0.5f, 0.68f, Noise.Clouds(x, y, 5, 2, 157)));
            return Mix(between, stone, Noise.Step(edge, edge + 0.035f, gap));
        });
        sheet.Blots(9, 20, Hex("#b5a993", 0.18f), Hex("#8b8070", 0.16f));

        // A few cracks.
        sheet.Scatter(6, canvas =>
        {
            canvas.RotateDegrees(sheet.Between(0, 360));
            SKColor crack = Hex("#706456", 0.59f);
            // The two strokes bend in opposite directions and overlap slightly around 0, so they
            // look like a single crooked crack.
            Sheet.Stroke(canvas, new(-15, 2), new(-6, -5), new(1, 0), 2.6f, crack);
            Sheet.Stroke(canvas, new(0, 0), new(7, 5), new(14, 1), 2.2f, crack);
        }, skip: 0.45f);
        return sheet;
    }

    static Sheet Earth()
    {
        var sheet = new Sheet(11).Wash(Patches("#c0a173", "#b29264", 111));
        sheet.Blots(10, 24, Hex("#cdb185", 0.35f), Hex("#a08257", 0.22f));
        sheet.Scatter(14, canvas => Pebble(sheet, canvas, "#cbb894", "#8c7150", 1.5f, 4), skip: 0.55f);
        return sheet;
    }

    static Sheet Shallows()
    {
        var sheet = new Sheet(10).Wash(Patches("#7fa9a0", "#719d98", 101));
        sheet.Blots(7, 44, Hex("#92b8ab", 0.26f), Hex("#65928f", 0.24f));
        sheet.Scatter(8, canvas => Crests(sheet, canvas), skip: 0.45f);
        return sheet;
    }

    static void Crests(Sheet sheet, SKCanvas canvas)
    {
        canvas.RotateDegrees(sheet.Between(-14, 14));
        float length = sheet.Between(16, 30);
        SKColor crest = Hex("#c4d9c8", 0.62f);
        // Two arcs meet at 0 and form one double crest. The darker stroke below them is shorter
        // and serves as the shadow of the wave.
        Sheet.Stroke(canvas, new(-length, 2), new(-length / 2, -6), new(0, 0), 4, crest);
        Sheet.Stroke(canvas, new(0, 0), new(length / 2, -6), new(length, 2), 4, crest);
        Sheet.Stroke(canvas, new(-length * 0.7f, 7), new(0, 2), new(length * 0.7f, 7), 3, Hex("#557f80", 0.34f));
    }
}
