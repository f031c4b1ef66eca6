using System.Diagnostics;
using Bench;
using SDL;

if (args is [Room.Serving])
{
    Room.Serve();
    return 0;
}

// What must stay fast, measured: all budgets, or those whose name begins with the argument.
// Each subject has a file with its budgets; add them here.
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

// Graphics drivers throw everything away, so that only our own work counts. .NET's own environment doesn't reach them.
SDL3.SDL_setenv_unsafe("GALLIUM_NOOP", "1", 1);

bool over = false;
if (args is [var wanted])
{
    foreach (var budget in budgets.Where(budget => budget.Name.StartsWith(wanted, StringComparison.OrdinalIgnoreCase)))
    {
        double value = budget.Measure();
        over |= value > budget.Limit;
        string verdict = value > budget.Limit ? "over" : "ok";
        Console.WriteLine(
            $"{budget.Name,-60} {value,10:0.###} {budget.Unit,-3} {budget.Limit,8:0.###} {budget.Unit,-3} {verdict}");
    }
}
else
{
    // The client starts only once in a process, so each subject has one of its own.
    foreach (string subject in budgets.Select(budget => budget.Name.Split(':')[0]).Distinct())
    {
        using var measuring = Process.Start(Environment.ProcessPath!, [subject]);
        measuring.WaitForExit();
        over |= measuring.ExitCode != 0;
    }
}
return over ? 1 : 0;
