namespace Other;

public struct Spot;

public class Stone;

public class Stone<T>;
