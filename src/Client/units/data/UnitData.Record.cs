/*
 * Copies a server record into the unit's fields and fills gaps from the defaults of its prefab.
 * SetCommonCreature runs the steps in an order that matters: the prefab name finds the defaults,
 * these complete the bank, and the bank gives the resource path. The integer and string properties
 * go into Prop first, and ReadProperties then derives fields from them. Buffs are not part of this
 * and need a separate call of InitBuffData.
 */
using System.Numerics;
using PallixResource;
using Tovrin;

namespace Game;

public sealed partial class UnitData
{
    internal const string NoBank = "none";

    /// <summary>Applies a record of the server. The prefab's defaults replace missing names, builds and animations.</summary>
    /// <param name="bSendPropChangeMsg">Report the properties at once, instead of when the unit is complete.</param>
    public void SetCommonCreature(Common_Creature data, bool bSendPropChangeMsg)
    {
        Prefab = data.Prefab;
        var defaults = DBManager.Getinstance().GetResanimAsset_defaultList().LocalAnimAsset.GetValueOrDefault(Prefab);
        // This can also write a default animation into the record itself, so code that reads the
        // record later sees it too.
        SetAppearance(data, defaults?.RawData);
        UserId = data.UserId;
        Type = (UnitType)data.Type;
        NewType = (NewUnitType)data.Type;
        UserObjId = data.UserObjId;
        ANIM_ORIENTATION = (uint)data.Orientation;
        int template = DBManager.Getinstance().GetResprefab2templateList().GetTemplateId(Prefab);
        // A template id of 0 means that none was found, and TemplateId keeps its value.
        if (template != 0)
            TemplateId = (uint)template;
        SceneTemplateId = data.SceneTemplateId;
        CanClick = data.Noclick == 0;
        SetCommonCreatureSlicePhysics(data, bSendPropChangeMsg);
        SetCommonCreatureSliceTask(data, bSendPropChangeMsg);
        SetCommonCreatureSliceActions(data, bSendPropChangeMsg);
        // A record without a tech tree leaves the present one alone. Otherwise the old content is
        // cleared, because merging alone would keep it.
        if (data.Tech != null)
        {
            TechTree.Clear();
            TechTree.MergeFrom(data.Tech);
            HasTechTree = true;
        }
        ResPrefabPath = GetBuildName(Bank);
        SetRelyData(data.PrevObj, data.NextObjList);
        Prop.SetData(data.Prop, bSendPropChangeMsg);
        ReadProperties();
        SetAssets(data, defaults);
        IsVisitor = data.Isvisitor;
        SetOwner(data);
        InitSummonData(data);
    }

    public void SetCommonCreatureSlicePhysics(Common_Creature data, bool bSendPropChangeMsg)
    {
        // The ranges arrive in hundredths: 150 becomes 1.5.
        PhysicsRange = data.PhysicsRange / 100f;
        SelectRange = data.SelectRange / 100f;
        collidersType = data.CollidesType;
        collidersMask = data.CollidesMask;
    }

    public void SetCommonCreatureSliceTask(Common_Creature data, bool bSendPropChangeMsg) => NpcConfigId = data.NpcConfigid;

    public void SetCommonCreatureSliceActions(Common_Creature data, bool bSendPropChangeMsg) => SetActions(data.Actions);

    /// <summary>The units that this one depends on, and those that depend on it.</summary>
    public void SetRelyData(uint prev, IList<uint> next)
    {
        PrevObjId = prev;
        NextObjIdList.Clear();
        foreach (uint id in next)
            NextObjIdList.Add(id);
    }

    public void InitSummonData(Common_Creature data)
    {
        // Without summon info only the flag changes, so check IsSummon before using the master's
        // id or name.
        IsSummon = data.Summoninfo != null;
        if (data.Summoninfo == null)
            return;
        SummonFatherUserID = data.Summoninfo.Masterid;
        SummonFatherName = data.Summoninfo.Mastername;
    }

    /// <summary>
    /// Call this after SetCommonCreature and once UnitManager can find the unit: StartEffect looks
    /// it up by UserObjId and takes its height from the prefab or SelectRange. Otherwise the
    /// effects are missing, though the UI events are still raised.
    /// </summary>
    public void InitBuffData(Common_Creature data) => Prop.InitBuffData(data);

