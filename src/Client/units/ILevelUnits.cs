using Engine.Scenes;
using Tovrin;

namespace Game;

/// <summary>Adds units to a level and removes them, and manages the signs that players hold up.</summary>
public interface ILevelUnits
{
    /// <param name="dropMode">See the constants of <see cref="LevelUnitManager"/>.</param>
    /// <param name="x">Where the unit was dropped, in hundredths of a world unit.</param>
    /// <returns>Whether a unit was created.</returns>
    bool CreateUnit(Common_Creature data, int dropMode, float x, float y, float z);

    /// <summary>Removes the unit at the end of the frame.</summary>
    void RemoveUnitById(uint objId);

    void RemoveUnitImmediatelyById(uint objId);

    void syncUnit(Server_Pos_Sync message);

    /// <summary>Shows an image of the UI packages on a sign. If the sign is null, a new one is created.</summary>
    SceneObject SetDrawObj(SceneObject? drawObj, string url);

    /// <summary>Attaches a sign to a unit.</summary>
    void BindDrawObj(SceneObject drawObj, UnitBase unit);

    /// <summary>Returns a sign to the pool.</summary>
    void PushDrawObj(SceneObject drawObj);
}
