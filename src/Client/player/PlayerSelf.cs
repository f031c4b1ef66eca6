namespace Game;

/// <summary>The local player's unit.</summary>
public partial class PlayerSelf : Player;
