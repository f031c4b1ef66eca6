using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Text;
using Engine.Ui;

namespace Game;

/// <summary>Shows where the name of a unit would stand at some height above it.</summary>
public sealed class NameHeightBehaviour : Component
{
    static readonly Color red = new(1, 0, 0);

    public uint UnitObjId;
    public float Height;

    readonly GTextField name = new()
    {
        AutoSize = AutoSize.Both, Touchable = false, Text = "Unit名字显示于此", TextFormat = TextStyle.Default with { Color = red },
    };

    DebugLines lines = null!;

    protected override void OnWake()
    {
        lines = Object.GetOrAdd<DebugLines>();
        Stage.Instance.AddChild(name.DisplayObject);
    }

    protected override void OnDestroy() => name.Dispose();

    protected override void OnLateFrame()
    {
        var place = GameApp.Instance.UnitManager.GetUnitByObjId(UnitObjId)?.Skin?.PrefabRootObj?.Transform;
        name.Visible = place != null && Camera.Main != null;
        if (!name.Visible)
            return;
        var top = Vector3.Transform(Vector3.UnitY * Height, place!.World);
        lines.Add(place.Position, top, red);
        var at = Camera.Main!.WorldToScreen(top);
        name.XY = new Vector2(at.X - name.Width / 2, Screen.Height - at.Y);
    }
}
