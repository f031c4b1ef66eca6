/*
 * Puts a player, posed figures and the map's objects in a valley and lets the player walk there.
 * Furnish hands the map, the start and the figures to SimpleUnits.Begin, which fills the fields
 * that Update and Face2Camera work with. Update then moves the player by the held keys, and
 * Face2Camera turns everything with the camera. Subclasses get other scenes by overriding the
 * properties.
 */
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Game;
using Tovrin;

namespace Play.Scenes;

/// <summary>
/// The sample valley around the camp at dusk. The arrow keys move the player; Page Up and Page Down turn the camera.
/// </summary>
public class Meadow : LevelScene
{
    protected override string Map => "valley";

    protected override day_night_type TimeOfDay => day_night_type.Dusk;

    /// <summary>The other figures, with their positions and directions.</summary>
    protected virtual (string Figure, Vector3 Place, ActorFaceEnum Face)[] OtherFigures { get; } =
    [
        ("villager", new(-2.3f, 0, 1), ActorFaceEnum.FACING_DOWN),
        ("player_braid_dungarees", new(2.1f, 0, -0.4f), ActorFaceEnum.FACING_LEFT),
        ("mossback", new(9.6f, 0, -3.5f), ActorFaceEnum.FACING_LEFT),
        ("dockhare", new(2.3f, 0, -5.6f), ActorFaceEnum.FACING_RIGHT),
        ("dockhare", new(3.8f, 0, -6.1f), ActorFaceEnum.FACING_DOWN),
        ("barleytail", new(-4.1f, 0, 0.4f), ActorFaceEnum.FACING_LEFT),
        ("gloombell", new(8.8f, 0, 3.8f), ActorFaceEnum.FACING_DOWN),
    ];

    /// <summary>
    /// The cast in Furnish relies on this type, so a subclass that returns another one must also
    /// replace Furnish without calling the base.
    /// </summary>
    protected override UnitManager NewUnits() => new SimpleUnits();

    protected override void Furnish(WorldMapManager map) =>
        ((SimpleUnits)GameApp.Instance.UnitManager).Begin(map, Start, OtherFigures);

    /// <summary>The player, a few figures and the objects on the map. None of them is a unit of the game.</summary>
    sealed class SimpleUnits : UnitManager
    {
        const float Speed = 5;

        readonly List<JAnimRender> standingFigures = [];
        WorldMapManager map = null!;
        StandingThings things = null!;
        JAnimRender? player;

        public override bool HasPlayer => player != null;

        public override bool PlayerIsComplete => player != null;

        public override Vector3? PlayerPosition => player?.Transform.Position;

        /// <summary>
        /// The player is null until Begin has run, and Begin sets it after the things, so a player
        /// means that the lamps can be read.
        /// </summary>
        public override IReadOnlyList<ILightSource> LightSources => player == null ? [] : things.Lamps;

        public void Begin(WorldMapManager map, Vector3 start, (string Figure, Vector3 Place, ActorFaceEnum Face)[] others)
        {
            this.map = map;
            things = new StandingThings(GameApp.Instance.GameData.CurLevelData.staticPrefabPath);
            player = StandingThings.Stand("player", "idle_loop", start);
            player.Object.Name = "player";
            foreach (var (figure, position, face) in others)
                standingFigures.Add(Join(figure, position, face));
        }

        public override void Update()
        {
            // Walking comes first, so that the things get the player's position of this frame.
            Walk(player!);
            things.Update(player!.Transform.Position);
        }

        public override void Face2Camera()
        {
            if (player == null)
                return;
            var angles = Camera.Main!.Transform.EulerAngles;
            player.Transform.EulerAngles = angles;
            foreach (var figure in standingFigures)
                figure.Transform.EulerAngles = angles;
            things.Turn(angles);
        }

        /// <param name="figure">The figure's name and its clothes, separated by "_".</param>
        JAnimRender Join(string figure, Vector3 position, ActorFaceEnum face)
        {
            // "player_braid_dungarees" becomes the figure "player" with the builds "player_braid"
            // and "player_dungarees". "villager" has no further parts, so it keeps its own clothes
            // and hair.
            string[] names = figure.Split('_');
            var standing = StandingThings.Stand(names[0], "idle_loop", position);
            foreach (string worn in names[1..])
                standing.AddOverrideBuild($"{names[0]}_{worn}");
            if (names.Length > 1)
                standing.OverrideSymbolsColor("hair", FigureScene.HairColor("#8a5636"));
            standing.UpdateFace((int)face);
            // The figure joins the list only after this method, so the count is 0 for the first
            // one and the frames are 0, 13, 26 and so on.
            standing.mFrameIdx = 13 * standingFigures.Count; // otherwise, all figures would move at the same time
            return standing;
        }

        void Walk(JAnimRender player)
        {
            var camera = GameApp.Instance.LevelManager!.CameraCtrl!;
            // Opposite keys cancel each other out: left and right together give 0.
            var offset = new Vector3(Held(Key.Right) - Held(Key.Left), 0, Held(Key.Up) - Held(Key.Down));
            string animation = offset == Vector3.Zero ? "idle_loop" : "run_loop";
            if (player.AnimName != animation)
                player.Play(animation, player.PlayFace, isLoop: true);
            // Normalizing a zero vector would give NaN and spoil the position.
            if (offset == Vector3.Zero)
                return;
            // Sideways wins over up and down, so a diagonal walk shows the figure from the side.
            player.UpdateFace((int)(offset.X > 0 ? ActorFaceEnum.FACING_RIGHT
                : offset.X < 0 ? ActorFaceEnum.FACING_LEFT
                : offset.Z > 0 ? ActorFaceEnum.FACING_UP : ActorFaceEnum.FACING_DOWN));
            // The direction turns with the camera, so that the keys keep their meaning on the
            // screen.
            var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(camera.CurRotation));
            var next = player.Transform.Position + Vector3.Transform(Vector3.Normalize(offset), turn) * Speed * Clock.FrameTime;
            // A blocked step is dropped whole, so the player doesn't slide along an edge.
            if (map.GroundUnderFeetWalkable(next))
                player.Transform.Position = next;
        }

        static int Held(Key key) => Keys.IsHeld(key) ? 1 : 0;
    }
}
