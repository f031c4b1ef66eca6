/*
 * Draws a row of five rectangles that show where a uniform can get its value. The static
 * constructor registers the shader sources under file names, Build finds them by name and fills
 * the list, and Draw sends that same list to the window in each frame.
 */
using Engine.Display;
using Engine.Graphics;

namespace Scenes;

/// <summary>
/// Stripes whose values come from the shader's source, from global values, from the material, or from the single rectangle. Then
/// stripes with a keyword, and a broken shader.
/// </summary>
public sealed class Materials : TestScene
{
    /// <summary>
    /// The sine makes one full wave each time along * _Count grows by 1, so a _Count of 5 gives
    /// five stripes across. An uv.y below 0.5 picks _Papers[0], and one from 0.5 up picks
    /// _Papers[1].
    /// </summary>
    const string Stripes = """
        uniform vec4 _Ink = vec4(0.2, 0.2, 0.3, 1);
        uniform vec4 _Papers[2] = vec4[](vec4(0.9, 0.87, 0.78, 1), vec4(0.8, 0.75, 0.6, 1));
        uniform float _Count = 3;
        uniform bool _SLANTED_ON;

        void main()
        {
            float along = uv.x + (_SLANTED_ON ? uv.y : 0);
            color = mix(_Papers[int(uv.y * 2)], _Ink, 0.5 + 0.5 * sin(along * _Count * 6.2832));
        }
        """;

    readonly Rectangles rectangles = new();

    /// <summary>
    /// Runs before the first instance exists, so the sources are known by the time Build looks for
    /// them.
    /// </summary>
    static Materials()
    {
        Shaders.AddSource(file => file switch
        {
            "Scenes/Stripes.glsl" => Stripes,
            "Scenes/Broken.glsl" => "void main() { color = nonsense; }",
            _ => null,
        });
    }

    protected override void Build()
    {
        rectangles.Clear();
        var shader = Shaders.Find("Scenes/Stripes");
        Screen.Gpu.Globals.Set("_Count", 5);

        var plain = new Material(shader);
        var red = new Material(shader);
        red.Values.Set("_Ink", new Color(0.75f, 0.25f, 0.2f));
        var ownValues = new ShaderValues();
        ownValues.Set("_Ink", new Color(0.2f, 0.5f, 0.35f));
        ownValues.Set("_Count", 8);
        ownValues.Set("_Papers[1]", Color.White);
        var slanted = new Material(shader);
        slanted.Values.SetKeyword("_SLANTED_ON", true);

        rectangles.Add(Cell(0), plain);
        rectangles.Add(Cell(1), red);
        // Shares the red material with the cell before, so only the rectangle's own values can
        // make the two differ.
        rectangles.Add(Cell(2), red, values: ownValues);
        rectangles.Add(Cell(3), slanted);
        rectangles.Add(Cell(4), new Material(Shaders.Find("Scenes/Broken")));
    }

    protected override void Draw() => rectangles.Draw(Screen.Gpu, null, Screen.Area, new Color(0.75f, 0.78f, 0.8f));

    /// <summary>
    /// Cells are 100 wide and start 120 apart, which leaves gaps of 20. Column 4 spans x 500 to
    /// 600.
    /// </summary>
    static Box Cell(int column) => new(20 + column * 120, 30, 100, 300);
}
