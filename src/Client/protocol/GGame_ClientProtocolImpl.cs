namespace Game;

/// <summary>Reacts to the lobby's messages. Each reaction is in the folder whose state it changes.</summary>
[ForScripts]
public sealed partial class GGame_ClientProtocolImpl : GGameClientBase;
