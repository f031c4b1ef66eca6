using System.Numerics;

namespace Game;

/// <summary>A building that the player wants to upgrade.</summary>
[ForScripts]
public sealed record SendLuaValues(int ID, uint ObjID, Vector3 Position);
