using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Game;
using Tovrin;

namespace Play.Scenes;

/// <summary>The sample valley around the camp at dusk. The arrow keys walk through it, Page Up and Down turn the view.</summary>
public class Meadow : LevelScene
{
    protected override string Map => "valley";

    protected override day_night_type Hour => day_night_type.Dusk;

    protected override IUnitManager Furnish(WorldMapManager map) => new Stroll(map, Start);

    /// <summary>The player and all that stands around, without units of the game.</summary>
    sealed class Stroll : IUnitManager
    {
        const float Speed = 5;
        const float TurnStep = 45;

        readonly WorldMapManager map;
        readonly StandingThings things;
        readonly JAnimRender player;

        public Stroll(WorldMapManager map, Vector3 start)
        {
            this.map = map;
            things = new StandingThings(GameApp.Instance.GameData.CurLevelData.staticPrefabPath);
            player = StandingThings.Stand("player", "idle_loop", start);
            player.Object.Name = "player";
        }

        public bool PlayerIsThere => true;

        public bool PlayerIsComplete => true;

        public Vector3? PlayerPosition => player.Transform.Position;

        public IReadOnlyList<ILightSource> LightSources => things.Lamps;

        public void Update()
        {
            Walk();
            things.Update(player.Transform.Position);
        }

        public void LateUpdate() { }

        public void Face2Camera()
        {
            var angles = Camera.Main!.Transform.EulerAngles;
            player.Transform.EulerAngles = angles;
            things.Turn(angles);
        }

        void Walk()
        {
            var camera = GameApp.Instance.LevelManager!.CameraCtrl!;
            if (Keys.WentDown(Key.PageUp))
                camera.CameraTargetRotation -= TurnStep;
            if (Keys.WentDown(Key.PageDown))
                camera.CameraTargetRotation += TurnStep;
            var way = new Vector3(Held(Key.Right) - Held(Key.Left), 0, Held(Key.Up) - Held(Key.Down));
            string animation = way == Vector3.Zero ? "idle_loop" : "run_loop";
            if (player.AnimName + "_loop" != animation && player.AnimName != animation)
                player.Play(animation, player.PlayFace, isLoop: true);
            if (way == Vector3.Zero)
                return;
            player.UpdateFace((int)(way.X > 0 ? ActorFaceEnum.FACING_RIGHT
                : way.X < 0 ? ActorFaceEnum.FACING_LEFT
                : way.Z > 0 ? ActorFaceEnum.FACING_UP : ActorFaceEnum.FACING_DOWN));
            var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(camera.CurRotation));
            var next = player.Transform.Position + Vector3.Transform(Vector3.Normalize(way), turn) * Speed * Clock.FrameTime;
            if (map.GroundUnderFeetWalkable(next))
                player.Transform.Position = next;
        }

        static int Held(Key key) => Keys.IsHeld(key) ? 1 : 0;
    }
}
