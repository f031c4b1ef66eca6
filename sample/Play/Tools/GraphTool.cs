/*
 * Runs a graph on a walking figure and lets the author change, save, back up and restore its pace.
 * Start builds a new figure and host for a graph and must have run before the buttons, Draw or
 * IsUnsaved use the host. The host's save and backup delegates and the copy of unsaved changes end
 * in Write, while restoring copies bytes from file to file. The graph's variableChanged flag tells
 * whether there is something to lose, and Draw derives animation and status line from the host in
 * each frame.
 */
using System.Numerics;
using System.Text;
using Engine;
using Engine.Scenes;
using Game;
using GKMap;
using Play.Scenes;
using ZERur;

namespace Play.Tools;

/// <summary>A figure that is controlled by a graph. Its speed can be changed and saved.</summary>
public sealed class GraphTool : MakerScene
{
    const string Graph = "Graphs/Round.json";
    const string BackupFolder = "Backups/";
    const string Pace = "pace";

    /// <summary>The index of the figure's own graph. Added graphs have higher indices.</summary>
    const int OwnGraph = 0;

    const float ViewSize = 9;

    ZERurBaseOverlord host = null!;
    JAnimRender figure = null!;
    Vector3 last;
    string status = "";

    protected override void Begin()
    {
        var camera = Camera.Main!;
        (camera.Orthographic, camera.OrthographicSize) = (true, ViewSize);
        camera.Transform.EulerAngles = new Vector3(40, 0, 0);
        camera.Transform.Position = -camera.Transform.Forward * 50;
        AddButton("Again", () =>
        {
            // Stored first, so that the new host starts with the current pace and not with the one
            // last stored.
            StoreVariables();
            Start(host.internalData);
        });
        AddButton("Slower", () => ChangePace(-1));
        AddButton("Faster", () => ChangePace(1));
        AddButton("Save", () => host.Save());
        AddButton("Back up", () => host.Backup());
        AddConfirmedButton("Restore", () =>
        {
            bool restored = host.Restore();
            status = restored ? "Restored from the backup" : "There is no backup";
            // The restore delegate replaces the file alone; the running graph changes when that
            // file is loaded again.
            if (restored)
                Start(ZERurExternalData.Load(Graph));
        });
        Start(ZERurExternalData.Load(Graph));
    }

    protected override bool IsUnsaved => host.internalData!.data is { variableChanged: true };

    protected override void Draw()
    {
        var position = host.Transform.Position;
        // Movement is the difference from the position in the previous frame. The face follows x
        // alone, so a figure that moves straight along z keeps the face it has.
        string animation = position == last ? "idle_loop" : "run_loop";
        var face = position.X < last.X ? ActorFaceEnum.FACING_LEFT : position.X > last.X ? ActorFaceEnum.FACING_RIGHT : figure.PlayFace;
        if (face != figure.PlayFace)
            figure.UpdateFace((int)face);
        if (figure.AnimName != animation)
            figure.Play(animation, face, isLoop: true);
        last = position;
        // A text being spoken takes the place of the pace and the last status, which show again
        // when no SayNode is current.
        var spokenNode = host.stateMachines.SelectMany(machine => machine.GetCurrentState()).OfType<SayNode>().FirstOrDefault();
        StatusLine = spokenNode?.text ?? $"Pace {host.GetVariableValue(Pace, OwnGraph)}. {status}";
    }

    /// <param name="graph">Null if its file can't be read. The author can still restore a backup.</param>
    void Start(ZERurExternalData? graph)
    {
        // There is no host yet on the first call, from Begin. Later calls remove the previous
        // figure together with its host.
        if (host != null)
            host.Object.DestroyNow();
        var walker = new SceneObject("Walker");
        walker.Transform.EulerAngles = Camera.Main!.Transform.EulerAngles;
        figure = FigureScene.Animate(walker, "villager", ActorFaceEnum.FACING_DOWN);
        host = walker.Add<ZERurBaseOverlord>();
        // A graph that couldn't be read still gets a host, because the Restore button works
        // through it.
        host.internalData = graph ?? new ZERurExternalData { name = Path.GetFileNameWithoutExtension(Graph) };
        host.assetDatabaseGetAssetPathDelegate = static _ => Graph;
        host.saveDelegate = _ =>
        {
            // Write leaves the flag as it was, so it is cleared here, after the graph's own file
            // was written. Backups and unsaved copies don't clear it.
            if (Write(Graph))
                host.internalData.data!.variableChanged = false;
        };
        host.backupDelegate = _ => Write(BackupPaths.backupPath);
        // Without a backup, Read gives null, so the result is false and the graph's file isn't
        // touched.
        host.restoreDelegate = _ => FileHelper.Read(BackupPaths.backupPath) is { } copy && FileHelper.Write(BackupPaths.resourcePath, copy);
        last = default;
    }

    /// <summary>
    /// Worked out anew at each use, so the paths belong to the current host even after Start has
    /// replaced it.
    /// </summary>
    BackupDataItem BackupPaths => new OverlordBackData(BackupFolder, host).internalData!;

    protected override bool SaveTo(string folder) => Write(folder + Graph);

    protected override bool LoadFrom(string folder)
    {
        if (ZERurExternalData.Load(folder + Graph) is not { } graph)
            return false;
        Start(graph);
        graph.data!.variableChanged = true; // the restored changes aren't saved yet
        return true;
    }

    /// <summary>Stores the variables, such as the speed, in the graph. The nodes stay as they are.</summary>
    void StoreVariables()
    {
        // Changes can't be saved while the scene is running.
        EditorState.IsPlaying = false;
        host.internalData!.data?.SaveVariable();
        EditorState.IsPlaying = true;
    }

    bool Write(string file)
    {
        // Leave damaged files as they are.
        if (host.internalData!.data is not { } graph)
            return false;
        StoreVariables();
        // The flag is false just while the text is made and then gets its value back, since
        // writing a backup or an unsaved copy doesn't make the graph saved.
        bool changed = graph.variableChanged;
        graph.variableChanged = false;
        string text = SavedObject.Write(graph);
        graph.variableChanged = changed;
        if (!FileHelper.Write(file, Encoding.UTF8.GetBytes(text)))
            return false;
        status = $"Saved as {file}";
        return true;
    }

    void ChangePace(float by)
    {
        // Does nothing unless the variable holds a float. The lower limit is 1: "Slower" turns 3
        // into 2, but leaves 1 at 1.
        if (host.GetVariableValue(Pace, OwnGraph) is float pace)
            host.SetVariableValue(Pace, Math.Max(1, pace + by), OwnGraph);
    }
}
