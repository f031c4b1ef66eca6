using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>The base of all maps that authors edit and test.</summary>
public abstract class GKMapMapBase : Component
{
    /// <summary>The height from which the player drops to the ground.</summary>
    public const float PERSON_INIT_OFFSET = 3;

    public MapConfig mapConfig = new();
    public string dataName = "";

    /// <summary>For editors that save presets with the map.</summary>
    public string[] presetData = [];

    /// <summary>The id of the visible room, or 0 on maps without rooms.</summary>
    public virtual int CurRoomId => 0;

    /// <summary>The player's object during a test run.</summary>
    public SceneObject? Player { get; private set; }

    /// <summary>The parent of everything that maps create.</summary>
    public static Transform MapRoot => GKMapManager.Instance.MapObj.Transform;

    /// <summary>Returns all saved fields as JSON.</summary>
    public override string ToString()
    {
        SerializeData();
        return SavedObject.Write(this, indented: false);
    }

    /// <summary>Generates a new random map.</summary>
    public abstract void Generate();

    /// <returns>Null if there is nothing to show.</returns>
    public abstract SceneObject? ShowMap();

    /// <summary>Updates the saved fields.</summary>
    public abstract void SerializeData();

    /// <summary>Creates the map from the saved fields.</summary>
    public abstract void DeserializeData();

    /// <summary>Copies the saved state of another map of the same class.</summary>
    public virtual void SetValue(GKMapMapBase map_)
    {
        (mapConfig, dataName) = (map_.mapConfig, map_.dataName);
        DeserializeData();
        ShowMap();
    }

    public virtual void PrepareStart() { }

    /// <summary>Creates a new player on the map, and lets the camera follow.</summary>
    public void ShowPlayer(Vector3 initPos)
    {
        var settings = GKMapManager.Instance.Settings;
        if (GK.LoadResource<ObjectTemplate>(settings.DefaultPlayerResource) is not { } template)
            return;
        if (Player != null)
        {
            GKMapManager.Instance.ResourceManager.resources.RemoveAll(resource => resource.go == Player);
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

    /// <summary>Starts a test run.</summary>
    public void RuntimeStart()
    {
        PrepareStart();
        ShowMap();
        ShowPlayer(new Vector3(0, PERSON_INIT_OFFSET, 0));
    }
}

public sealed class MapConfig
{
    /// <summary>The number of map units in a scene unit.</summary>
    public float mapScale = 1;
}
