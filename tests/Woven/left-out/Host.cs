/*
 * Returns a constant from a class without the NotReplaceable attribute.
 */
namespace Woven;

public static class Host
{
    public static int Answer() => 42;
}
