namespace Other;

public struct Spot;

public class Stone;
