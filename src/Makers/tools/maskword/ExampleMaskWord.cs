/*
 * Builds a test screen in OnWake whose buttons run the word filter on the text in the input field.
 * Starting, searching and replacing go through Measure, which shows the result in one box and the
 * text length and time in the other. "State" and "Fetch a text" bypass Measure, so the statistics
 * of the last measured call stay visible.
 */
using System.Diagnostics;
using Engine.Kit;

namespace Game;

/// <summary>Lets testers try the word filter, and measures how long it takes.</summary>
public sealed class ExampleMaskWord : UIBase
{
    Field input = null!;
    Output output = null!;
    Output statistics = null!;

    protected override void OnWake()
    {
        Object.GetOrAdd<Panel>();
        input = AddField("input", "Text to check", 1240);
        NextRow();
        AddButton("Start", TInit);
        AddButton("Search", TSearchWord);
        AddButton("Replace", TReplaceWord);
        AddButton("State", TGetInitRes);
        AddButton("Fetch a text", TAutoLoadText);
        NextRow();
        output = AddControl<Output>("output", 616, 300);
        statistics = AddControl<Output>("error", 616, 300);
        NextRow(300);
        AddControl<LogView>("Log", 1240, 240);
    }

    /// <summary>
    /// Starts the filter like the game does. The words are loaded in the background: "State" shows the progress.
    /// </summary>
    void TInit() => Measure(() =>
    {
        // The own dictionary is created even if this fails, so the output reports two independent
        // results.
        int started = WordMaskUtil.Start(TestServices.Words);
        return (started < MaskWord.kOK ? "Init Failed.\n" : $"{WordMaskUtil.DictFile}\nInit Success.\n{Describe(started)}\n")
            + (WordMaskUtil.CreateOwnDict() < MaskWord.kOK ? "CreateSelfDict Failed.\n" : "CreateSelfDict Success.\n");
    });

    void TSearchWord() => Measure(() => Describe(MaskWord.ISearchWord(input.Text)));

    void TReplaceWord() => Measure(() =>
    {
        string replaced = "";
        // A negative result is an error code and is shown in hexadecimal; otherwise the replaced
        // text is shown.
        int result = MaskWord.IReplaceWord(input.Text, ref replaced);
        return (result < 0 ? Describe(result) : replaced) + "\n";
    });

    void TGetInitRes() => output.Text = $"{Describe(MaskWord.IGetInitRes())}\n{MaskWord.init_str_info}";

    void TAutoLoadText() => TestServices.FetchText("This is a test.中文测试", text =>
    {
        // The text arrives in a callback, by which time the screen may be gone.
        if (Alive)
            input.Text = text;
    });

    /// <summary>
    /// Pads to eight digits and shows negative codes as two's complement: 26 becomes 0x0000001A and
    /// -1 becomes 0xFFFFFFFF.
    /// </summary>
    static string Describe(int result) => $"0x{result:X8}";

    void Measure(Func<string> call)
    {
        long start = Stopwatch.GetTimestamp();
        // The time includes showing the result, because the assignment ends before the clock is
        // read again.
        output.Text = call();
        statistics.Text = $"Length: {input.Text.Length}\nElapsed: {Stopwatch.GetElapsedTime(start).TotalMilliseconds:f}ms";
    }
}
