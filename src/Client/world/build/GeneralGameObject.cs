using System.Numerics;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>The preview in build mode: a new building, or a unit that the player moves.</summary>
[ForScripts]
public sealed class GeneralGameObject
{
    /// <summary>The scale of the preview. Units have the same scale.</summary>
    const float Scale = 0.6f;

    readonly SceneObject previewRoot = new("previewRoot") { Persistent = true };

    /// <summary>The decorations around a farm plot. They face the camera, even if the plot is rotated.</summary>
    readonly List<(SceneObject Object, Vector3 Offset)> decorations = [];

    bool animReady = true;
    SceneObject? circleEffect;

    /// <param name="gameObject">The visible object.</param>
    /// <param name="unit">Null for a new building.</param>
    public GeneralGameObject(SceneObject gameObject, UnitBase? unit, string prefab)
    {
        (this.gameObject, Unit, this.prefab) = (gameObject, unit, prefab);
        if (unit == null)
        {
            Attach(gameObject);
            foreach (var part in FarmPlots.Edges.GetValueOrDefault(prefab, []))
            {
                var figure = LoadFigure(part.Build);
                figure.Get<JAnimRender>()!.Play(part.Animation);
                Attach(figure);
                decorations.Add((figure, new Vector3(part.X, 0, part.Z)));
            }
        }
        ForUnitAndChildren(unit, static renderer => renderer.NoLight = true);
    }

    public SceneObject gameObject { get; }

    /// <summary>The unit that the player moves.</summary>
    public UnitBase? Unit { get; }

    public string prefab { get; }

    /// <summary>Not cached, because a unit gets a new renderer after it has been out of view.</summary>
    public JAnimRender? JAnimRenderer => Unit != null ? Unit.Skin?.WexaAnimRender : gameObject.Get<JAnimRender>();

    public Transform Transform => previewRoot.Transform;

    /// <summary>For scripts. It doesn't affect drawing.</summary>
    public int SortingOrder { get; set; } = 1000;

    /// <summary>The circle around the preview. It is hidden until <see cref="ShowCircleEffect"/> is called.</summary>
    SceneObject? CircleEffect
    {
        get
        {
            if (circleEffect == null)
            {
                circleEffect = RM.GetInstance().LoadResource<ObjectTemplate>(MapBuild.Circle)?.Instantiate(Transform);
                circleEffect?.Active = false;
            }
            return circleEffect;
        }
    }

    /// <summary>Also applies to the unit's children.</summary>
    public Color TintColor
    {
        get => JAnimRenderer?.ModelColor ?? Color.White;
        set
        {
            if (Unit != null)
                ForUnitAndChildren(Unit, renderer => renderer.ModelColor = value);
            else if (JAnimRenderer is { } renderer)
            {
                renderer.ModelColor = value;
                renderer.Invalidate();
            }
        }
    }

    /// <summary>Whether the building lies flat on the ground.</summary>
    public bool LiesFlat => FarmPlots.Edges.ContainsKey(prefab);

    /// <summary>Creates an animated object that the world's light doesn't affect.</summary>
    public static SceneObject LoadFigure(string name)
    {
        var figure = new SceneObject(name);
        var look = DBManager.Getinstance().GetResanimAsset_defaultList().PrefabAnimAsset.GetValueOrDefault(name);
        UtilFunc.CreateJAnirender(figure, look?.Build ?? name, look?.Bank ?? name);
        return figure;
    }

    /// <param name="defaultAnimation">If empty, the first animation of the asset plays.</param>
    public void SetJAnim(string defaultAnimation)
    {
        if (JAnimRenderer is not { } renderer)
            return;
        animReady = defaultAnimation.Length > 0;
        if (animReady)
            renderer.Play(defaultAnimation);
    }

    /// <summary>The name can include the direction.</summary>
    public void Play(string name) => JAnimRenderer?.Play(name);

    public void ShowCircleEffect() => CircleEffect?.Active = true;

    public void HideCircleEffect() => circleEffect?.Active = false;

    /// <summary>Also works while the circle is hidden.</summary>
    public void SetCircleEffectScale(float scale) =>
        CircleEffect?.GetInChildren<SpriteRenderer>(inactiveToo: true)?.Transform.LocalScale = new Vector3(scale);

    /// <summary>Plays the first animation as soon as the asset is loaded, unless <see cref="SetJAnim"/> has chosen one.</summary>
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

    /// <param name="rotation">In degrees. Upright objects face the camera instead.</param>
    public void MoveTo(Vector3 position, int rotation)
    {
        TrySetAnimation();
        Transform.Position = position;
        if (Unit is { Alive: true, Skin: { } skin })
            skin.Position = position;
        if (Unit != null || Camera.Main is not { } camera)
            return;
        if (LiesFlat)
            gameObject.Transform.EulerAngles = new Vector3(90, rotation, 0);
        else
            gameObject.Transform.LookAlong(camera.Transform.Forward, camera.Transform.Up);
        var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(rotation));
        foreach (var (part, offset) in decorations)
        {
            part.Transform.Position = position + Vector3.Transform(offset, turn);
            part.Transform.LookAlong(camera.Transform.Forward, camera.Transform.Up);
        }
    }

    /// <summary>Destroys a new building. A unit stays, and gets its normal colours back.</summary>
    public void Destroy()
    {
        ForUnitAndChildren(Unit, static renderer => (renderer.ModelColor, renderer.NoLight) = (Color.White, false));
        previewRoot.Destroy();
    }

    void Attach(SceneObject figure)
    {
        figure.Transform.SetParent(previewRoot.Transform, keepWorldPlace: false);
        figure.Transform.LocalScale = new Vector3(Scale);
    }

    /// <summary>Applies a change to a unit and all its children.</summary>
    static void ForUnitAndChildren(UnitBase? unit, Action<JAnimRender> change)
    {
        if (unit is not { Alive: true, Skin.WexaAnimRender: { } renderer })
            return;
        change(renderer);
        renderer.Invalidate();
        foreach (var part in unit.SubUnit)
            ForUnitAndChildren(part, change);
    }
}
