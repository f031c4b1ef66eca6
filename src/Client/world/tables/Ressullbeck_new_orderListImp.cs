/*
 * Indexes the orders by trimmed food name and has each row analyze itself; GetOrder doesn't trim,
 * so its argument must match exactly.
 */
using Game;

namespace PallixResource;

/// <summary>The dishes that guests order.</summary>
public sealed partial class Ressullbeck_new_orderListImp
{
    Dictionary<string, Ressullbeck_new_order> orderLookup = [];

    public override void FormatData()
    {
        orderLookup = RowsBy(row => row.Food.Trim());
        foreach (var row in Rows)
            row.Analyze();
    }

    public Ressullbeck_new_order? GetOrder(string orderName) => orderLookup.GetValueOrDefault(orderName);
}
