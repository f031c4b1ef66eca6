/*
 * Shows one rectangular and one circular outline on the map, by moving, resizing and colouring two
 * objects that InitTaskArea creates under mapBuildRoot. Drawing again moves the same outline, and
 * both can be visible until StopDrawingArea hides them. Without a loaded prefab, drawing does
 * nothing.
 */
using System.Numerics;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

// Outlines of the areas for tasks.
public sealed partial class MapBuild
{
    /// <summary>The outline of rectangular areas.</summary>
    SceneObject? rectMain;

    /// <summary>The outline of circular areas.</summary>
    SceneObject? circleMain;

    /// <param name="width">Half of the area's width.</param>
    /// <param name="height">Half of the area's height.</param>
    public void DrawRectangleArea(Vector3 center, float width, float height, Color lineColor)
    {
        if (rectMain == null)
            return;
        // Must come before the search below, because GetInChildren without inactiveToo would pass
        // over a hidden frame.
        rectMain.Active = true;
        rectMain.Transform.Position = center;
        if (rectMain.GetInChildren<RectangleEffectRenderer>() is { } frame)
            (frame._TintColor, frame.RectRaidus) = (lineColor, new Vector2(width, height));
    }

    public void DrawCircleArea(Vector3 center, float radius, Color lineColor)
    {
        if (circleMain == null)
            return;
        circleMain.Active = true;
        circleMain.Transform.Position = center;
        // The circle is 10 units wide at scale 1, so a radius of 2.5 gives a scale of 5 / 10 =
        // 0.5.
        circleMain.Transform.LocalScale = new Vector3(radius * 2 / CircleWidth);
        if (circleMain.GetInChildren<SpriteRenderer>() is { } circle)
            circle.Color = lineColor;
        else
            circleMain.GetInChildren<MeshRenderer>()?.Values().Set(ShaderValue.Id("_TintColor"), lineColor);
    }

    public void StopDrawingArea()
    {
        rectMain?.Active = false;
        circleMain?.Active = false;
    }

    /// <summary>
    /// Initial calls this after it has created mapBuildRoot, the parent of both outlines.
    /// </summary>
    void InitTaskArea()
    {
        rectMain = RM.GetInstance().LoadResource<ObjectTemplate>(Frame)?.Instantiate(mapBuildRoot!.Transform);
        circleMain = RM.GetInstance().LoadResource<ObjectTemplate>(Circle)?.Instantiate(mapBuildRoot!.Transform);
        StopDrawingArea();
    }
}
