using Engine.Scenes;

namespace Game;

/// <summary>Updates the animation of a fence when the fence or the camera turns.</summary>
[ForScripts]
public sealed class FenceAnim : Component
{
    int rotation = -1;
    int cameraYaw;
    bool isUpToDate = true;

    /// <param name="currentRot">In degrees.</param>
    public void UpdateRotation(int currentRot)
    {
        if (Camera.Main is not { } camera)
            return;
        float yaw = camera.Transform.EulerAngles.Y;
        if (isUpToDate && (currentRot, (int)yaw) == (rotation, cameraYaw))
            return;
        (rotation, cameraYaw) = (currentRot, (int)yaw);

        // The animation may still be loading: then this is repeated in the next frame.
        isUpToDate = Object.Get<JAnimRender>()?.UpdateFace((int)FenceAnimationState.GetTargetAnimation(rotation, yaw)) == true;
    }

    protected override void OnFrame() => UpdateRotation(rotation);
}