    /// <summary>Values in the record take precedence over the prefab's defaults.</summary>
    void SetAppearance(Common_Creature data, ResanimAsset_default? defaults)
    {
        Name = FirstOf(data.Name, defaults?.Name);
        Build = FirstOf(data.Animupdate?.Build, data.Build, defaults?.Build);
        Bank = FirstOf(data.Animupdate?.Bank, data.Bank, defaults?.Bank);
        if (defaults == null)
            return;
        RawBuild = defaults.Build;
        RawBank = defaults.Bank;
        // A record that brings its own animation or playlist keeps it.
        if (data.Animname.Length > 0 || data.Animupdate is { Playlist.Count: > 0 })
            return;
        data.Animname = defaults.DefaultAnim;

        // Animations such as "opened" end in a lasting state, so they don't repeat.
        data.AnimIsloop = !defaults.DefaultAnim.EndsWith("ed", StringComparison.Ordinal);
    }

    void ReadProperties()
    {
        // Properties that the server never sent read as 0 here, which makes FACEING the two-way
        // model.
        FACEING = (FACEING_MODEL)Prop[ValueType.PropFaced];
        Prop.Speed = Prop[ValueType.PropSpeed] * 0.01f;
        FightCamp = Prop[ValueType.PropFightCamp];
        InvisableCamp = Prop[ValueType.PropInvisableCamp];
        ColorCamp = Prop[ValueType.PropColorCamp];
        CreatureCompomentsDetail = Prop[ValueType.PropCompFlag];
        // An empty state name keeps the previous state.
        string state = Prop.GetPropString(ValueType.PropStatename, "");
        if (state.Length > 0)
            SetPrefabState(state);
        BodyState = Prop[ValueType.PropBodyState];
        FightState = Prop[ValueType.PropFightState] == 1;
        MoistureStatus = Prop[ValueType.PropMoistureIswet];
        GhostFlag = Prop[ValueType.PropGhostFlag];
        AnimScaleX = ScaleOf(ValueType.PropScaleX);
        AnimScaleY = ScaleOf(ValueType.PropScaleY);
        AnimScaleZ = ScaleOf(ValueType.PropScaleZ);
    }

    /// <summary>
    /// Prefab must be set by now, as it is part of the audio key: "door" and "open" give
    /// "door#open".
    /// </summary>
    internal void SetPrefabState(string state)
    {
        PrefabState = state;
        PrefabStateAudio = $"{Prefab}#{state}";
    }

    void SetAssets(Common_Creature data, ResanimAsset_defaultListImp.AnimAsset? defaults)
    {
        AssetsAnim.Clear();
        foreach (string name in data.AssetsAnim)
            AssetsAnim.Add(name.ToLowerInvariant());
        // This tests the bank in the record, not the completed Bank property. With "none", in
        // upper or lower case, the unit gets only the assets that the record lists.
        if (defaults == null || data.Bank.Equals(NoBank, StringComparison.OrdinalIgnoreCase))
            return;
        foreach (string name in defaults.AnimAssets)
        {
            string asset = name.ToLowerInvariant();
            // Both sides are in lower case, so "Wolf" in the record and "wolf" in the defaults
            // give one entry.
            if (!AssetsAnim.Contains(asset))
                AssetsAnim.Add(asset);
        }
    }

    void SetOwner(Common_Creature data)
    {
        // An owner of 0 leaves all owner fields as they are.
        if (data.Owner == 0)
            return;
        OwnerID = (uint)data.Owner;
        OwnerSymbols = data.Symbol;
        // Hundredths again, with Y reversed: (50, 20, 0) becomes (0.5, -0.2, 0).
        if (data.OwnerOffset is { } offset)
            OwnerOffset = new Vector3(offset.X, -offset.Y, offset.Z) / 100;
    }

    /// <summary>
    /// A scale of 0, sent or missing, counts as normal size; 150 gives 1.5.
    /// </summary>
    float ScaleOf(ValueType type) => Prop[type] is not 0 and var scale ? scale / 100f : 1;

    static string FirstOf(params ReadOnlySpan<string?> texts)
    {
        foreach (string? text in texts)
        {
            if (!string.IsNullOrEmpty(text))
                return text;
        }
        return "";
    }
}
