using System.Numerics;
using Engine.Assets;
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

    /// <summary>Things around a plot of soil. They face the camera, whichever way the plot is turned.</summary>
    readonly List<(SceneObject Object, Vector3 Offset)> edge = [];

    bool animReady = true;
    SceneObject? circleEffect;

    /// <param name="gameObject">What is seen of it.</param>
    /// <param name="unit">None: it is something new, and goes with its root.</param>
    public GeneralGameObject(SceneObject gameObject, UnitBase? unit, string prefab)
    {
        (this.gameObject, Unit, this.prefab) = (gameObject, unit, prefab);
        if (unit == null)
        {
            Carry(gameObject);
            foreach (var part in FarmPlots.Edges.GetValueOrDefault(prefab, []))
            {
                var made = LoadFigure(part.Build);
                made.Get<JAnimRender>()!.Play(part.Animation);
                Carry(made);
                edge.Add((made, new Vector3(part.X, 0, part.Z)));
            }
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

    /// <summary>For scripts; nothing is drawn by it.</summary>
    public int SortingOrder { get; set; } = 1000;

    /// <summary>Hidden until somebody wants to see it.</summary>
    SceneObject? CircleEffect
    {
        get
        {
            if (circleEffect == null)
            {
                circleEffect = RM.GetInstance().LoadResource<ObjectTemplate>(MapBuild.Circle, 1)?.Instantiate(Transform);
                circleEffect?.Active = false;
            }
            return circleEffect;
        }
    }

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

    /// <summary>It lies on the ground instead of standing upright.</summary>
    public bool LiesFlat => FarmPlots.Edges.ContainsKey(prefab);

    /// <summary>A figure by its name, without the world's light.</summary>
    public static SceneObject LoadFigure(string name)
    {
        var made = new SceneObject(name);
        var look = DBManager.Getinstance().GetResanimAsset_defaultList().PrefabAnimAsset.GetValueOrDefault(name);
        UtilFunc.CreateJAnirender(made, look?.Build ?? name, look?.Bank ?? name);
        return made;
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

    /// <summary>By its name, perhaps with the side from which it is seen.</summary>
    public void Play(string name) => JAnimRenderer?.Play(name);

    /// <summary>A circle of its own around it, which comes with it.</summary>
    public void ShowCircleEffect() => CircleEffect?.Active = true;

    public void HideCircleEffect() => circleEffect?.Active = false;

    /// <summary>Also of one that isn't shown yet.</summary>
    public void SetCircleEffectScale(float scale) =>
        CircleEffect?.GetInChildren<SpriteRenderer>(inactiveToo: true)?.Transform.LocalScale = new Vector3(scale);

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

    /// <param name="rotation">Degrees about the vertical axis. Only what lies on the ground turns itself.</param>
    public void MoveTo(Vector3 place, int rotation)
    {
        TrySetAnimation();
        Transform.Position = place;
        if (Unit is { Alive: true, Skin: { } skin })
            skin.Position = place;
        if (Unit != null || Camera.Main is not { } camera)
            return;
        if (LiesFlat)
            gameObject.Transform.EulerAngles = new Vector3(90, rotation, 0);
        else
            gameObject.Transform.LookAlong(camera.Transform.Forward, camera.Transform.Up);
        var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(rotation));
        foreach (var (part, offset) in edge)
        {
            part.Transform.Position = place + Vector3.Transform(offset, turn);
            part.Transform.LookAlong(camera.Transform.Forward, camera.Transform.Up);
        }
    }

    /// <summary>What was new is gone. A unit stays, and looks as ever.</summary>
    public void Destroy()
    {
        ForTree(Unit, static renderer => (renderer.ModelColor, renderer.NoLight) = (Color.White, false));
        previewRoot.Destroy();
    }

    void Carry(SceneObject made)
    {
        made.Transform.SetParent(previewRoot.Transform, keepWorldPlace: false);
        made.Transform.LocalScale = new Vector3(Scale);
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
