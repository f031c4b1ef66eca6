namespace Game;

/// <summary>The game's reactions to the lobby's messages; each stands in the folder whose state it changes.</summary>
public sealed partial class GGame_ClientProtocolImpl : GGameClientBase;
