using Engine.Scenes;
using Tovrin;

namespace Game;

/// <summary>How units come into a level and go from it, and the signs that they can show.</summary>
public interface ILevelUnits
{
    /// <param name="dropMode">0, or 2 or 3 when it flies from where it was dropped to its place.</param>
    /// <param name="x">Where it was dropped, in hundredths.</param>
    /// <returns>Whether there is a new unit.</returns>
    bool CreateUnit(Common_Creature data, int dropMode, float x, float y, float z);

    /// <summary>At the end of the frame.</summary>
    void RemoveUnitById(uint objId);

    void RemoveUnitImmediatelyById(uint objId);

    void syncUnit(Server_Pos_Sync message);

    /// <summary>Puts a picture of the UI packages on a sign; none makes a new one.</summary>
    SceneObject SetDrawObj(SceneObject? drawObj, string url);

    /// <summary>Hangs a sign on a unit.</summary>
    void BindDrawObj(SceneObject drawObj, UnitBase unit);

    /// <summary>Takes a sign back.</summary>
    void PushDrawObj(SceneObject drawObj);
}
