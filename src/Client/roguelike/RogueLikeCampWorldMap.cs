using System.Collections;
using System.Numerics;
using Engine.Assets;
using Engine.Scenes;
using Tovrin;

namespace Game;

/// <summary>The camp, which is always the same room. At its door, the player can choose where to go next.</summary>
[ForScripts]
public class RogueLikeCampWorldMap : DefaultWorldMap
{
    const string CampRoom = "RoguelikeRoomData/1000/RoomPrefab/7.prefab";
    const string Portal = "portal03";

    /// <summary>Half the side of the square at the exit.</summary>
    const float DoorReach = 2;

    SceneObject? campObj;

    /// <summary>Replaces the door, once the team has chosen a floor.</summary>
    UnitBase? portal;

    bool isInDoor;

    public float Width => 28;

    public float Height => 20;

    public Vector3 RoomOffset => RogueLikeWorldMap.OffsetOf(Width, Height);

    /// <summary>Whether the player stands at the door. Raises an event on arrival.</summary>
    public bool IsInDoor
    {
        get => isInDoor;
        private set
        {
            if (isInDoor == value)
                return;
            isInDoor = value;
            if (value)
                GameEvents.Roguelike_GoNextLevel.Raise();
        }
    }

    public override IEnumerator Initial()
    {
        yield return base.Initial();
        campObj = RM.GetInstance().LoadResource<ObjectTemplate>(CampRoom)?.Instantiate() ?? new SceneObject(CampRoom);
        campObj.Persistent = true;
        GroundInit();
        GNetUtil.SendNetMessage(new Client_Roguelike_Info_Req(), GGameTcpConnect.Name);
        GameEvents.UnitBaseCreated.Add(OnUnitBaseCreated);
    }

    public override void Update()
    {
        base.Update();
        if (campObj != null && portal == null && GameApp.Instance.UnitManager.PlayerPosition is { } player)
            IsInDoor = IsAtExit(player);
    }

    public override void Destroy()
    {
        base.Destroy();
        campObj?.DestroyNow();
        GameEvents.UnitBaseCreated.Remove(OnUnitBaseCreated);
    }

    public override bool IsAtExit(Vector3 position)
    {
        var offset = position - (portal?.Skin?.Position ?? RoomOffset + new Vector3(0, 0, Height / 2));
        return Math.Abs(offset.X) <= DoorReach && Math.Abs(offset.Z) <= DoorReach;
    }

    void GroundInit()
    {
        campObj!.Transform.LocalPosition = RoomOffset - new Vector3(0, 0.2f, 0);
        campObj.Transform.LocalScale = new Vector3((Width + RogueLikeWorldMap.ROOMEXPANDVALUE) / Width);
        WorldMapManager.worldPainter!.mapRoot!.Active = false;
    }

    /// <summary>Closes the door when a portal appears.</summary>
    void OnUnitBaseCreated(uint objId)
    {
        if (GameApp.Instance.UnitManager.GetUnitByObjId(objId) is not { Data.Prefab: Portal } unit)
            return;
        portal = unit;
        var door = campObj!.Transform.FindTree("door_inout_up");
        door?.FindTree("root")?.Object.Get<AnimationController>()?.SetTrigger("Close");
        if (door?.FindTree("1090_white") is { } light)
            light.Object.Active = false;
        GameEvents.UnitBaseCreated.Remove(OnUnitBaseCreated);
    }
}
