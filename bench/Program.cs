using Bench;

// What must stay fast, measured: all budgets, or those whose name begins with the argument.
// Each subject has a file with its budgets; add them here.
Budget[] budgets =
[
    .. Draw.Budgets,
    .. Frame.Budgets,
    .. Message.Budgets,
    .. Script.Budgets,
    .. Table.Budgets,
    .. Text.Budgets,
    .. Window.Budgets,
];

bool over = false;
foreach (var budget in budgets)
{
    if (args.Length > 0 && !budget.Name.StartsWith(args[0], StringComparison.OrdinalIgnoreCase))
        continue;
    double value = budget.Measure();
    bool ok = value <= budget.Limit;
    over |= !ok;
    Console.WriteLine($"{budget.Name,-60} {value,10:0.###} {budget.Unit,-3} {budget.Limit,8:0.###} {budget.Unit,-3} {(ok ? "ok" : "over")}");
}
return over ? 1 : 0;
