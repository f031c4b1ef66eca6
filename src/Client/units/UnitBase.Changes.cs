using System.Globalization;
using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>Reactions of a unit to changes of its own properties.</summary>
public partial class UnitBase
{
    public virtual void OnNetRotationChange(GEvent? e) { }

    public virtual void UpdateCollisionmask(GEvent? e) { }

    public virtual void UpdateCollisionType(GEvent? e) { }

    public virtual void UpdatePropFightCamp(GEvent? e) { }

    public virtual void UpdatePropCompFlag(GEvent? e) { }

    public virtual void OnHeroHidden(GEvent? e)
    {
        if (Alive)
            Skin.Show = !IsHidden;
    }

    public virtual void UpdateSpeed(GEvent? e)
    {
        if (Data != null)
            Data.Prop.Speed = Data.Prop[ValueType.PropSpeed] * 0.01f;
    }

    public virtual void UpdateInvisableCamp(GEvent? e)
    {
        if (!Alive)
            return;
        Data.InvisableCamp = Data.Prop[ValueType.PropInvisableCamp];
        Skin.Show = !IsHidden;
    }

    /// <summary>Enemies can be tinted in the colours of their camp.</summary>
    public virtual void UpdateColorCamp(GEvent? e)
    {
        if (!Alive || isHome)
            return;
        int colors = Data.ColorCamp = Data.Prop[ValueType.PropColorCamp];
        bool tinted = !BSelf && colors != 0
            && GameApp.Instance.UnitManager.Self?.Data is { } player && player.FightCamp != Data.FightCamp;
        Skin.SetMutiColorImmediately(tinted
            ? new Color(Channel(colors, 0), Channel(colors, 1), Channel(colors, 2), Channel(colors, 3))
            : Color.White);
    }

    /// <summary>Called again once the figure has loaded, so that no shadow appears before its figure.</summary>
    public virtual void OnShadowChange(GEvent? e)
    {
        if (Data == null || Component == null || Skin is { FirstLoadLock: true })
            return;
        float size = Data.Prop[ValueType.PropShadowsize] / 100f;
        var shadow = Component.GetComponent<ShadowComponent>();
        if (shadow == null && size == 0)
            return;
        shadow ??= Component.AddComponent<ShadowComponent>();
        shadow.Enable = shadow.Show = size != 0;
        if (size != 0)
            shadow.SetRange(size);
    }

    /// <summary>Plays the sounds for leaving the old state and entering the new one, for example when a door opens.</summary>
    public virtual void UpdatePrefabState(GEvent? e)
    {
        if (Data == null)
            return;
        string state = Data.Prop.GetPropString(ValueType.PropStatename, "");
        if (state.Length > 0)
        {
            if (state != Data.PrefabState && Data.PrefabStateAudio.Length > 0)
                Skin?.PlayStateSounds(Data.PrefabStateAudio, entering: false);
            Data.SetPrefabState(state);
            Skin?.PlayStateSounds(Data.PrefabStateAudio, entering: true);
        }
        if (state == "death")
            AnimationManager.Instance.RemovePlayerSymbols(Data.UserObjId, UnitSkinBase.HatSignal);
    }

    public virtual void UpdateAnimPause(GEvent? e)
    {
        if (Alive)
            Skin.Pause(Data.Prop[ValueType.PropAnimPause] == 1);
    }

    public virtual void UpdateBodyState(GEvent? e)
    {
        if (Data == null)
            return;
        Data.BodyState = Data.Prop[ValueType.PropBodyState];
        string name = Skin?.WexaAnimRender?.AnimName ?? "";
        if (!IsGhost && name is IdleLoop or RunLoop && MappingDefaultAnim(name) is var mapped && mapped != name)
            PlayAnimation(mapped, loop: true);
    }

    public void OnUpdateHeadupPosition(GEvent? e)
    {
        if (Skin != null)
            Skin.IsHeadUpPropChanged = true;
    }

    public void UpdateLocalIswet(GEvent? e)
    {
        if (Data != null)
            Data.MoistureStatus = Data.Prop[ValueType.PropMoistureIswet];
    }

    /// <summary>Lets the bubble around the unit shrink until nothing is left of it.</summary>
    public void OnBubbleChange(GEvent? e)
    {
        if (Component != null)
            Component.GetOrAddComponent<BubbleComponent>().Enable = Data!.Prop[ValueType.PropBubbleCurrent] > 0;
    }

    /// <summary>The owner is the unit that carries this one, as "id%symbol%x%y%z". The skin moves to a new owner by itself.</summary>
    public virtual void UpdateOwnerInfo(GEvent? e)
    {
        if (Data == null)
            return;
        string property = Data.Prop.GetPropString(ValueType.PropOwner, "");
        string[] parts = property.Split('%');
        bool carried = parts.Length >= 5;
        Data.OwnerOffset = carried ? new Vector3(Number(parts[2]), Number(parts[3]), Number(parts[4])) : Vector3.Zero;
        Data.OwnerSymbols = carried ? parts[1] : "";
        Data.OwnerID = CarrierOf(property);
        RemoveSelfFromOwner();
        Owner = null;
        Skin?.RemoveAttachSymbols();
    }

    /// <param name="property">The owner, as in <see cref="UpdateOwnerInfo"/>.</param>
    /// <returns>0 if nobody carries the unit.</returns>
    internal static uint CarrierOf(string property) =>
        property.Split('%') is { Length: >= 5 } parts && int.TryParse(parts[0], CultureInfo.InvariantCulture, out int id) && id > 0
            ? (uint)id
            : 0;

    static float Channel(int colors, int index) => (colors >> 8 * index & 0xFF) == 0xFF ? 1 : 0;

    static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}
