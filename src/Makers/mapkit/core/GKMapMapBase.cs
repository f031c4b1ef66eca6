using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>A map that makers work on and try out. Each kind of map derives from it.</summary>
public abstract class GKMapMapBase : Component
{
    /// <summary>How high above the ground the player is put.</summary>
    public const float PERSON_INIT_OFFSET = 3;

    public MapConfig mapConfig = new();
    public string dataName = "";

    /// <summary>For editors that keep presets with the map itself.</summary>
    public string[] presetData = [];

    /// <summary>The room that is shown; 0 on a map without rooms.</summary>
    public virtual int CurRoomId => 0;

    /// <summary>Whoever tries the map out.</summary>
    public SceneObject? Player { get; private set; }

    /// <summary>Where a map puts what it builds.</summary>
    public static Transform MapRoot => GKMapManager.Instance.MapObj.Transform;

    /// <summary>All that is saved of the map.</summary>
    public override string ToString()
    {
        SerializeData();
        return SavedObject.Write(this, indented: false);
    }

    /// <summary>Makes a new map by chance.</summary>
    public abstract void Generate();

    /// <returns>None when there is nothing to show.</returns>
    public abstract SceneObject? ShowMap();

    /// <summary>Brings the fields that are saved up to date.</summary>
    public abstract void SerializeData();

    /// <summary>Builds the map that the saved fields describe.</summary>
    public abstract void DeserializeData();

    /// <summary>Becomes what another map of its kind was when it was last saved.</summary>
    public virtual void SetValue(GKMapMapBase map_)
    {
        (mapConfig, dataName) = (map_.mapConfig, map_.dataName);
        DeserializeData();
        ShowMap();
    }

    public virtual void PrepareStart() { }

    /// <summary>Puts a new player on the map, and has the camera follow.</summary>
    public void ShowPlayer(Vector3 initPos)
    {
        var settings = GKMapManager.Instance.Settings;
        if (GK.LoadResource<ObjectTemplate>(settings.DefaultPlayerResource) is not { } template)
            return;
        if (Player != null)
        {
            GKMapManager.Instance.ResourceManager.resources.RemoveAll(one => one.go == Player);
            Player.Destroy();
        }
        Player = template.Instantiate();
        Player.Transform.Position = initPos;
        Player.Transform.LocalScale = settings.DefaultPlayerScale;
        GKMapResourceManager.GetResource<GKMapResourceBase>("player").go = Player;
        if (Camera.Main is not { } camera)
            return;
        var follower = camera.Object.GetOrAdd<FollowCam>();
        (follower.target, follower.offset) = (Player, settings.DefaultCamOffset);
        (camera.Orthographic, camera.OrthographicSize) = (true, settings.DefaultCamSize);
    }

    /// <summary>Begins to try it out.</summary>
    public void RuntimeStart()
    {
        PrepareStart();
        ShowMap();
        ShowPlayer(new Vector3(0, PERSON_INIT_OFFSET, 0));
    }
}

public sealed class MapConfig
{
    /// <summary>From scene units to those of the map.</summary>
    public float mapScale = 1;
}
