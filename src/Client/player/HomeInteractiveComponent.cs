using System.Globalization;
using System.Numerics;
using Engine.Audio;
using Engine.Scenes;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>
/// Lets characters sit on a unit, such as a bench. The server assigns and frees the seats. Only the local player gets up at once when
/// they move, without waiting for the server.
/// </summary>
public sealed class HomeInteractiveComponent : BaseComponent
{
    /// <summary>For each sound, the number of occupied buildings that have it. The sound plays once for all of them.</summary>
    static readonly Dictionary<string, int> occupiedBuildings = [];

    Reshome_interactive_building building = new();
    SeatInfo[] seatInfo = [];
    uint buildingId;
    bool isSoundOn;

    /// <summary>The local player sits here.</summary>
    public bool selfSeat { get; private set; }

    static UnitManager Units => GameApp.Instance.UnitManager;

    /// <summary>Lets characters sit on the unit if the server sends its seats, and the tables define all of them.</summary>
    public static void AddTo(UnitBase unit, Common_Creature creature)
    {
        if (unit.Data!.Prop.GetPropString(ValueType.PropSitPlayers, "").Length > 0
            && DBManager.Getinstance().GetReshome_interactive_buildingList().HomeInterActiveBuildDic
                .TryGetValue(creature.Prefab, out var row)
            && row.Symbols.Split(',').Length == row.Capacity)
            unit.Component!.GetOrAddComponent<HomeInteractiveComponent>().Init(row);
    }

    /// <summary>Finds the first free seat, and the position in front of it, relative to the building.</summary>
    public bool GetFreeSitPos(out int index, out Vector3 offset)
    {
        int free = Array.FindIndex(seatInfo, static seat => seat.objid == 0);
        (index, offset) = free < 0 ? (0, Vector3.Zero) : (free, seatInfo[free].offset);
        return free >= 0;
    }

    public bool CheckSitFree(int index) => index >= 0 && index < seatInfo.Length && seatInfo[index].objid == 0;

    public bool CheckFree() => Array.TrueForAll(seatInfo, static seat => seat.objid == 0);

    /// <summary>
    /// The local player gets up, but not because they release a key that they have held on the way here. Their seat stays taken until the
    /// server frees it.
    /// </summary>
    public void OnRecvLeftStick(GEvent? e)
    {
        bool isReleased = e?.Data is Vector3 stick && stick == Vector3.Zero;
        if (isReleased || !selfSeat || Units.Self is not { Alive: true } player)
            return;
        RemoveChild(player);
        bool isWalking = e != null;
        if (!isWalking)
            StandStill(player);
    }

    public override void Destroy()
    {
        GameEvents.OnUnitBaseDestroy.Remove(OnUnitDestroy);
        GameEvents.LevelMsg_LeftStick.RemoveListener(OnRecvLeftStick);
        GameEvents.OnJAnimAssetsLoadComplete.Remove(OnJAnimAssetsLoadComplete);
        GameApp.Instance.RemoveOnePropChangeEvent(ValueType.PropSitPlayers, OnPropSitPlayersChanged, buildingId);
        SetSound(on: false);
        base.Destroy();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        (seatInfo, selfSeat) = ([], false);
    }

    void Init(Reshome_interactive_building row)
    {
        building = row;
        buildingId = UnitBase!.Data!.UserObjId;
        string[] offsets = row.Offsets.Split(';');
        seatInfo = [.. row.Symbols.Split(',').Select((symbol, i) => new SeatInfo(0, symbol, ParseOffset(offsets.ElementAtOrDefault(i))))];
        RefreshState();
        GameEvents.OnUnitBaseDestroy.Add(OnUnitDestroy);
        GameEvents.LevelMsg_LeftStick.AddListener(OnRecvLeftStick);
        GameEvents.OnJAnimAssetsLoadComplete.Add(OnJAnimAssetsLoadComplete);
        GameApp.Instance.AddOnePropChangeEventWithData(ValueType.PropSitPlayers, OnPropSitPlayersChanged, buildingId);
    }

    void OnPropSitPlayersChanged(GEvent e) => RefreshState();

