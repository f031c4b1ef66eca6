using System.Globalization;
using System.Numerics;
using Engine.Audio;
using Engine.Scenes;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>
/// Lets others sit on a unit, such as a bench. Who sits where is up to the server; only the local player gets up at once, when he
/// moves the stick or is to walk somewhere.
/// </summary>
public sealed class HomeInteractiveComponent : BaseComponent
{
    /// <summary>On how many buildings somebody sits, by the sound that is heard then: it is one for all of them.</summary>
    static readonly Dictionary<string, int> busy = [];

    /// <summary>Seats of those whose figures aren't there yet.</summary>
    readonly Dictionary<uint, int> placesOfUnits = [];

    Reshome_interactive_building building = new();
    SeatInfo[] seatInfo = [];
    uint buildingId;
    bool isHeard;

    /// <summary>The local player sits here.</summary>
    public bool selfSeat { get; private set; }

    static UnitManager Units => GameApp.Instance.UnitManager;

    /// <summary>Only if the server tells of its seats, and the tables of as many.</summary>
    public static void AddTo(UnitBase unit, Common_Creature creature)
    {
        if (unit.Data!.Prop.GetPropString(ValueType.PropSitPlayers, "").Length > 0
            && DBManager.Getinstance().GetReshome_interactive_buildingList().HomeInterActiveBuildDic
                .TryGetValue(creature.Prefab, out var row)
            && row.Symbols.Split(',').Length == row.Capacity)
            unit.Component!.GetOrAddComponent<HomeInteractiveComponent>().Init(row);
    }

    /// <summary>The first free seat, and where one stands before it, as seen from the middle of the building.</summary>
    public bool GetFreeSitPos(out int index, out Vector3 offset)
    {
        int free = Array.FindIndex(seatInfo, static seat => seat.objid == 0);
        (index, offset) = free < 0 ? (0, Vector3.Zero) : (free, seatInfo[free].offset);
        return free >= 0;
    }

    public bool CheckSitFree(int index) => index >= 0 && index < seatInfo.Length && seatInfo[index].objid == 0;

    public bool CheckFree() => Array.TrueForAll(seatInfo, static seat => seat.objid == 0);

    /// <summary>The local player gets up. His seat stays taken until the server has heard of it.</summary>
    public void OnRecvLeftStick(GEvent? e)
    {
        if (selfSeat && Units.Self is { Alive: true } player)
            RemoveChild(player);
    }

    public override void Destroy()
    {
        GameEvents.OnUnitBaseDestroy.Remove(OnUnitDestroy);
        GameEvents.LevelMsg_LeftStick.RemoveListener(OnRecvLeftStick);
        GameEvents.OnJAnimAssetsLoadComplete.Remove(OnJAnimAssetsLoadComplete);
        GameApp.Instance.RemoveOnePropChangeEvent(ValueType.PropSitPlayers, OnPropSitPlayersChanged, buildingId);
        LetHear(false);
        base.Destroy();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        placesOfUnits.Clear();
        (seatInfo, selfSeat) = ([], false);
    }

    void Init(Reshome_interactive_building row)
    {
        building = row;
        buildingId = UnitBase!.Data!.UserObjId;
        string[] offsets = row.Offsets.Split(';');
        seatInfo = [.. row.Symbols.Split(',').Select((symbol, i) => new SeatInfo(0, symbol, OffsetOf(offsets.ElementAtOrDefault(i))))];
        RefreshState();
        GameEvents.OnUnitBaseDestroy.Add(OnUnitDestroy);
        GameEvents.LevelMsg_LeftStick.AddListener(OnRecvLeftStick);
        GameEvents.OnJAnimAssetsLoadComplete.Add(OnJAnimAssetsLoadComplete);
        GameApp.Instance.AddOnePropChangeEventWithData(ValueType.PropSitPlayers, OnPropSitPlayersChanged, buildingId);
    }

    void OnPropSitPlayersChanged(GEvent e) => RefreshState();

