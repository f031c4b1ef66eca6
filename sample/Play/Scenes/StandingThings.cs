using System.Numerics;
using System.Text.Json;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;
using Game;
using Tovrin;

namespace Play.Scenes;

/// <summary>What stands on a map from the beginning. Only what is near is there; the rest comes when the player does.</summary>
sealed class StandingThings
{
    /// <summary>The game shows all its units at this size.</summary>
    const float Scale = 0.6f;

    const float SquareSize = 12;

    /// <summary>In squares: the nearest are shown, and leave again when they are farther away than that and one more.</summary>
    const int Reach = 3;

    /// <summary>How far the light of burning things reaches, and how high above the ground they burn.</summary>
    static readonly Dictionary<string, (float Reach, float Height)> burning = new()
    {
        ["campfire-burning_loop"] = (8.5f, 0.6f),
        ["lamp-lit"] = (3.4f, 2.1f),
        ["hut-lit"] = (2.8f, 1.1f),
    };

    static Vector3 toCamera = new(40, 45, 0);

    readonly Dictionary<(int X, int Z), List<(string Picture, Vector3 Place)>> all = [];
    readonly Dictionary<(int X, int Z), List<JAnimRender>> shown = [];
    readonly List<(int X, int Z)> leaving = [];
    readonly List<Lamp> lamps = [];
    (int X, int Z)? middle;

    public StandingThings(string file)
    {
        using var text = JsonDocument.Parse(RM.GetInstance().LoadResource<DataAsset>(file, 1)!.Text);
        foreach (var kind in text.RootElement.GetProperty("ents").EnumerateObject())
        {
            foreach (var thing in kind.Value.EnumerateArray())
            {
                var place = new Vector3(thing.GetProperty("x").GetSingle(), 0, thing.GetProperty("z").GetSingle());
                var square = Square(place);
                if (!all.TryGetValue(square, out var list))
                    all[square] = list = [];
                string picture = thing.GetProperty("animname").GetString()!;
                list.Add((picture, place));
                if (burning.TryGetValue(picture, out var flame))
                    lamps.Add(new Lamp(place, flame.Reach));
            }
        }
    }

    public IReadOnlyList<ILightSource> Lamps => lamps;

    /// <summary>A figure, or one of the things, turned to the camera.</summary>
    public static JAnimRender Stand(string figure, string animation, Vector3 place)
    {
        var standing = new SceneObject(animation);
        standing.Transform.Position = place;
        standing.Transform.EulerAngles = toCamera;
        standing.Transform.LocalScale = new Vector3(Scale);
        var renderer = standing.Add<JAnimRender>();
        renderer.BLoadAsync = false;
        renderer.AddAssets(figure);
        renderer.SetBuild(figure);
        renderer.SetBank(figure);
        renderer.Play(animation, ActorFaceEnum.FACING_DOWN, animation.EndsWith("_loop"));
        CastShadow.AddTo(standing);
        return renderer;
    }

    public void Update(Vector3 player)
    {
        var square = Square(player);
        if (square == middle)
            return;
        middle = square;
        foreach (var (near, things) in all)
        {
            if (Distance(near, square) <= Reach && !shown.ContainsKey(near))
                shown[near] = things.ConvertAll(thing => Stand(thing.Picture, thing.Place));
        }
        leaving.AddRange(shown.Keys.Where(far => Distance(far, square) > Reach + 1));
        foreach (var far in leaving)
        {
            shown[far].ForEach(thing => thing.Object.Destroy());
            shown.Remove(far);
        }
        leaving.Clear();
    }

    public void Turn(Vector3 angles)
    {
        toCamera = angles;
        foreach (var thing in shown.Values.SelectMany(things => things))
            thing.Transform.EulerAngles = angles;
    }

    static JAnimRender Stand(string picture, Vector3 place)
    {
        var standing = Stand("things", picture, place);
        bool dark = GameApp.Instance.GameData.CurLevelData.weatherData.DayType != day_night_type.Day;
        if (dark && burning.TryGetValue(picture, out var flame))
        {
            var glow = RM.GetInstance().LoadResource<ObjectTemplate>("Effect/1000/Prefabs/FlameGlow.prefab", 1)!;
            var around = glow.Instantiate(standing.Transform).Transform;
            around.LocalPosition = Vector3.UnitY * flame.Height / Scale;
            around.LocalScale = new Vector3(flame.Reach / Scale);
        }
        return standing;
    }

    static int Distance((int X, int Z) a, (int X, int Z) b) => Math.Max(Math.Abs(a.X - b.X), Math.Abs(a.Z - b.Z));

    static (int X, int Z) Square(Vector3 place) =>
        ((int)MathF.Floor(place.X / SquareSize), (int)MathF.Floor(place.Z / SquareSize));

    sealed class Lamp(Vector3 place, float reach) : ILightSource
    {
        static readonly Color glow = new(1, 0.79f, 0.54f);

        public bool IsDestroyed => false;

        public Vector3 Position => place;

        public float LightRange => reach;

        public LightSpot Light => new(glow, reach, Intensity: 0.75f);
    }
}
