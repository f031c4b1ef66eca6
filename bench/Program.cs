using System.Diagnostics;
using Bench;
using SDL;

const string Measuring = "--measure";

if (args is [Room.Serving])
{
    Room.Serve();
    return 0;
}

// Measures all subjects, or those in the arguments. Each subject has its own file. List new ones here.
Budget[] budgets =
[
    .. Draw.Budgets,
    .. Frame.Budgets,
    .. Message.Budgets,
    .. Room.Budgets,
    .. Script.Budgets,
    .. Start.Budgets,
    .. Table.Budgets,
    .. Text.Budgets,
    .. Window.Budgets,
];

// Graphics drivers do nothing, so that only the game's own code is measured. Environment.SetEnvironmentVariable doesn't reach
// native libraries.
SDL3.SDL_setenv_unsafe("GALLIUM_NOOP", "1", 1);

bool over = false;
if (args is [Measuring, var wanted])
{
    foreach (var budget in budgets.Where(budget => budget.Name.StartsWith(wanted, StringComparison.OrdinalIgnoreCase)))
    {
        double value = budget.Measure();
        over |= value > budget.Limit;
        string verdict = value > budget.Limit ? "over" : "ok";
        Console.WriteLine(
            $"{budget.Name,-60} {value,10:0.###} {budget.Unit,-3} {budget.Limit,8:0.###} {budget.Unit,-3} {verdict}");
    }
    return over ? 1 : 0;
}

string folder = Directory.CreateTempSubdirectory("bench-").FullName;
try
{
    Published.WriteTo(folder);

    // The client can't start twice in a process, so each subject has its own.
    foreach (string subject in args.Length > 0 ? args : budgets.Select(budget => budget.Name.Split(':')[0]).Distinct())
    {
        using var measuring = Process.Start(Path.Combine(folder, "Bench"), [Measuring, subject]);
        measuring.WaitForExit();
        over |= measuring.ExitCode != 0;
    }
}
finally
{
    Directory.Delete(folder, recursive: true);
}
return over ? 1 : 0;
