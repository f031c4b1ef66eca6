using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Text;
using Engine.Ui;

namespace Game;

/// <summary>The base of labels that mark where a unit's name is shown.</summary>
public abstract class UnitLabel(string text, float size) : Component
{
    const float MinHeight = 0.1f;

    protected static readonly Color red = new(1, 0, 0);

    readonly GTextField label = new()
    {
        AutoSize = AutoSize.Both, Touchable = false, Text = text, TextFormat = TextStyle.Default with { Color = red, Size = size },
    };

    protected override void OnWake() => Stage.Instance.AddChild(label.DisplayObject);

    protected override void OnDestroy() => label.Dispose();

    /// <returns>The positions of the unit and of the label above it. Null if the unit isn't visible.</returns>
    protected (Vector3 Unit, Vector3 Top)? Show(uint unitObjId, float height)
    {
        var transform = GameApp.Instance.UnitManager.GetUnitByObjId(unitObjId)?.Skin?.PrefabRootObj?.Transform;
        label.Visible = transform != null && Camera.Main != null;
        if (!label.Visible)
            return null;
        var top = transform!.PointToWorld(Vector3.UnitY * height);

        // Units that lie on the ground have their name above them, too.
        if (Math.Abs(top.Y - transform.Position.Y) < MinHeight)
            top = transform.Position + Vector3.UnitY * height;
        var at = Camera.Main!.WorldToScreen(top);
        label.XY = new Vector2(at.X - label.Width / 2, Screen.Height - at.Y);
        return (transform.Position, top);
    }
}
