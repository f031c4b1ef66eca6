using System.Numerics;
using Engine.Scenes;
using Game;

namespace Play.Scenes;

/// <summary>Three hundred figures in the valley at once, most of them running.</summary>
public sealed class Crowd : LevelScene
{
    protected override string Map => "valley";

    /// <summary>What the camera follows.</summary>
    public Vector3 Center { get; set; }

    protected override IUnitManager Furnish(WorldMapManager map) => new Figures(this);

    sealed class Figures : IUnitManager
    {
        const int Columns = 20;
        const int Rows = 15;
        const float Gap = 1.3f;

        readonly Crowd scene;
        readonly List<JAnimRender> all = [];

        public Figures(Crowd scene)
        {
            this.scene = scene;
            var toCamera = Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(45));
            for (int i = 0; i < Columns * Rows; i++)
            {
                var place = new Vector3(i % Columns - Columns / 2, 0, i / Columns - Rows / 2) * Gap;
                string animation = i % 3 == 0 ? "idle_loop" : "run_loop";
                string figure = FigureScene.Creatures[i * 5 % FigureScene.Creatures.Length];
                all.Add(StandingThings.Stand(figure, animation, Vector3.Transform(place, toCamera)));
                all[i].UpdateFace(i % 8);
                all[i].mFrameIdx = i * 7 % 60;
            }
        }

        public bool PlayerIsThere => true;

        public bool PlayerIsComplete => true;

        public Vector3? PlayerPosition => scene.Center;

        public void Update() => JAnimRender.isSelfPosUpdate = false;

        public void LateUpdate() { }

        public void Face2Camera()
        {
            foreach (var figure in all)
                figure.Transform.EulerAngles = Camera.Main!.Transform.EulerAngles;
        }
    }
}
