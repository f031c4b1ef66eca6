namespace Other;

// Types with ambiguous names: there is another Spot in Engine.Tests.Scripting, and Stone also exists as a generic type.

public struct Spot;

public class Stone;

public class Stone<T>;
