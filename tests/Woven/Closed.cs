/*
 * Offers a constant result from a class marked NotReplaceable.
 */
using Hooks;

namespace Woven;

[NotReplaceable]
public static class Closed
{
    public static int Answer() => 42;
}
