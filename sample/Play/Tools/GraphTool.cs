using System.Numerics;
using System.Text;
using Engine;
using Engine.Scenes;
using Game;
using GKMap;
using Play.Scenes;
using ZERur;

namespace Play.Tools;

/// <summary>Somebody whom a graph leads around, at a pace that can be changed meanwhile, and kept.</summary>
public sealed class GraphTool : MakerScene
{
    const string Graph = "Graphs/Round.json";
    const string Copies = "Backups/";
    const string Pace = "pace";
    const float ViewSize = 9;

    ZERurBaseOverlord host = null!;
    JAnimRender figure = null!;
    Vector3 last;
    string told = "";

    protected override void Begin()
    {
        var camera = Camera.Main!;
        (camera.Orthographic, camera.OrthographicSize) = (true, ViewSize);
        camera.Transform.EulerAngles = new Vector3(40, 0, 0);
        camera.Transform.Position = -camera.Transform.Forward * 50;
        AddButton("Again", Start);
        AddButton("Slower", () => ChangePace(-1));
        AddButton("Faster", () => ChangePace(1));
        AddButton("Save", () => host.Save());
        AddButton("Back up", () => host.Backup());
        AddButton("Restore", () =>
        {
            bool restored = host.Restore();
            told = restored ? "As it was backed up" : "There is no copy";
            if (restored)
                Start();
        });
        Start();
    }

    protected override void Draw()
    {
        var place = host.Transform.Position;
        string animation = place == last ? "idle_loop" : "run_loop";
        var face = place.X < last.X ? ActorFaceEnum.FACING_LEFT : place.X > last.X ? ActorFaceEnum.FACING_RIGHT : figure.PlayFace;
        if (face != figure.PlayFace)
            figure.UpdateFace((int)face);
        if (!animation.StartsWith(figure.AnimName))
            figure.Play(animation, face, isLoop: true);
        last = place;
        var said = host.stateMachines.SelectMany(machine => machine.GetCurrentState()).OfType<SayNode>().FirstOrDefault();
        Line = said?.text ?? $"Pace {host.GetVariableValue(Pace, 0)}. {told}";
    }

    void Start()
    {
        if (host != null)
            host.Object.DestroyNow();
        var walker = new SceneObject("Walker");
        walker.Transform.EulerAngles = Camera.Main!.Transform.EulerAngles;
        figure = FigureScene.Animate(walker, "villager", ActorFaceEnum.FACING_DOWN);
        host = walker.Add<ZERurBaseOverlord>();
        host.internalData = ZERurExternalData.Load(Graph) ?? new ZERurExternalData { name = Path.GetFileNameWithoutExtension(Graph) };
        host.assetDatabaseGetAssetPathDelegate = static _ => Graph;
        host.saveDelegate = _ => Keep(Graph);
        host.backupDelegate = _ => Keep(Files.backupPath);
        host.restoreDelegate = _ => FileHelper.Read(Files.backupPath) is { } copy && FileHelper.Write(Files.resourcePath, copy);
        last = default;
    }

    BackupDataItem Files => new OverlordBackData(Copies, host).internalData!;

    /// <summary>Nodes are as they were: here only the pace is changed.</summary>
    void Keep(string file)
    {
        // What can't be read stays as it is.
        if (host.internalData!.data is not { } graph)
            return;
        EditorState.IsPlaying = false;
        graph.SaveVariable();
        EditorState.IsPlaying = true;
        if (FileHelper.Write(file, Encoding.UTF8.GetBytes(SavedObject.Write(graph))))
            told = $"Saved as {file}";
    }

    void ChangePace(float by)
    {
        if (host.GetVariableValue(Pace, 0) is float pace)
            host.SetVariableValue(Pace, Math.Max(1, pace + by), 0);
    }
}
