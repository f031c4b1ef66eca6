using Bench;
using SDL;

const string Comparing = "--against";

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

IEnumerable<Budget> About(string subject) =>
    budgets.Where(budget => budget.Name.StartsWith(subject, StringComparison.OrdinalIgnoreCase));

if (args is [Published.Measuring, var wanted])
{
    // Graphics drivers do nothing, so that only the game's own code is measured. Environment.SetEnvironmentVariable doesn't reach
    // native libraries.
    SDL3.SDL_setenv_unsafe("GALLIUM_NOOP", "1", 1);
    foreach (var budget in About(wanted))
        Published.Print(budget);
    return 0;
}

string? otherCommit = null;
if (args is [Comparing, var commit, .. var subjects])
    (otherCommit, args) = (commit, subjects);

bool failed = false;
string folder = Directory.CreateTempSubdirectory("bench-").FullName;
try
{
    var current = Published.Current(folder);
    var other = otherCommit == null ? null : Published.At(otherCommit);

    // The client can't start twice in a process, so each subject has its own.
    foreach (string subject in args.Length > 0 ? args : budgets.Select(budget => budget.Name.Split(':')[0]).Distinct())
    {
        // Take turns, so that other programs slow down both commits alike. Memory doesn't depend on them.
        int turns = other != null && About(subject).Any(static budget => budget.IsTime) ? 5 : 1;
        for (int turn = 0; turn < turns; turn++)
        {
            other?.Measure(subject);
            current.Measure(subject);
        }
        foreach (var budget in About(subject))
            failed |= !budget.Report(current.ValueOf(budget), other?.ValueOf(budget));
    }
}
finally
{
    Directory.Delete(folder, recursive: true);
}
return failed ? 1 : 0;
