namespace Game;

/// <summary>What the game does with the lobby's messages. Each reaction stands in the folder whose state it changes.</summary>
public sealed partial class GGame_ClientProtocolImpl : GGameClientBase;
