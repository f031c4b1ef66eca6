using System.Collections;
using System.Numerics;

namespace Game;

/// <summary>The level of the player's own land. While he builds there, he himself is out of the way.</summary>
[ForScripts]
public class HomeLevelManager() : LevelManager(new HomeWorldMap())
{
    internal const string Weather = "Effect/1000/Prefabs/WeatherPrefab_Home.prefab";

    protected override string WeatherPrefab => Weather;

    /// <summary>How the server had the player when he began to build.</summary>
    (int Lock, int Hide)? before;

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

    /// <summary>While the player builds, scripts hear which building he taps.</summary>
    public override void ClickWorldPos(Vector3 worldpos)
    {
        if (HomeCamera is { IsBuildModel: true } && BuildingAt(worldpos) is { } unit)
            GameEvents.ClickBuildModleBuilding.Raise(unit);
    }

    /// <summary>What the player has built and sees there; people, plants and stones are in nobody's way.</summary>
    public UnitBase? BuildingAt(Vector3 worldpos)
    {
        var tables = DBManager.Getinstance();
        var (pieces, levels) = (tables.GetReshomestructureList().Dic, tables.GetReshomestructurelevelList().Dic);
        return GameApp.Instance.UnitManager.FindTouched(
            worldpos, unit => pieces.ContainsKey(unit.Data!.Prefab) || levels.ContainsKey(unit.Data.Prefab));
    }

    /// <summary>Scripts begin and end building.</summary>
    public void EnterBuildModlde(GEvent e)
    {
        bool on = GameEvents.LevelMsg_OnHomeBuildModeChanged.DataOf(e);
        if (GameApp.Instance.UnitManager.Self is { Alive: true } player)
        {
            // The keys move the camera then.
            var properties = player.Data.Prop;
            if (on)
                before ??= (properties[ValueType.PropLock], properties[ValueType.PropHide]);
            var (locked, hidden) = on ? (1, 1) : before ?? (0, 0);

            // In the end he is as he was, unless the server holds him in another way by now.
            if (on || properties[ValueType.PropLock] == 1)
                properties[ValueType.PropLock] = locked;
            properties[ValueType.PropHide] = hidden;
            if (!on)
                before = null;
        }
        if (HomeCamera is { } camera)
            camera.IsBuildModel = on;
    }
}
