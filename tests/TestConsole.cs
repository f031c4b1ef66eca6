using System.Text;

[assembly: AssemblyFixture(typeof(Tests.TestConsole))]

namespace Tests;

/// <summary>Adds everything that a test prints to its result, which only shows it if the test fails.</summary>
public sealed class TestConsole : TextWriter
{
    readonly TextWriter output = Console.Out;
    readonly TextWriter error = Console.Error;

    public TestConsole()
    {
        Console.SetOut(this);
        Console.SetError(this);
    }

    public override Encoding Encoding => Encoding.UTF8;

    public override void Write(char value) => Write(value.ToString());

    public override void Write(string? value)
    {
        try
        {
            TestContext.Current.TestOutputHelper?.Write(value ?? "");
        }
        catch (InvalidOperationException)
        {
            // Threads of a client or server can outlive their test.
        }
    }

    public override void WriteLine(string? value) => Write(value + NewLine);

    protected override void Dispose(bool disposing)
    {
        Console.SetOut(output);
        Console.SetError(error);
        base.Dispose(disposing);
    }
}