    /// <summary>What the server doesn't mention stays as it is. First all get up, as somebody may only change his seat.</summary>
    void RefreshState()
    {
        string[] sitters = UnitBase!.Data!.Prop.GetPropString(ValueType.PropSitPlayers, "").Split(';');
        uint[] wanted = [.. seatInfo.Select((seat, i) => i < sitters.Length ? NumberOf(sitters[i]) : seat.objid)];
        for (int i = 0; i < seatInfo.Length; i++)
        {
            uint before = seatInfo[i].objid;
            if (before == wanted[i])
                continue;
            placesOfUnits.Remove(before);
            if (Units.GetUnitByObjId(before) is { Alive: true } left && left.Owner == UnitBase)
                RemoveChild(left);
        }
        for (int i = 0; i < seatInfo.Length; i++)
        {
            uint now = wanted[i];
            if (seatInfo[i].objid == now)
                continue;
            seatInfo[i].objid = now;
            if (now == 0)
                continue;
            if (Units.GetUnitByObjId(now) is { Alive: true, Skin.FirstLoadLock: false } comes)
                AttachChild(comes, seatInfo[i]);
            else
                placesOfUnits[now] = i;
        }
        UpdateBuildingAnim();

        static uint NumberOf(string text) =>
            uint.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out uint number) ? number : 0;
    }

    void AttachChild(UnitBase unit, SeatInfo seat)
    {
        var (data, skin) = (unit.Data!, unit.Skin!);
        (data.OwnerID, data.OwnerOffset, data.OwnerSymbols) = (buildingId, seat.offset, seat.symbol);
        skin.SetupOwner();
        skin.PrefabRootObj?.Transform.Reset();
        skin.FaceDirection = ActorFaceEnum.FACING_DOWN;
        skin.DisableTransformChange = true;
        selfSeat |= unit == Units.Self;
    }

    /// <summary>He stands on the ground before the building, not in it.</summary>
    void RemoveChild(UnitBase unit)
    {
        var (data, skin) = (unit.Data!, unit.Skin!);
        skin.DisableTransformChange = false;
        unit.StepDown();
        (data.OwnerOffset, data.OwnerSymbols) = (Vector3.Zero, "");
        var away = Camera.Main is { Transform.Forward: var forward } ? (forward with { Y = 0 }).Normalized() : Vector3.Zero;
        skin.Position = skin.Position with { Y = 0 } - away * UnitBase!.Data!.PhysicsRange;
        selfSeat &= unit != Units.Self;
    }

    void UpdateBuildingAnim()
    {
        bool free = CheckFree();
        LetHear(!free);
        string wanted = free ? building.BuildingAnimFree : building.BuildingAnimBuzy;
        if (wanted.Length > 0 && wanted != UnitBase!.Skin?.WexaAnimRender?.AnimName)
            UnitBase.ON_Server_AnimState_Play(new Server_AnimState_Play { Animname = wanted, Isloop = true });
    }

    /// <summary>Begins with the first building of those that sound so, and ends with the last.</summary>
    void LetHear(bool on)
    {
        string sound = building.Sfx;
        if (on == isHeard || sound.Length == 0)
            return;
        isHeard = on;
        int others = busy.GetValueOrDefault(sound);
        busy[sound] = others + (on ? 1 : -1);
        if (on && others == 0)
            SoundManager.Instance.PlaySfx(sound);
        else if (!on && others == 1)
            SoundManager.Instance.StopSfx(sound, StopMode.AllowFadeout);
    }

    void OnJAnimAssetsLoadComplete(uint id)
    {
        if (placesOfUnits.Remove(id, out int seat) && Units.GetUnitByObjId(id) is { Alive: true } unit)
            AttachChild(unit, seatInfo[seat]);
    }

    /// <summary>Nobody goes with the bench on which he sits.</summary>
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

    /// <summary>A number that can't be read is 0, and so is a place that hasn't three of them.</summary>
    static Vector3 OffsetOf(string? text)
    {
        return text?.Split(',') is [var x, var y, var z] ? new Vector3(Number(x), Number(y), Number(z)) : Vector3.Zero;

        static float Number(string text) =>
            float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : 0;
    }

    /// <param name="objid">Who sits there; 0: nobody.</param>
    /// <param name="symbol">Of the building's picture.</param>
    record struct SeatInfo(uint objid, string symbol, Vector3 offset);
}