    /// <summary>Seats that the server doesn't mention stay as they are.</summary>
    void RefreshState()
    {
        string[] sitters = UnitBase!.Data!.Prop.GetPropString(ValueType.PropSitPlayers, "").Split(';');
        uint[] newSitters = [.. seatInfo.Select((seat, i) => i < sitters.Length ? ParseId(sitters[i]) : seat.objid)];

        // All characters get up before any sits down, because a character may have changed seats.
        for (int i = 0; i < seatInfo.Length; i++)
        {
            uint before = seatInfo[i].objid;
            if (before == newSitters[i])
                continue;
            if (Units.GetUnitByObjId(before) is not { Alive: true } sitter || sitter.Owner != UnitBase)
                continue;
            RemoveChild(sitter);
            if (!newSitters.Contains(before))
                StandStill(sitter);
        }
        for (int i = 0; i < seatInfo.Length; i++)
        {
            uint now = newSitters[i];
            if (seatInfo[i].objid == now)
                continue;
            seatInfo[i].objid = now;
            if (Units.GetUnitByObjId(now) is { Alive: true, Skin.FirstLoadLock: false } newcomer)
                AttachChild(newcomer, seatInfo[i]);
        }
        UpdateBuildingAnim();

        static uint ParseId(string text) =>
            uint.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out uint number) ? number : 0;
    }

    void AttachChild(UnitBase unit, SeatInfo seat)
    {
        var (data, skin) = (unit.Data!, unit.Skin!);
        (data.OwnerID, data.OwnerOffset, data.OwnerSymbols) = (buildingId, seat.offset, seat.symbol);
        skin.SetupOwner();
        skin.PrefabRootObj?.Transform.Reset();
        unit.FaceSkin2Camera(); // They still look this way when they get up.
        skin.FaceDirection = ActorFaceEnum.FACING_DOWN;
        skin.DisableTransformChange = true;
        selfSeat |= unit == Units.Self;
    }

    /// <summary>Lets the unit get up, and puts it on the ground in front of the building.</summary>
    void RemoveChild(UnitBase unit)
    {
        var (data, skin) = (unit.Data!, unit.Skin!);
        skin.DisableTransformChange = false;
        unit.LeaveOwner();
        (data.OwnerOffset, data.OwnerSymbols) = (Vector3.Zero, "");
        var away = Camera.Main is { Transform.Forward: var forward } ? (forward with { Y = 0 }).Normalized() : Vector3.Zero;

        // The higher a seat is drawn, the further behind the building's position it is.
        float behind = Vector3.Dot(skin.Position - UnitBase!.Skin!.Position, away);
        skin.Position = skin.Position with { Y = 0 } - away * (behind + UnitBase.Data!.PhysicsRange);
        selfSeat &= unit != Units.Self;
    }

    /// <summary>Ends the animation of sitting or sleeping, unless the unit already runs or does something else.</summary>
    static void StandStill(UnitBase unit)
    {
        bool isRunning = unit.Component?.GetComponent<NetPathfindingCompoment>()?.IsRunning == true;
        if (!isRunning && unit.Skin?.WexaAnimRender is { PlayLoop: true })
            unit.DoIdleAction();
    }

    void UpdateBuildingAnim()
    {
        bool free = CheckFree();
        SetSound(!free);
        string animation = free ? building.BuildingAnimFree : building.BuildingAnimBuzy;
        if (animation.Length > 0 && animation != UnitBase!.Skin?.WexaAnimRender?.AnimName)
            UnitBase.ON_Server_AnimState_Play(new Server_AnimState_Play { Animname = animation, Isloop = true });
    }

    /// <summary>Starts the sound with the first occupied building, and stops it with the last.</summary>
    void SetSound(bool on)
    {
        string sound = building.Sfx;
        if (on == isSoundOn || sound.Length == 0)
            return;
        isSoundOn = on;
        int before = occupiedBuildings.GetValueOrDefault(sound);
        occupiedBuildings[sound] = before + (on ? 1 : -1);
        if (on && before == 0)
            SoundManager.Instance.PlaySfx(sound);
        else if (!on && before == 1)
            SoundManager.Instance.StopSfx(sound, StopMode.AllowFadeout);
    }

    /// <summary>A character may come into view after they have sat down.</summary>
    void OnJAnimAssetsLoadComplete(uint id)
    {
        int seat = Array.FindIndex(seatInfo, seat => seat.objid == id);
        if (seat >= 0 && Units.GetUnitByObjId(id) is { Alive: true } unit)
            AttachChild(unit, seatInfo[seat]);
    }

    /// <summary>Lets the characters get up when the building is destroyed. Otherwise, they would disappear with it.</summary>
    void OnUnitDestroy(uint id)
    {
        if (id != buildingId)
            return;
        foreach (var seat in seatInfo)
        {
            if (Units.GetUnitByObjId(seat.objid) is { Alive: true } unit && unit.Owner == UnitBase)
                RemoveChild(unit);
        }
    }

    /// <summary>Invalid numbers count as 0, and so do positions without three numbers.</summary>
    static Vector3 ParseOffset(string? text)
    {
        return text?.Split(',') is [var x, var y, var z] ? new Vector3(Number(x), Number(y), Number(z)) : Vector3.Zero;

        static float Number(string text) =>
            float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : 0;
    }

    /// <param name="objid">The sitting unit; 0 if the seat is free.</param>
    /// <param name="symbol">The symbol of the building's animation at which the unit sits.</param>
    record struct SeatInfo(uint objid, string symbol, Vector3 offset);
}
