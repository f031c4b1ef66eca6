namespace Game;

/// <summary>What a window shows above somebody who sells: a price, or what he wants for it.</summary>
/// <param name="icon">Empty: none.</param>
/// <param name="isremove">He sells nothing any more.</param>
[ForScripts]
public readonly record struct RoguelikePopData(uint objid, int price, string icon, bool isremove);
