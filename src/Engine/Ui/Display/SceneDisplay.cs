using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Ui;

/// <summary>Draws an object of the engine's scene at its place among the windows.</summary>
[ForScripts]
public sealed class SceneDisplay : DisplayObject, IDrawSource
{
    readonly Vector3 place;
    readonly Vector3 size;

    internal SceneDisplay(SceneObject shown, Vector3 place, Vector3 size)
    {
        (Shown, this.place, this.size) = (shown, place, size);
        Touchable = false;
        HideFromWorld();
    }

    public SceneObject Shown { get; }

    /// <summary>Only windows show the object; called again when something was put below it.</summary>
    public void HideFromWorld() => Shown.SetLayerOfAll(Layers.UI);

    void IDrawSource.Draw(DrawCalls calls, in Matrix4x4 toScreen, Box? clip)
    {
        if (!Shown.Alive)
            return;

        // The scene counts upwards, windows count downwards.
        var fit = Matrix4x4.CreateTranslation(-Shown.Transform.Position)
            * Matrix4x4.CreateScale(size.X, -size.Y, size.Z) * Matrix4x4.CreateTranslation(place) * toScreen;
        foreach (var item in Stage.Camera.Collect(Shown))
        {
            var moved = item;
            moved.World *= fit;
            moved.Clip = clip;
            calls.Add(moved);
        }
    }

    internal override void Gather(DrawGroup group, in Matrix3x2 toGroup, in Look look) => group.Add(this, toGroup);
}
