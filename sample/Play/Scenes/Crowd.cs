using System.Numerics;
using Engine;
using Game;
using Tovrin;
using ValueType = Tovrin.ValueType;

namespace Play.Scenes;

/// <summary>Hundreds or thousands of units in the valley, most of them running on the spot.</summary>
public sealed class Crowd : LevelScene
{
    public int Columns { get; init; } = 20;

    public int Rows { get; init; } = 15;

    public float Gap { get; init; } = 1.3f;

    /// <summary>The number of units that hit their neighbours once a second.</summary>
    public int Fighters { get; set; }

    protected override string Map => "valley";

    static UnitManager Units => GameApp.Instance.UnitManager;

    /// <summary>The position that the camera follows.</summary>
    public Vector3 Center
    {
        get => Units.Self!.Skin!.Position;
        set => Units.Self!.Skin!.Position = value;
    }

    protected override void Furnish(WorldMapManager map)
    {
        // The player is in the middle.
        GameApp.Instance.GameData.Self.SelfUserId = Columns * (Rows / 2) + Columns / 2 + 1;
        var toCamera = Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(45));
        for (int i = 0; i < Columns * Rows; i++)
        {
            var position = new Vector3(i % Columns - Columns / 2, 0, i / Columns - Rows / 2) * Gap;
            string figure = FigureScene.Creatures[i * 5 % FigureScene.Creatures.Length];
            AddUnit(i + 1, figure, Vector3.Transform(position, toCamera), i % 8, i % 3 == 0 ? "idle_loop" : "run_loop");

            // Otherwise, all units would move in step.
            Units.UnitLst[i].Skin!.WexaAnimRender!.mFrameIdx = i * 7 % 60;
        }
    }

    protected override void Draw()
    {
        for (int i = 0; i < Fighters; i++)
        {
            // The fighters strike at different times within each second.
            double ownTime = Clock.GameTime + i / (double)Fighters;
            uint striker = (uint)(1 + i * Columns * Rows / Fighters);
            if (Math.Floor(ownTime) != Math.Floor(ownTime - Clock.FrameTime))
                Skirmish.Strike(striker, striker + 1, Skirmish.Stone, flight: 20, Skirmish.Hit);
        }
    }

    /// <summary>Adds a unit as if the server had sent it.</summary>
    /// <param name="direction">From 0 to 7, in steps of 45 degrees.</param>
    internal static void AddUnit(int number, string figure, Vector3 position, int direction, string animation)
    {
        var properties = new Server_Prop { ObjId = (uint)number };

        // The server sends positions in hundredths.
        (ValueType, float)[] values =
        [
            (ValueType.PropPosX, position.X * 100),
            (ValueType.PropPosZ, position.Z * 100),
            (ValueType.PropRotation, direction * 45),
            (ValueType.PropFaced, (int)FACEING_MODEL.FACING_MODEL_EIGHT),
            (ValueType.PropHealthCurrent, 100),
        ];
        foreach (var (type, value) in values)
            properties.PropertyInt.Add(new Property_Info_int { Type = type, Value = (int)value });
        var creature = new Common_Creature
        {
            UserId = number,
            UserObjId = (uint)number,
            Build = figure,
            Bank = figure,
            Animname = animation,
            AnimIsloop = true,
            Prop = properties,
        };
        GameApp.Instance.LevelManager!.CreateUnit(creature, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0);
    }
}
