using System.Collections;
using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>The floor and walls of a room inside a house. They hide the tile map, and nobody can walk beyond them.</summary>
[ForScripts]
public class InteriorWorldMap : DefaultWorldMap
{
    /// <summary>The task that starts the story of the house.</summary>
    const int FirstTask = 14;
    const int FirstStory = 1401;

    readonly MeshDrawFloor meshFloor = new();
    readonly MeshDrawWall meshWall = new();
    SceneObject? objectFloor;
    SceneObject? objectWall;

    /// <summary>Whether the story has started. It must start only once, but tasks are updated repeatedly.</summary>
    bool hasStoryStarted;

    // The area that the camera must show: half the width and depth of the floor, each with a margin, and the size of the walls.
    public float Width => meshFloor.width + 1;

    public float Deepth => meshFloor.deepth + 1;

    public float Height => meshWall.height;

    public float DeepthWall => meshWall.deepthWall;

    public override IEnumerator Initial()
    {
        yield return base.Initial();
        meshWall.Initial(objectWall = FindOrCreate("interior_wall"));
        meshFloor.Initial(objectFloor = FindOrCreate("interior_floor"));
        WorldMapManager.worldPainter!.mapRoot!.Active = false;
        GameEvents.TaskWnd_OnTaskRefreshed.AddListener(OnTaskRefresh);
        GameApp.Instance.AddEventListener(GameMessage.Story_Msg_End_Rsp, OnStoryEnd);
    }

    public override GROUND GetGroundUnderFeet(Vector3 worldPos) =>
        Math.Abs(worldPos.X) > meshFloor.width || Math.Abs(worldPos.Z) > meshFloor.deepth
            ? GROUND.IMPASSABLE
            : base.GetGroundUnderFeet(worldPos);

    public override void Destroy()
    {
        base.Destroy();
        GameEvents.TaskWnd_OnTaskRefreshed.RemoveListener(OnTaskRefresh);
        GameApp.Instance.RemoveEventListener(GameMessage.Story_Msg_End_Rsp, OnStoryEnd);
        if (objectFloor == null)
            return;
        objectFloor.DestroyNow();
        objectWall!.DestroyNow();
    }

    public void OnTaskRefresh(GEvent e)
    {
        if (hasStoryStarted || !GameApp.Instance.TaskManager.IsTaskCompleted(FirstTask))
            return;
        hasStoryStarted = true;
        GameApp.Instance.StoryManager.PushStoryEvent(FirstStory);
    }

    /// <inheritdoc cref="BeginnerWorldMap.OnStoryEnd"/>
    public void OnStoryEnd(GEvent e) { }

    /// <summary>Finds the object in the scene, or creates it. It is drawn behind everything else in the room.</summary>
    static SceneObject FindOrCreate(string name)
    {
        var found = World.Find(name) ?? new SceneObject(name);
        found.GetOrAdd<SortingGroup>().SortingOrder = -1;
        return found;
    }
}
