using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>What the player has in hand while he builds: something new, or a unit that he moves.</summary>
[ForScripts]
public sealed class GeneralGameObject
{
    /// <summary>New things are seen as large as units.</summary>
    const float Scale = 0.6f;

    readonly SceneObject previewRoot = new("previewRoot") { Persistent = true };
    bool animReady = true;

    /// <param name="gameObject">What is seen of it.</param>
    /// <param name="unit">None: it is something new, and goes with its root.</param>
    public GeneralGameObject(SceneObject gameObject, UnitBase? unit, string prefab)
    {
        (this.gameObject, Unit, this.prefab) = (gameObject, unit, prefab);
        if (unit == null)
        {
            gameObject.Transform.SetParent(previewRoot.Transform, keepWorldPlace: false);
            gameObject.Transform.LocalScale = new Vector3(Scale);
        }
        ForTree(unit, static renderer => renderer.NoLight = true);
    }

    public SceneObject gameObject { get; }

    /// <summary>The unit that is moved.</summary>
    public UnitBase? Unit { get; }

    public string prefab { get; }

    /// <summary>A moved unit may leave the view, and come back with another renderer.</summary>
    public JAnimRender? JAnimRenderer => Unit != null ? Unit.Skin?.WexaAnimRender : gameObject.Get<JAnimRender>();

    public Transform Transform => previewRoot.Transform;

    /// <summary>With all that hangs on it.</summary>
    public Color TintColor
    {
        get => JAnimRenderer?.ModelColor ?? Color.White;
        set
        {
            if (Unit != null)
                ForTree(Unit, renderer => renderer.ModelColor = value);
            else if (JAnimRenderer is { } renderer)
            {
                renderer.ModelColor = value;
                renderer.Invalidate();
            }
        }
    }

    /// <param name="defaultAnimation">None: whatever its figure has.</param>
    public void SetJAnim(string defaultAnimation)
    {
        if (JAnimRenderer is not { } renderer)
            return;
        animReady = defaultAnimation.Length > 0;
        if (animReady)
            renderer.Play(defaultAnimation);
    }

    public void TrySetAnimation()
    {
        if (animReady || JAnimRenderer is not { } renderer)
            return;
        if (renderer.AnimName.Length == 0)
        {
            renderer.UpdateNameList(isEditor: false);
            if (renderer.AnimNameList.Count == 0)
                return;
            renderer.Play(renderer.AnimNameList[0]);
        }
        animReady = true;
    }

    public void MoveTo(Vector3 place)
    {
        TrySetAnimation();
        Transform.Position = place;
        if (Unit is { Alive: true, Skin: { } skin })
            skin.Position = place;
        else if (Unit == null && Camera.Main is { } camera)
            gameObject.Transform.LookAlong(camera.Transform.Forward, camera.Transform.Up);
    }

    /// <summary>What was new is gone. A unit stays, and looks as ever.</summary>
    public void Destroy()
    {
        ForTree(Unit, static renderer => (renderer.ModelColor, renderer.NoLight) = (Color.White, false));
        previewRoot.Destroy();
    }

    /// <summary>Changes a unit and all that hangs on it.</summary>
    static void ForTree(UnitBase? unit, Action<JAnimRender> change)
    {
        if (unit is not { Alive: true, Skin.WexaAnimRender: { } renderer })
            return;
        change(renderer);
        renderer.Invalidate();
        foreach (var part in unit.SubUnit)
            ForTree(part, change);
    }
}
