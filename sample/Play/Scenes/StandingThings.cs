/*
 * Sorts the objects of a map into squares of 12 by 12 units, then keeps renderers just for the
 * squares around the player. The constructor reads the scenery into "all" and creates a lamp for
 * each light. Update compares the player's square with the last one and, after a change, fills
 * "shown" from "all" and destroys what is too far away. Turn gives a new camera angle to the shown
 * objects and stores it for those that Stand creates later. Lamps exist for the whole map from the
 * start, and get a renderer when their object is loaded.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Game;
using GKMap;
using Tovrin;

namespace Play.Scenes;

/// <summary>The objects on a map. Only those near the player are loaded.</summary>
sealed class StandingThings
{
    const float SquareSize = 12;

    /// <summary>The distance in squares at which objects are loaded. They are removed one square further away.</summary>
    const int Radius = 3;

    /// <summary>The ending of names for images with the light on. By day, the image without this ending is shown.</summary>
    const string LitSuffix = "-lit";

    /// <summary>In the game, players light campfires. Here, all of them burn.</summary>
    const string Fire = "campfire";
    const float FireLightRange = 8.5f;

    /// <summary>
    /// Static because the public Stand uses it too. Objects that are loaded after a turn of the
    /// camera get their angles from here.
    /// </summary>
    static Vector3 cameraAngles = new(40, 45, 0);

    readonly Dictionary<(int X, int Z), List<(string Picture, Vector3 Place)>> all = [];
    readonly Dictionary<(int X, int Z), List<JAnimRender>> shown = [];
    readonly List<(int X, int Z)> squaresToRemove = [];
    readonly List<Lamp> lamps = [];
    (int X, int Z)? playerSquare;

    /// <param name="scenery">The client's file with the objects, or an empty string.</param>
    public StandingThings(string scenery)
    {
        // Without a file, "all" stays empty, and Update has nothing to load.
        if (scenery.Length == 0)
            return;
        Add(scenery);

        // In the game, the servers send these objects.
        Add(scenery.Replace(".json", "_workable.json"));
    }

    public IReadOnlyList<ILightSource> Lamps => lamps;

    /// <summary>Creates a character or an object that faces the camera.</summary>
    public static JAnimRender Stand(string figure, string animation, Vector3 position)
    {
        var standing = new SceneObject(animation);
        standing.Transform.Position = position;
        standing.Transform.EulerAngles = cameraAngles;
        standing.Transform.LocalScale = new Vector3(FigureScene.Scale);
        var renderer = standing.Add<JAnimRender>();
        renderer.BLoadAsync = false;
        renderer.AddAssets(figure);
        renderer.SetBuild(figure);
        renderer.SetBank(figure);
        // The last argument is true for names such as "campfire-burning_loop", and false for those
        // without the ending "_loop".
        renderer.Play(animation, ActorFaceEnum.FACING_DOWN, animation.EndsWith("_loop"));
        CastShadow.AddTo(standing);
        return renderer;
    }

    public void Update(Vector3 player)
    {
        var square = Square(player);
        // The stored square is null before the first call, so that call always loads the
        // surroundings.
        if (square == playerSquare)
            return;
        playerSquare = square;
        foreach (var (candidate, things) in all)
        {
            if (Distance(candidate, square) <= Radius && !shown.ContainsKey(candidate))
                shown[candidate] = things.ConvertAll(Stand);
        }
        // A loaded square at distance 4 stays, but one that isn't loaded has to come within 3. A
        // player who steps back and forth over a border therefore doesn't reload the same objects
        // each time. The keys are collected first, so that "shown" isn't changed while it is
        // enumerated.
        squaresToRemove.AddRange(shown.Keys.Where(candidate => Distance(candidate, square) > Radius + 1));
        foreach (var far in squaresToRemove)
        {
            shown[far].ForEach(thing => thing.Object.Destroy());
            shown.Remove(far);
        }
        squaresToRemove.Clear();
    }

    public void Turn(Vector3 angles)
    {
        cameraAngles = angles;
        foreach (var thing in shown.Values.SelectMany(things => things))
            thing.Transform.EulerAngles = angles;
    }

    void Add(string file)
    {
        // The level's weather data must be there before the constructor runs, because the pictures
        // are chosen while the file is read.
        bool day = GameApp.Instance.GameData.CurLevelData.weatherData.DayType == day_night_type.Day;
        foreach (var (_, position, thing) in MapScenery.Read(file))
        {
            var square = Square(position);
            if (!all.TryGetValue(square, out var list))
                all[square] = list = [];
            string picture = thing.GetProperty("animname").GetString()!;
            bool isUnlit = day && picture.EndsWith(LitSuffix);
            // By day, "lantern-lit" becomes "lantern" and gives no light from its radius. A
            // "campfire" becomes "campfire-burning_loop" at any time of day.
            string shownPicture = isUnlit ? picture[..^LitSuffix.Length] : picture == Fire ? Fire + "-burning_loop" : picture;
            list.Add((shownPicture, position));
            if (picture == Fire)
                lamps.Add(new Lamp(position, FireLightRange));
            // The file has the radius in hundredths of a unit: 850 gives a range of 8.5.
            if (!isUnlit && thing.TryGetProperty("light_radius", out var radius))
                lamps.Add(new Lamp(position, radius.GetInt32() / 100f));
        }
    }

    JAnimRender Stand((string Picture, Vector3 Place) thing)
    {
        var standing = Stand("things", thing.Picture, thing.Place);
        // Comparing floats exactly works here, since the lamp and the object got the same position
        // in Add. When a square is loaded again, its lamp gets the new renderer.
        if (lamps.Find(lamp => lamp.Position == thing.Place) is { } lamp)
            lamp.Renderer = standing;
        return standing;
    }

    /// <summary>
    /// The larger of the two differences, so diagonal steps count as one: from (0, 0) to (3, -2) it
    /// is 3. With a radius of 3, up to 7 by 7 squares are loaded.
    /// </summary>
    static int Distance((int X, int Z) a, (int X, int Z) b) => Math.Max(Math.Abs(a.X - b.X), Math.Abs(a.Z - b.Z));

    /// <summary>
    /// Rounds down rather than towards zero. X = -3 is in square -1, where a plain cast would give
    /// 0 and make the squares around the origin twice as wide.
    /// </summary>
    static (int X, int Z) Square(Vector3 position) =>
        ((int)MathF.Floor(position.X / SquareSize), (int)MathF.Floor(position.Z / SquareSize));

    sealed class Lamp(Vector3 position, float range) : ILightSource
    {
        static readonly Color glow = new(1, 0.79f, 0.54f);

        public bool IsDestroyed => false;

        public Vector3 Position => position;

        public float LightRange => range;

        public LightSpot Light => new(glow, range, Intensity: 0.75f);

        public JAnimRender? Renderer { get; set; }
    }
}
