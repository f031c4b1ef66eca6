namespace Game;

/// <summary>What a window shows above a merchant: the price, or the item that the merchant wants.</summary>
/// <param name="icon">Empty if there is none.</param>
/// <param name="isremove">Whether nothing is for sale any more.</param>
[ForScripts]
public readonly record struct RoguelikePopData(uint objid, int price, string icon, bool isremove);
