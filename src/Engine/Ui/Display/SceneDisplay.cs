using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Ui;

/// <summary>Shows a scene object as a part of the UI, so that it can be above some windows and below others.</summary>
[ForScripts]
public sealed class SceneDisplay : DisplayObject, IDrawSource
{
    readonly Vector3 position;
    readonly Vector3 scale;

    internal SceneDisplay(SceneObject shown, Vector3 position, Vector3 scale)
    {
        (Shown, this.position, this.scale) = (shown, position, scale);
        Touchable = false;
        HideFromWorld();
    }

    public SceneObject Shown { get; }

    /// <summary>Makes the object invisible to the scene's cameras. Call this again after adding children to it.</summary>
    public void HideFromWorld() => Shown.SetLayerOfAll(Layers.UI);

    void IDrawSource.Draw(DrawCalls calls, in Matrix4x4 toScreen, Box? clip)
    {
        if (!Shown.Alive)
            return;

        // The y-axis points up in scenes, and down in the UI.
        var fit = Matrix4x4.CreateTranslation(-Shown.Transform.Position)
            * Matrix4x4.CreateScale(scale.X, -scale.Y, scale.Z) * Matrix4x4.CreateTranslation(position) * toScreen;
        bool isFirst = true;
        foreach (var item in Stage.Camera.Collect(Shown))
        {
            var moved = item;
            moved.World *= fit;
            moved.Clip = clip;
            moved.ClearsDepth = isFirst;
            isFirst = false;
            calls.Add(moved);
        }
    }

    internal override void AddToGroup(DrawGroup group, in Matrix3x2 toGroup, in Look look) => group.Add(this, toGroup);
}
