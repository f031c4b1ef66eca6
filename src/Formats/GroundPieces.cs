namespace Game;

/// <summary>The pieces in the image of a ground, in order.</summary>
public static class GroundPieces
{
    /// <summary>
    /// For each piece, a 1 marks every ninth of a tile that it covers, row by row from the northwest. The first piece is the full tile.
    /// The others are drawn on neighbouring tiles, where the ground overlaps them.
    /// </summary>
    public static readonly string[] All =
    [
        "111111111", "100100100", "111000000", "111100100", "001001001", "101101101", "111001001", "111101101",
        "000000111", "100100111", "111000111", "111100111", "001001111", "101101111", "111001111", "111101111",
        "100000000", "001000000", "101000000", "000000001", "100000001", "001000001", "101000001", "000000100",
        "100000100", "001000100", "101000100", "000000101", "100000101", "001000101", "101000101", "111000001",
        "001001101", "100000111", "101100100", "111000101", "101001101", "101000111", "101100101", "111000100",
        "101001001", "001000111", "100100101", "111100101", "111001101", "101100111", "101001111",
    ];
}
