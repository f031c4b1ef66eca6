using System.Numerics;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

// Outlines of the areas for tasks.
public sealed partial class MapBuild
{
    SceneObject? rectangleArea;
    SceneObject? circleArea;

    /// <param name="width">Half of the size along x.</param>
    public void DrawRectangleArea(Vector3 center, float width, float height, Color lineColor)
    {
        if (rectangleArea == null)
            return;
        rectangleArea.Active = true;
        rectangleArea.Transform.Position = center;
        if (rectangleArea.GetInChildren<RectangleEffectRenderer>() is { } frame)
            (frame._TintColor, frame.RectRaidus) = (lineColor, new Vector2(width, height));
    }

    public void DrawCircleArea(Vector3 center, float radius, Color lineColor)
    {
        if (circleArea == null)
            return;
        circleArea.Active = true;
        circleArea.Transform.Position = center;
        circleArea.Transform.LocalScale = new Vector3(radius * 2 / CircleWidth);
        if (circleArea.GetInChildren<SpriteRenderer>() is { } circle)
            circle.Color = lineColor;
    }

    public void StopDrawingArea()
    {
        rectangleArea?.Active = false;
        circleArea?.Active = false;
    }

    void InitTaskArea()
    {
        rectangleArea = RM.GetInstance().LoadResource<ObjectTemplate>(Frame, 1)?.Instantiate(mapBuildRoot!.Transform);
        circleArea = RM.GetInstance().LoadResource<ObjectTemplate>(Circle, 1)?.Instantiate(mapBuildRoot!.Transform);
        StopDrawingArea();
    }
}
