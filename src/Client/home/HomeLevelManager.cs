using System.Collections;
using System.Numerics;

namespace Game;

/// <summary>The level of the player's own home. In build mode, the player's unit is hidden and can't move.</summary>
[ForScripts]
public class HomeLevelManager() : LevelManager(new HomeWorldMap())
{
    internal const string Weather = "Effect/1000/Prefabs/WeatherPrefab_Home.prefab";

    protected override string WeatherPrefab => Weather;

    /// <summary>The player's properties from before build mode, which are restored afterwards. Null outside build mode.</summary>
    (int Lock, int Hide)? savedProperties;

    HomeAreaCamera? HomeCamera => CameraCtrl as HomeAreaCamera;

    public override IEnumerator OnLoadSceneAsync()
    {
        yield return base.OnLoadSceneAsync();
        GameEvents.LevelMsg_OnHomeEnterBuildMenu.AddListener(EnterBuildModlde);
        GameEvents.LevelMsg_OnHomeBuildModeChanged.AddListener(EnterBuildModlde);
    }

    public override CameraCtrl CreateCameraCtrl() =>
        new HomeAreaCamera((HomeWorldMap)WorldMap!, Data, GameApp.Instance.UnitManager!);

    public override void OnExitSceneAsync()
    {
        GameEvents.LevelMsg_OnHomeEnterBuildMenu.RemoveListener(EnterBuildModlde);
        GameEvents.LevelMsg_OnHomeBuildModeChanged.RemoveListener(EnterBuildModlde);
        base.OnExitSceneAsync();
    }

    /// <summary>In build mode, scripts are notified of clicks on buildings.</summary>
    public override void ClickWorldPos(Vector3 worldpos)
    {
        if (HomeCamera is { IsBuildModel: true } && BuildingAt(worldpos) is { } unit)
            GameEvents.ClickBuildModleBuilding.Raise(unit);
    }

    /// <summary>
    /// The building at a position, even in the dark. The edge of a farm plot belongs to it. Ignores what players can't build, such as
    /// plants.
    /// </summary>
    public UnitBase? BuildingAt(Vector3 worldpos)
    {
        var (tables, units) = (DBManager.Getinstance(), GameApp.Instance.UnitManager);
        var (structures, levels) = (tables.GetReshomestructureList().Dic, tables.GetReshomestructurelevelList().Dic);
        return units.GetSeen(worldpos, unit => IsBuilding(units.CarrierOf(unit))) is { } seen ? units.CarrierOf(seen) : null;

        bool IsBuilding(UnitBase unit) => structures.ContainsKey(unit.Data!.Prefab) || levels.ContainsKey(unit.Data.Prefab);
    }

    /// <summary>Called when build mode starts or ends. Scripts raise the events.</summary>
    public void EnterBuildModlde(GEvent e)
    {
        bool on = GameEvents.LevelMsg_OnHomeBuildModeChanged.DataOf(e);
        if (GameApp.Instance.UnitManager.Self is { Alive: true } player)
        {
            // In build mode, the player is locked, because the movement keys control the camera.
            var properties = player.Data.Prop;
            if (on)
                savedProperties ??= (properties[ValueType.PropLock], properties[ValueType.PropHide]);
            var (locked, hidden) = on ? (1, 1) : savedProperties ?? (0, 0);

            // Restore the previous values, unless the server has locked the player in another way meanwhile.
            if (on || properties[ValueType.PropLock] == 1)
                properties[ValueType.PropLock] = locked;
            properties[ValueType.PropHide] = hidden;
            if (!on)
                savedProperties = null;
        }
        if (HomeCamera is { } camera)
            camera.IsBuildModel = on;
    }
}
