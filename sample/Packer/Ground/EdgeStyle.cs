namespace Packer.Ground;

/// <summary>How the border of a ground is drawn. Widths are fractions of a tile.</summary>
/// <param name="Relief">
/// The height from 0 to 1 at a point of the tile. It moves the border out or in, and repeats with each tile.
/// </param>
/// <param name="Carve">How strongly the relief moves the border.</param>
/// <param name="Line">The width of the ink line along the border.</param>
/// <param name="Ink">How dark this line is, from 0 to 1.</param>
/// <param name="Shade">The opacity of the shadow outside of the border.</param>
/// <param name="Soft">The width over which the ground fades in. 0 for a sharp border.</param>
/// <param name="Round">The radius of corners, a third at most.</param>
/// <param name="Reach">How far the ground extends beyond its tiles.</param>
/// <param name="Weave">The opacity at a point, for grounds with holes.</param>
sealed record EdgeStyle(
    Func<float, float, float> Relief, float Carve, float Line, float Ink, float Shade, float ShadeWidth,
    float Soft = 0, float Round = 1 / 3f, float Reach = 1 / 3f, Func<float, float, float>? Weave = null)
{
    public static readonly IReadOnlyDictionary<string, EdgeStyle> All = new Dictionary<string, EdgeStyle>
    {
        ["grass"] = new(Scallops, Carve: 0.34f, Line: 0.014f, Ink: 0.80f, Shade: 0.30f, ShadeWidth: 0.060f),
        ["rock"] = new(Chips, Carve: 0.40f, Line: 0.017f, Ink: 0.85f, Shade: 0.38f, ShadeWidth: 0.080f),
        ["sand"] = new(Drifts, Carve: 0.42f, Line: 0.010f, Ink: 0.34f, Shade: 0.12f, ShadeWidth: 0.050f, Soft: 0.010f),
        ["floor"] = new(Drifts, Carve: 0.06f, Line: 0.018f, Ink: 0.85f, Shade: 0.34f, ShadeWidth: 0.060f, Round: 0.04f, Reach: 0.04f),
        ["cobbles"] = new(Cobbles, Carve: 0.58f, Line: 0.015f, Ink: 0.78f, Shade: 0.30f, ShadeWidth: 0.045f, Round: 0.12f, Reach: 0.1f),
        ["road"] = new(Cobbles, Carve: 0.58f, Line: 0.015f, Ink: 0.78f, Shade: 0.30f, ShadeWidth: 0.045f),
        ["web"] = new(Drifts, Carve: 0.30f, Line: 0, Ink: 0, Shade: 0, ShadeWidth: 1, Soft: 0.05f, Weave: Threads),
    };

    /// <summary>The edges of dirt paths.</summary>
    public static readonly EdgeStyle Path = All["sand"] with { Line = 0.014f, Ink = 0.5f, Carve = 0.5f };

    /// <summary>Returns the brightness and opacity at a point.</summary>
    /// <param name="depth">The point's distance from the border; negative outside.</param>
    public (float Light, float Alpha) Tone(float depth, float x, float y)
    {
        if (Weave != null)
            return (1, Weave(x, y) * Noise.Step(0, Soft, depth));
        float line = Line * (0.75f + 0.6f * Noise.Clouds(x, y, 4, 1, 77));
        if (depth <= 0)
            return (0, Shade * MathF.Pow(Math.Clamp(1 + depth / ShadeWidth, 0, 1), 1.6f));
        float ink = Ink * (1 - Noise.Step(line * 0.8f, line * 1.15f, depth));

        // The ground is slightly darker along the line, as if it curved down.
        float curl = 0.13f * (1 - Noise.Step(line, line + 0.07f, depth));
        return (1 - MathF.Max(ink, curl), Soft > 0 ? Noise.Step(0, Soft, depth) : 1);
    }

    static float Scallops(float x, float y)
    {
        var (near, _, id) = Noise.Pebbles(x * 6, y * 6, 6, 11, 0.7f);
        return 0.98f - near * 1.1f + (id - 0.5f) * 0.3f + (Noise.Clouds(x, y, 3, 2, 5) - 0.5f) * 0.5f;
    }

    static float Chips(float x, float y)
    {
        var (near, _, id) = Noise.Pebbles(x * 4, y * 4, 4, 33, 0.9f);
        return 0.18f + id * 0.72f - near * 0.12f;
    }

    static float Threads(float x, float y)
    {
        var (near, gap, _) = Noise.Pebbles(x * 3, y * 3, 3, 91, 0.8f);
        float ring = MathF.Abs(near * 5 % 1 - 0.5f);
        return 0.75f * MathF.Max(1 - Noise.Step(0.02f, 0.06f, gap), 1 - Noise.Step(0.03f, 0.09f, ring));
    }

    static float Drifts(float x, float y) => 0.1f + 0.8f * Noise.Clouds(x, y, 3, 2, 41);

    static float Cobbles(float x, float y)
    {
        var (near, gap, id) = Noise.Pebbles(x * 6, y * 6, 6, 61, 0.5f);
        return 0.35f + id * 0.55f - 0.4f * near * near - 0.22f * (1 - Noise.Step(0, 0.2f, gap));
    }
}
