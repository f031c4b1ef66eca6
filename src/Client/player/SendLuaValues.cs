using System.Numerics;

namespace Game;

/// <summary>Something at home that the player wants to make better.</summary>
[ForScripts]
public sealed record SendLuaValues(int ID, uint ObjID, Vector3 Position);
