using System.Collections;
using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>A room inside a house: a floor and walls hide the tile map, and nobody walks beyond them.</summary>
[ForScripts]
public class InteriorWorldMap : DefaultWorldMap
{
    /// <summary>It leads to a story.</summary>
    const int FirstTask = 14;
    const int FirstStory = 1401;

    readonly MeshDrawFloor meshFloor = new();
    readonly MeshDrawWall meshWall = new();
    SceneObject? objectFloor;
    SceneObject? objectWall;

    /// <summary>The story of the house was told; tasks are refreshed again and again.</summary>
    bool told;

    // What a camera must see: half the floor with some room around it, and the walls.
    public float Width => meshFloor.width + 1;

    public float Deepth => meshFloor.deepth + 1;

    public float Height => meshWall.height;

    public float DeepthWall => meshWall.deepthWall;

    public override IEnumerator Initial()
    {
        yield return base.Initial();
        meshWall.Initial(objectWall = Furnish("interior_wall"));
        meshFloor.Initial(objectFloor = Furnish("interior_floor"));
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
        if (told || !GameApp.Instance.TaskManager.IsTaskCompleted(FirstTask))
            return;
        told = true;
        GameApp.Instance.StoryManager.PushStoryEvent(FirstStory);
    }

    /// <inheritdoc cref="BeginnerWorldMap.OnStoryEnd"/>
    public void OnStoryEnd(GEvent e) { }

    /// <summary>The scene may have one of its own. It is drawn behind all that stands in the room.</summary>
    static SceneObject Furnish(string name)
    {
        var found = World.Find(name) ?? new SceneObject(name);
        found.GetOrAdd<SortingGroup>().SortingOrder = -1;
        return found;
    }
}
