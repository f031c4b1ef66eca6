using System.Numerics;
using Engine;
using Engine.Display;

namespace Game;

/// <summary>For scripts that point to quest targets.</summary>
[ForScripts]
public sealed class TaskTraceManager
{
    // The maximum distance between the player and a target on the screen, as fractions of its width and height.
    const double MaxPartOfWidth = 1 / 1.9;
    const double MaxPartOfHeight = 1 / 2.4;

    /// <summary>Playable characters, which have icons of their own.</summary>
    static readonly HashSet<string> characters =
        ["gavrel", "qr53", "ovik", "pellamy", "ilsra", "noclid", "halvek", "nessra", "brantolm", "pesco", "skalveidra"];

    public static TaskTraceManager Instance => Singletons.Get<TaskTraceManager>();

    static UnitBase? Player => GameApp.Instance.UnitManager.Self;

    public void SetIsShowTraceIcon(string key, string value) => Preferences.Set(key, value);

    public string GetIsShowTraceIcon(string key) => Preferences.GetText(key);

    public bool IsHaveShowTraceIcon(string key) => Preferences.Has(key);

    public bool IsShowTraceReproduction(string key) => !characters.Contains(key);

    /// <summary>Finds the nearest unit of a type. At home, ignores units on locked land.</summary>
    public UnitBase? FindNearest(string prefab) => GameApp.Instance.UnitManager.GetNearest(prefab, InteractionManager.IsOnOpenLand);

    /// <param name="effectId">The arrow's effect id. It doesn't affect the result.</param>
    /// <param name="xx">The offset on the screen, together with <paramref name="yy"/>.</param>
    /// <param name="yAngle">The heading of an arrow around the player.</param>
    /// <param name="dis">The squared distance in the world.</param>
    /// <returns>Whether the target is near the player on the screen.</returns>
    public bool GetTaskTargetIconAulerAngles(
        int effectId, float Xpos, float Ypos, float Zpos, out float xx, out float yy, out float yAngle, out float dis)
    {
        (xx, yy, yAngle, dis) = (0, 0, 0, 0);
        if (Player is not { Alive: true } player || GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf is not { } camera)
            return false;
        var (from, to) = (player.Skin.Position, new Vector3(Xpos, Ypos, Zpos));
        dis = Vector3.DistanceSquared(from, to);
        var offset = WorldMapManager.WorldToScreenPos(to) - WorldMapManager.WorldToScreenPos(from);
        (xx, yy) = (offset.X, offset.Y);
        if (Math.Abs(xx) > Screen.Width * MaxPartOfWidth || Math.Abs(yy) > Screen.Height * MaxPartOfHeight)
            return false;
        var (forward, right) = (Flat(camera.Forward), Flat(camera.Right));
        float angle = UnitBase.GetAngleToPoint(InCameraAxes(from), InCameraAxes(to)) + 270 - camera.EulerAngles.Y;
        if (angle > 180)
            angle -= 360;
        yAngle = angle < 180 ? angle + 360 : angle;
        return true;

        Vector3 InCameraAxes(Vector3 position) => forward * position.Z + right * position.X;

        static Vector3 Flat(Vector3 offset) => Vector3.Normalize(offset with { Y = 0 });
    }

    public void SetTaskTargetIconAulerAngles(int effectId, float yAngle)
    {
        if (Player is { Alive: true } player && GameApp.Instance.EffectManager.GetEffectById(player.Data.UserObjId, effectId) is { } arrow)
            arrow.AulerAngles = arrow.AulerAngles with { Y = yAngle };
    }

    /// <summary>Whether the player is touching the screen or pressing a key.</summary>
    public bool OperationDetection() => Touches.Now.Length > 0 || Keys.IsAnyHeld;
}
